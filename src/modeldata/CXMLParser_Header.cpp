#include "modeldata/CXMLParser.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include "api/ModelIds.h"
#include "modeldata/ModelTests.h"
#include "modeldata/ModelText.h"

#define NUMBER_IN(word, member) \
    { TEXT(#member), STORE(word.member) }
#define FLAG(word, member) \
    { TEXT(#member), STORE(word.member), ReadAs::Flag }
#define STORE_INVERTED(member) [](auto* pBase, LONGLONG llValue) { pBase->member = !llValue; }

// ---- elements that give one number or one flag ----------------------------------------------------------------------
static constexpr ModelField<MD_BASE> HEADER_FIELDS[] = {
    {TEXT("RefResolution"), STORE(RefResolutionX), ReadAs::Number, 0, 600},
    {TEXT("RefResolution"), STORE(RefResolutionY), ReadAs::Number, 1, 600},
    {TEXT("SWMKShadingMethod"), STORE(SWMKShadingMethod), ReadAs::Flag},
    {TEXT("Job_Storage_AlphaNumeric"), STORE(Job_Storage_AlphaNumericValue)},
    NUMBER(DefNameID),
    NUMBER(DefPrinterSetup),
    NUMBER(DefEntryCode),
    NUMBER(DefMediaSize),
    NUMBER(DefMediaType),
    NUMBER(DefMediaSource),
    NUMBER(DefOutputBin),
    NUMBER(MinRAMMemory),
    NUMBER(Max_Copy),
    NUMBER(SizeConstraint),
    NUMBER(QVStapleType),
    NUMBER(MaxPageInsert),
    NUMBER(Max_Sheet_Booklet),
    NUMBER(Custom_Dev_Option),
    NUMBER(RAM_Default_Size),
    NUMBER(ExtUserLogin),
    NUMBER(SpoolerVerMajor),
    NUMBER(SpoolerVerMinor),
    NUMBER(SWMKBaseDensity),
    NUMBER(SWMKTextContrast),
    NUMBER(EnableRCSizeLower),
    NUMBER(EnableRCSizeUpper),
    NUMBER(IDTrkThresholdVal),
    NUMBER(Select_ThreeD_Color),
    NUMBER(SWMKBaseDensityCyan),
    NUMBER(SWMKBaseDensityMagenta),
    NUMBER(JobNameSize),
    NUMBER(FAXCapability),
    NUMBER(Max_Sheet_Fold),
    NUMBER(Max_Staple_Count),
    NUMBER(Time_Out_STM),
    NUMBER(PrintBoxNum),
    NUMBER(NewResolutionGroupID),
    NUMBER(TrayA_to_Mailbox),
    NUMBER(JPUserLogin),
    NUMBER(LineThinningDefault),
    NUMBER(EnergyStarV3),

    FLAG(Flags1, Custom_Paper_Size_Support),
    FLAG(Flags1, XL_Font_Download_Class),
    FLAG(Flags1, HDD),
    FLAG(Flags1, RAM_Disk),
    FLAG(Flags1, Punch),
    FLAG(Flags1, Booklet),
    FLAG(Flags1, VPDLNewVMB),
    FLAG(Flags1, PJLTIMEOUTSupport),
    FLAG(Flags1, FrontPanelSupport),
    FLAG(Flags1, OEM_ID),

    NUMBER_IN(Flags2, OEM_Res_ID),
    FLAG(Flags2, ColorCorrect),
    FLAG(Flags2, ColorAdjust),
    FLAG(Flags2, HideGDIMode),
    FLAG(Flags2, A3_or_A4_Machine),
    NUMBER_IN(Flags2, Color_UI_Type),
    {TEXT("VIR"), STORE_INVERTED(Flags2.NoVIR), ReadAs::Flag},

    FLAG(Flags3, HelpSupport),
    {TEXT("NewDeviceSettingsUI"), STORE(Flags3.NewDeviceSettingsUI), ReadAs::Flag, 0, 1},
    FLAG(Flags3, DuplexIsCass1),
    FLAG(Flags3, NoVPDLCmd),
    NUMBER_IN(Flags3, EnableGDIPCL5e),
    {TEXT("Booklet"), STORE(Flags3.Booklet2), ReadAs::Flag},
    FLAG(Flags3, JobOffsetSupport),
    FLAG(Flags3, DisableReverseOrder),
    FLAG(Flags3, DisableAdvMedia),
    {TEXT("Gutter_Settings"), STORE_INVERTED(Flags3.NoGutter_Settings), ReadAs::Flag},
    FLAG(Flags3, DisableAdvMediaType),
    FLAG(Flags3, SupportVACT),
    FLAG(Flags3, Rotate_Collate_f_or_w),
    FLAG(Flags3, Custom_PCL5e),
    {TEXT("New_PDLPrintArea"), STORE(Flags3.New_PDLPrintArea), ReadAs::Flag, 0, 1},
    FLAG(Flags3, SysJapanese),
    FLAG(Flags3, MonochromeOnly),
    FLAG(Flags3, Staple),
    FLAG(Flags3, ModelSetBDeviceConstraint),
    FLAG(Flags3, Job_Retention_via_RAM_DISK),
    {TEXT("PCLXLDuplexIssue"), STORE(Flags3.PCLXLDuplexIssue), ReadAs::Flag, 0, 1},
    FLAG(Flags3, RotateCollate_Paper_Size),
    FLAG(Flags3, ExtGroupIDFlag),
    FLAG(Flags3, CompatiblePrintArea),

    FLAG(Flags4, VPDLBinaryFWSupport),
    FLAG(Flags4, DisableReverseOrderFD),
    FLAG(Flags4, LimitRC),
    FLAG(Flags4, ModelSetADefaults),
    FLAG(Flags4, ModelSetBDefaults),
    {TEXT("New_XLCommand"), STORE(Flags4.New_XLCommand), ReadAs::Flag, 0, 1},
    NUMBER_IN(Flags4, Custom_UI),
    FLAG(Flags4, New_Tonerlite),
    FLAG(Flags4, Staple_Count),
    NUMBER_IN(Flags4, Default_BPP),

    NUMBER_IN(Flags5, Model_Generation),
    FLAG(Flags5, UncheckCollate),
    FLAG(Flags5, CRESOutput),
    FLAG(Flags5, Support2byteWP),
    {TEXT("SupportOutputManagement"), STORE(Flags5.SupportOutputManagement), ReadAs::Flag, 0, 1},
    FLAG(Flags5, DisableMediaSource),
    FLAG(Flags5, RC4_Security),
    FLAG(Flags5, DuplexCompatible),
    FLAG(Flags5, UnicodeOutput),
    FLAG(Flags5, EMFcheckBox),
    {TEXT("Print_text_as_black"), STORE(Flags5.Print_text_as_black), ReadAs::StarredFlag},
    {TEXT("Print_graphic_as_black"), STORE(Flags5.Print_graphic_as_black), ReadAs::StarredFlag},
    FLAG(Flags5, Advanced_Media),
    FLAG(Flags5, UncheckAppIgnore),
    FLAG(Flags5, Interstage),
    FLAG(Flags5, CUST_FRN_MSG),
    FLAG(Flags5, Driver_Priority_Mode),
    FLAG(Flags5, Default_PDL),
    {TEXT("EMFcheckBox"), STORE(Flags5.EMFcheckBox2), ReadAs::Flag},
    FLAG(Flags5, QZLITE),
    FLAG(Flags5, JPEGCompSupport),
    FLAG(Flags5, Color_Type_ThreeD),
    FLAG(Flags5, OutputAPICmd),
    FLAG(Flags5, SupportJobLog),
    FLAG(Flags5, HBPSModel),

    FLAG(Flags6, HidePoster),
    FLAG(Flags6, GrayOutMemory),
    FLAG(Flags6, HidePanel40),
    FLAG(Flags6, SUltraFineSupport),
    FLAG(Flags6, FAXMemStandard),
    FLAG(Flags6, HBPS1bpp),
    FLAG(Flags6, ReverseBooklet),
    FLAG(Flags6, LongEdgeFeedSupport),
    FLAG(Flags6, SkipBlankPage),
    FLAG(Flags6, PCLTonerlite),
    FLAG(Flags6, Cie_Optimization),
    FLAG(Flags6, Spool_and_Print),
    {TEXT("VPDLNewVMB"), STORE(Flags6.VPDLNewVMB2), ReadAs::Flag},
    {TEXT("Gloss_Mode"), STORE_INVERTED(Flags6.NoGloss_Mode), ReadAs::Flag},
    FLAG(Flags6, OEM_Toner_lite),
    FLAG(Flags6, Feeding_Edge),
    FLAG(Flags6, DisableAdaptiveCompression),
    FLAG(Flags6, IDTrkShowEmbedCount),
    FLAG(Flags6, SupportVACT2),
    FLAG(Flags6, SupportSNMPSet),
    FLAG(Flags6, SupportNUPCount),
    FLAG(Flags6, Reroz_Irav),
    FLAG(Flags6, DisableRDYMSG),
    FLAG(Flags6, Security_Watermark_Security_Package),
    FLAG(Flags6, SupportHalfSpeedMode),

    FLAG(Flags7, PaperSizeInfo),
    FLAG(Flags7, SupportDP),
    FLAG(Flags7, DefaultOverprintSW),
    FLAG(Flags7, DefSharedBoxOn),
    FLAG(Flags7, SupportImageCompMode),
    FLAG(Flags7, CMYK_Processing_or_Color_Conversion),
    FLAG(Flags7, RemoveGlyphcode),
    FLAG(Flags7, HidePublishing),
    FLAG(Flags7, HideProEpi),
    FLAG(Flags7, HideNativeDownload),
    FLAG(Flags7, HidePDLDisplay),
    FLAG(Flags7, Print_grays_with_black_toner),
    FLAG(Flags7, SupportFullBleed),
    FLAG(Flags7, Print_Completed_STM),
    FLAG(Flags7, Support_ThinLine_Device),
    FLAG(Flags7, Print_Completed_Email),
    FLAG(Flags7, Index_tab_dividers),
    FLAG(Flags7, Screen_Settings_New_Halftone),
    FLAG(Flags7, Overprint),
    FLAG(Flags7, Envelope_Mode),
    FLAG(Flags7, SilentMode),
    FLAG(Flags7, PrintSuspendEmail),
    FLAG(Flags7, SSD8GB),
    FLAG(Flags7, Chapter_page_insert),
    FLAG(Flags7, SupportHalftoneScreen),
    FLAG(Flags7, CheckCorrectFineLine),
    FLAG(Flags7, Job_Storage_AlphaNumeric),

    FLAG(Flags8, Moire_Prevention),
    FLAG(Flags8, Group_Staple),
    FLAG(Flags8, AI_Solution),
    FLAG(Flags8, Gray_Compensation),
    FLAG(Flags8, Color_Balance),
    FLAG(Flags8, Sharpness),
    FLAG(Flags8, New_Imaging),
    FLAG(Flags8, Adjustment_Method),
    FLAG(Flags8, Mono_mode_HT),
    FLAG(Flags8, Fold_Prohibition),
    FLAG(Flags8, SupportHashMode),
    FLAG(Flags8, HideCorrectFineLine)};

// ---- words ----------------------------------------------------------------------------------------------------------
namespace {
bool IsDigit(WCHAR ch) { return (ch >= u'0' && ch <= u'9') || (ch >= u'\uFF10' && ch <= u'\uFF19'); }

std::u16string_view FromFirstDigit(std::u16string_view text) { return text.substr(std::ranges::find_if(text, IsDigit) - text.begin()); }

WORD ToWord(std::u16string_view text) { return static_cast<WORD>(NextNumber(&text)); }

float ToFloat(std::u16string_view text) { return static_cast<float>(wcstod(std::u16string(text).c_str(), nullptr)); }

// The meaning of a flag's text. Without the star rule every word but the negative ones means yes.
LONGLONG ReadFlag(std::u16string_view text, bool bStarDecides, LONGLONG llDefault) {
    const std::u16string word = Condense(text);
    if (word == u"YES" || word == u"A3") return 1;
    if (word == u"NO" || word == u"A4" || word == u"NOTAVAILABLE" || word.empty()) return 0;
    if (std::ranges::all_of(word, IsDigit)) return static_cast<BYTE>(ReadNumber(word, ReadAs::Number, 0, llDefault));
    if (!bStarDecides || (!Contains(word, u"ON") && !Contains(word, u"OFF"))) return 1;
    const SIZE_T nStar = word.find(u'*'), nOn = word.find(u"ON");
    return nStar != word.npos && (nOn == word.npos || nOn < nStar);
}

// ---- elements that give several facts: one reader each --------------------------------------------------------------
void ReadColorMode(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text, u" *");
        if (Contains(word, u"COLOR")) pBase->Flags1.ColorDevice = 1;
        if (Contains(word, u"2-COLOR")) pBase->Flags7.TwoColorDevice = 1;
    }
}

void ReadDuplexUnit(const ModelNode& element, MD_BASE* pBase) {
    pBase->Flags3.DuplexUnitEmpty = element.text.empty();
    pBase->Flags1.DuplexUnit = !element.text.empty();
    pBase->Flags1.DuplexStandard = pBase->Flags4.DuplexStandard2 = Condense(element.text, {}) == u"STANDARD";
}

void ReadJobStoreModes(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text, u" *");
        if (Contains(word, u"JOBRETENTION")) pBase->Flags1.JobRetention = 1;
        if (Contains(word, u"CUSTOMBOX")) pBase->Flags5.CustomBox = 1;
    }
}

void ReadJobAccountCodeSupport(const ModelNode& element, MD_BASE* pBase) {
    static constexpr WORD WITHOUT_CODES = 1000;
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text, u" *");
        const bool bYes = Contains(word, u"YES"), bNo = !bYes && Contains(word, u"NO");
        if (bYes || bNo) {
            pBase->Flags1.JobAccountCodeMax = bYes;
            pBase->Flags3.JobAccountCodeSupport = pBase->Flags3.JobAccountCodeSupport2 = 1;
            if (bNo) pBase->JobAccountCodeCount = WITHOUT_CODES;
        } else if (Contains(word, u"MAX")) {
            pBase->JobAccountCodeCount = ToWord(FromFirstDigit(word));
        }
    }
}

// The name of the picture's file.
void ReadThreeDData(const ModelNode& element, MD_BASE* pBase) {
    const std::optional<MODEL_ID> model = GetModelIdFromFileName(element.text);
    if (!model) return;
    pBase->Flags2.ThreeDDataType = model->dwFamily;
    pBase->ThreeDDataNumber = static_cast<WORD>(model->dwNumber);
}

void ReadTonerlite(const ModelNode& element, MD_BASE* pBase) {
    static constexpr std::u16string_view LEVELS = u"LEVELS";
    const std::u16string word = Condense(element.text, u" *");
    pBase->Flags4.TonerliteNotAvailable = word.empty() || word == u"NOTAVAILABLE";
    if (pBase->Flags4.TonerliteNotAvailable) return;
    if (Contains(word, u"ON") && Contains(word, u"OFF")) {
        pBase->Flags6.TonerliteLevels = pBase->Flags1.ColorDevice;
    } else if (const SIZE_T nLevels = word.find(LEVELS); nLevels != word.npos) {   // "LEVELS 1-5"
        const std::u16string_view range = std::u16string_view(word).substr(nLevels + LEVELS.size());
        const SIZE_T nDash = range.find(u'-');
        if (nDash != range.npos) pBase->TonerliteMaxLevel = ToWord(range.substr(nDash + 1));
        pBase->Flags6.TonerliteLevels = 1;
    }
}

void ReadColorReproductionMode(const ModelNode& element, MD_BASE* pBase) {
    pBase->Flags6.ColorReproductionMode = !element.children.empty();
    for (const ModelNode& item : element.children) pBase->ColorReproductionCustomTables += Condense(item.text, u" *") == u"CUSTOMTABLE";
}

void ReadCategory(const ModelNode& element, MD_BASE* pBase) { pBase->Flags2.CategoryLS = Condense(element.text, {}) == u"LS"; }

void ReadUserLogin(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text, u" *");
        if (word == u"NO") return;
        pBase->Flags5.UserLogin = 1;
        const SIZE_T nDomains = word.find(u"MULTIDOMAIN");
        if (nDomains != word.npos) pBase->UserLoginDomains = ToWord(FromFirstDigit(std::u16string_view(word).substr(nDomains)));
    }
}

void ReadTrapping(const ModelNode& element, MD_BASE* pBase) {
    pBase->Flags6.Trapping = !element.children.empty();
    for (SIZE_T i = 0; i < element.children.size(); ++i)
        if (Contains(element.children[i].text, u"*")) pBase->TrappingDefault = static_cast<WORD>(i);
}

void ReadFold(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text);
        if (Contains(word, u"2FOLD")) pBase->Flags7.Fold2 = 1;
        if (Contains(word, u"3FOLD")) pBase->Flags7.Fold3 = 1;
        if (Contains(word, u"ZFOLD")) pBase->Flags8.FoldZ = 1;
        if (Contains(word, u"HALFZFOLD")) pBase->Flags8.FoldHalfZ = 1;
    }
}

#define ADJUSTMENT(member, default) \
    { TEXT(#member), STORE(member), ReadAs::TenThousandths, 0, default }
#define CHROMA(member)                                                         \
    {TEXT(#member), STORE(member[0]), ReadAs::TenThousandths, 0, 10000},       \
        {TEXT(#member), STORE(member[1]), ReadAs::TenThousandths, 1, 10000}, { \
        TEXT(#member), STORE(member[2]), ReadAs::TenThousandths, 2, 0          \
    }
constexpr ModelField<MD_BASE> COLOR_ADJUST_FIELDS[] = {
    CHROMA(ChromaRed),
    CHROMA(ChromaGreen),
    CHROMA(ChromaBlue),
    CHROMA(ChromaCyan),
    CHROMA(ChromaMagenta),
    CHROMA(ChromaYellow),
    CHROMA(ChromaAlignWhite),
    ADJUSTMENT(GammaRed, 10000),
    ADJUSTMENT(GammaGreen, 10000),
    ADJUSTMENT(GammaBlue, 10000),
    ADJUSTMENT(MagentaInCyan, 0),
    ADJUSTMENT(YellowInCyan, 0),
    ADJUSTMENT(CyanInMagenta, 0),
    ADJUSTMENT(YellowInMagenta, 0),
    ADJUSTMENT(CyanInYellow, 0),
    ADJUSTMENT(MagentaInYellow, 0),
};

void ReadColorAdjustTable(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) ReadFields<MD_BASE>(item, COLOR_ADJUST_FIELDS, pBase);
}

void ReadPrintSpeed(const ModelNode& element, MD_BASE* pBase) {
    const std::u16string word = Condense(element.text, u" \n*");
    pBase->PrintSpeed = ToWord(std::u16string_view(word).substr(word.find(u'/') + 1));   // without "/" the whole text
}

void ReadDuplexFromMPTray(const ModelNode& element, MD_BASE* pBase) {   // smallest and largest size, "90x148-297x432"
    WORD awLimits[4]{};
    std::u16string_view text = element.text;
    for (WORD& wLimit : awLimits) {
        text = FromFirstDigit(text);
        wLimit = TruncateTo<WORD>(ToFloat(text) * 100);
        text.remove_prefix(std::ranges::find_if(text, [](WCHAR ch) { return !IsDigit(ch) && ch != u'.'; }) - text.begin());
    }
    pBase->DuplexMPTray1 = awLimits[0];
    pBase->DuplexMPTray2 = awLimits[1];
    pBase->DuplexMPTray3 = awLimits[2];
    pBase->DuplexMPTray4 = awLimits[3];
}

WORD PdlNameToId(std::u16string_view name) {
    for (const PDL_NAMES& pdl : PDL_NAME_TABLE)
        if (pdl.szDescription && Contains(name, pdl.szDescription)) return pdl.nPDL;
    return PDL_PCLXL;
}

void ReadDefaultPDLID(const ModelNode& element, MD_BASE* pBase) {
    const WORD wPDL = PdlNameToId(Condense(element.text));
    pBase->DefaultPDLID = wPDL == PDL_PDF ? WORD{PDL_PCLXL} : wPDL;   // PDF files are sent as they are, never made by default
}

bool IsPdfOffered(const ModelNode* pElement) { return pElement && Condense(pElement->text) != u"NO"; }

void ReadOutputToPDF(const ModelNode& element, MD_BASE* pBase) {
    const float fVersion = ToFloat(FromFirstDigit(element.text));
    if (IsPdfOffered(&element) && fVersion > 1.5f) pBase->OutputToPDF = TruncateTo<WORD>(fVersion * 10);
}

void ReadStandardFeeder(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text);
        if (Contains(word, u"CASSETTE") || Contains(word, u"PF")) pBase->Flags2.StandardFeederCassette = 1;
    }
}

void ReadStatusMonitorSupport(const ModelNode& element, MD_BASE* pBase) {
    const std::u16string word = Condense(element.text);
    if (Contains(word, u"YES")) pBase->StatusMonitorType = Contains(word, u"V5") ? 4 : pBase->Flags7.Envelope_Mode ? 2 : 1;
}

void ReadContinuousTone(const ModelNode& element, MD_BASE* pBase) {
    for (const ModelNode& item : element.children) {
        const std::u16string word = Condense(item.text, u" *");
        if (word != u"ON" && word != u"OFF") continue;
        pBase->Flags7.ContinuousToneNotOffered = 0;
        if (Contains(item.text, u"*")) pBase->Flags3.ContinuousToneDefaultOn = word == u"ON";
    }
}

struct HeaderGroup {
    const WCHAR* szElement;
    void (*pfnRead)(const ModelNode& element, MD_BASE* pBase);
};
// Toner saving depends on the colour mode, the status monitor on the envelope mode.
constexpr HeaderGroup HEADER_GROUPS[] = {
    {TEXT("Color_mode"), ReadColorMode},
    {TEXT("Duplex_Unit"), ReadDuplexUnit},
    {TEXT("Job_Store_Modes"), ReadJobStoreModes},
    {TEXT("Max._Job_Account_Management_code_support"), ReadJobAccountCodeSupport},
    {TEXT("ThreeD-Data"), ReadThreeDData},
    {TEXT("Toner_lite"), ReadTonerlite},
    {TEXT("Printer_profile_Color_Reproduction_Mode"), ReadColorReproductionMode},
    {TEXT("Category"), ReadCategory},
    {TEXT("User_Login"), ReadUserLogin},
    {TEXT("Trapping"), ReadTrapping},
    {TEXT("Fold"), ReadFold},
    {TEXT("Color_Adjust_Table"), ReadColorAdjustTable},
    {TEXT("Print_Speed"), ReadPrintSpeed},
    {TEXT("Duplex_allowed_from_MP_Tray_or_Bypass"), ReadDuplexFromMPTray},
    {TEXT("Default_PDL_ID"), ReadDefaultPDLID},
    {TEXT("Output_to_PDF"), ReadOutputToPDF},
    {TEXT("Standard_Feeder"), ReadStandardFeeder},
    {TEXT("Continuous_tone"), ReadContinuousTone},
    {TEXT("SupportStatusMonitor"), ReadStatusMonitorSupport},
};

// ---- printer languages ----------------------------------------------------------------------------------------------
struct PdlList {
    std::vector<WORD> ids;
    WORD wPCLXLVersion = 0, wVPDLLevel = 0;
};

PdlList ReadPDLList(const ModelNode* pElement, bool bAddPdf) {
    static constexpr SIZE_T MOST_PDLS = 64;
    static constexpr WORD USUAL_VPDL_LEVEL = 2;
    PdlList list;
    if (pElement) {
        for (const ModelNode& item : pElement->children) {
            const std::u16string name = Condense(item.text);
            list.ids.push_back(PdlNameToId(name));
            if (Contains(name, u"PCLXL")) {
                list.wPCLXLVersion = TruncateTo<WORD>(ToFloat(FromFirstDigit(name)) * 10);
            } else if (Contains(name, u"VPDL")) {
                const WORD wLevel = ToWord(FromFirstDigit(name));
                list.wVPDLLevel = wLevel ? wLevel : USUAL_VPDL_LEVEL;
            }
        }
    }
    if (bAddPdf && !std::ranges::count(list.ids, PDL_PDF)) list.ids.push_back(PDL_PDF);
    if (list.ids.size() > MOST_PDLS) throw std::runtime_error("the section \"PDL\" names more than 64 printer languages");
    return list;
}
}

// ---- the record -----------------------------------------------------------------------------------------------------
LONGLONG CXMLParser::ReadSection(const WCHAR* szName, ReadAs how, int nPart, LONGLONG llDefault) const {
    const ModelNode* pSection = FindSection(szName);
    if (!pSection) return llDefault;
    if (how == ReadAs::Flag || how == ReadAs::StarredFlag) return ReadFlag(pSection->text, how == ReadAs::StarredFlag, llDefault);
    return ReadNumber(pSection->text, how, nPart, llDefault);
}

LONGLONG CXMLParser::ReadNumberedSection(const WCHAR* szFormat, int nNumber, ReadAs how) const {
    WCHAR szName[32];
    FormatW(szName, std::size(szName), szFormat, nNumber);
    return ReadSection(szName, how, 0, 0);
}

void CXMLParser::CompileModelHeader() {
    const PdlList pdls = ReadPDLList(FindSection(u"PDL"), IsPdfOffered(FindSection(u"Output_to_PDF")));
    auto* pBase = m_records.Add<MD_BASE>(MD_KIND_BASE, 0, pdls.ids.size() * sizeof(WORD));
    std::ranges::transform(pdls.ids, reinterpret_cast<MD_WORD*>(pBase + 1), [](WORD wPDL) { return MD_WORD{wPDL}; });
    pBase->PDLCount = static_cast<WORD>(pdls.ids.size());
    pBase->PCLXLVersion = pdls.wPCLXLVersion;
    pBase->Flags4.VPDLLevel = pdls.wVPDLLevel;
    std::memcpy(pBase->DateTag, "DATE", sizeof pBase->DateTag);
    pBase->DateStamp = 0x20130802;   // of the record's layout, as a date

    for (const ModelField<MD_BASE>& field : HEADER_FIELDS)
        field.pfnStore(pBase, ReadSection(field.szElement, field.how, field.nPart, field.llDefault));
    for (int n = 162; n < 180; ++n) pBase->Flags8.Dummies162 |= (ReadNumberedSection(TEXT("Dummy%d"), n, ReadAs::Flag) & 1) << (n - 162);
    for (int n = 180; n < 200; ++n) pBase->Flags9.Dummies180 |= (ReadNumberedSection(TEXT("Dummy%d"), n, ReadAs::Flag) & 1) << (n - 180);
    for (int n = 0; n < static_cast<int>(std::size(pBase->ExtDummy)); ++n)
        pBase->ExtDummy[n] = static_cast<WORD>(ReadNumberedSection(TEXT("ExtDummy%.3d"), n + 41, ReadAs::Number));

    pBase->Flags7.ContinuousToneNotOffered = 1;   // unless its element says otherwise
    for (const HeaderGroup& group : HEADER_GROUPS)
        if (const ModelNode* pSection = FindSection(group.szElement)) group.pfnRead(*pSection, pBase);
}
