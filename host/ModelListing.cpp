/*
 * Prints a compiled printer model as readable text, section by section, to the stream that it is
 * given. PrintModel makes a short-lived ModelListing, whose Print calls one method for each
 * section in a fixed order. These methods pick their records by kind with Select. Most records
 * hold just a position in a section of the description, so ItemName and ItemNames look the labels
 * up there; with a description of another model the names would be wrong. The header is read
 * through two tables of getters instead. The methods share the model, the description and the
 * stream, and change nothing but the stream.
 */
#include "host/ModelListing.h"
#include <algorithm>
#include <iomanip>
#include <iostream>
#include <sstream>
#include "api/ModelIds.h"
#include "host/Listing.h"
#include "host/PlatformText.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelTests.h"

namespace {

// ---- the header -----------------------------------------------------------------------------------------------------
struct HeaderFact {
    // The member as it is written in the table, with its group, such as "Flags2.OEM_Res_ID". It
    // views a string literal, which lives as long as the program.
    std::string_view name;
    // A function rather than a pointer to member, because that couldn't reach a member of a
    // member, such as Flags1.HDD. Whatever the member's type is, its value comes back as long, so
    // that one loop can go through a whole table.
    long (*get)(const MD_BASE& base);

    // "Flags2.OEM_Res_ID" becomes "OEM_Res_ID". Without a dot find returns npos, and npos + 1
    // wraps round to 0, so that "DefNameID" stays whole.
    std::string Name() const { return std::string(name.substr(name.find('.') + 1)); }   // without the word that it lies in
};
// Makes the text and the access from the same argument, so that the printed name can't differ from
// the member that is read. The lambda captures nothing, which is what lets it turn into the plain
// function pointer of HeaderFact.
#define FACT(member) HeaderFact(#member, [](const MD_BASE& base) -> long { return base.member; })

// clang-format off
constexpr HeaderFact NUMBERS[] = {
    FACT(DefNameID), FACT(DatabaseVersion), FACT(DefPrinterSetup), FACT(DefEntryCode), FACT(DefMediaSize), FACT(DefMediaType),
    FACT(DefMediaSource), FACT(DefOutputBin), FACT(ResIndexDefault), FACT(ResIndexHighQua), FACT(ResIndexProof),
    FACT(ResIndexDraft), FACT(ResIndexCustom), FACT(ResIndexFine), FACT(ResIndexFast), FACT(ResIndex600), FACT(ResIndex300),
    FACT(RefResolutionX), FACT(RefResolutionY), FACT(MinRAMMemory), FACT(Max_Copy), FACT(PCLXLVersion), FACT(SizeConstraint),
    FACT(QVStapleType), FACT(MaxPageInsert), FACT(RAMDiskSizeDeducted), FACT(Max_Sheet_Booklet), FACT(PrintSpeed),
    FACT(DuplexMPTray1), FACT(DuplexMPTray2), FACT(DuplexMPTray3), FACT(DuplexMPTray4), FACT(StorageKind),
    FACT(JobAccountCodeCount), FACT(ThreeDDataNumber), FACT(Custom_Dev_Option), FACT(RAM_Default_Size), FACT(DefaultPDLID),
    FACT(ExtUserLogin), FACT(SpoolerVerMajor), FACT(SpoolerVerMinor), FACT(SWMKBaseDensity), FACT(SWMKShadingMethod),
    FACT(SWMKTextContrast), FACT(EnableRCSizeLower), FACT(EnableRCSizeUpper), FACT(IDTrkThresholdVal), FACT(Select_ThreeD_Color),
    FACT(TrappingDefault), FACT(StatusMonitorType), FACT(SWMKBaseDensityCyan), FACT(SWMKBaseDensityMagenta), FACT(JobNameSize),
    FACT(FAXCapability), FACT(ColorReproductionCustomTables), FACT(OutputToPDF), FACT(TonerliteMaxLevel), FACT(UserLoginDomains),
    FACT(Max_Sheet_Fold), FACT(Max_Staple_Count), FACT(Time_Out_STM), FACT(PrintBoxNum), FACT(NewResolutionGroupID),
    FACT(TrayA_to_Mailbox), FACT(JPUserLogin), FACT(LineThinningDefault), FACT(Job_Storage_AlphaNumericValue), FACT(EnergyStarV3),
    FACT(Flags2.OEM_Res_ID), FACT(Flags2.ThreeDDataType), FACT(Flags2.ThreeDDataShortNumber), FACT(Flags2.Color_UI_Type),
    FACT(Flags3.EnableGDIPCL5e), FACT(Flags4.Custom_UI), FACT(Flags4.VPDLLevel), FACT(Flags4.Default_BPP),
    FACT(Flags5.Model_Generation), FACT(Flags8.Dummies162), FACT(Flags9.Dummies180)
};
// PrintHeader shows these by name alone when they aren't 0, and the value is lost. A member whose
// amount matters belongs in NUMBERS. The order here is the order in the listing.
constexpr HeaderFact FLAGS[] = {
    FACT(Flags1.ColorDevice), FACT(Flags1.Custom_Paper_Size_Support), FACT(Flags1.MediaTypesPresent), FACT(Flags1.CodeJobs),
    FACT(Flags1.XL_Font_Download_Class), FACT(Flags1.HDD), FACT(Flags1.RAM_Disk), FACT(Flags1.DuplexUnit),
    FACT(Flags1.JobRetention), FACT(Flags1.Resolution600Present), FACT(Flags1.Punch), FACT(Flags1.JobAccountCodeMax),
    FACT(Flags1.Booklet), FACT(Flags1.DuplexStandard), FACT(Flags1.BuiltInHardDisk), FACT(Flags1.BuiltInRAMDisk),
    FACT(Flags1.FixedPageOrder), FACT(Flags1.SharedDataBox), FACT(Flags1.VPDLNewVMB), FACT(Flags1.PJLTIMEOUTSupport),
    FACT(Flags1.FrontPanelSupport), FACT(Flags1.OEM_ID), FACT(Flags2.ColorCorrect), FACT(Flags2.ColorAdjust),
    FACT(Flags2.HideGDIMode), FACT(Flags2.StandardFeederCassette), FACT(Flags2.DevicePictureVariant), FACT(Flags2.A3_or_A4_Machine),
    FACT(Flags2.CategoryLS), FACT(Flags2.NoBarcode), FACT(Flags2.NoVIR), FACT(Flags3.HelpSupport), FACT(Flags3.NewDeviceSettingsUI),
    FACT(Flags3.DuplexIsCass1), FACT(Flags3.RasterModeDefault), FACT(Flags3.NoVPDLCmd), FACT(Flags3.Booklet2),
    FACT(Flags3.JobOffsetSupport), FACT(Flags3.DuplexUnitEmpty), FACT(Flags3.DisableReverseOrder), FACT(Flags3.DisableAdvMedia),
    FACT(Flags3.NoGutter_Settings), FACT(Flags3.ContinuousToneDefaultOn), FACT(Flags3.DisableAdvMediaType),
    FACT(Flags3.JobAccountCodeSupport), FACT(Flags3.SupportVACT), FACT(Flags3.Rotate_Collate_f_or_w), FACT(Flags3.Custom_PCL5e),
    FACT(Flags3.New_PDLPrintArea), FACT(Flags3.SysJapanese), FACT(Flags3.MonochromeOnly), FACT(Flags3.Staple),
    FACT(Flags3.ModelSetBDeviceConstraint), FACT(Flags3.Job_Retention_via_RAM_DISK), FACT(Flags3.JobAccountCodeSupport2),
    FACT(Flags3.PCLXLDuplexIssue), FACT(Flags3.RotateCollate_Paper_Size), FACT(Flags3.ExtGroupIDFlag),
    FACT(Flags3.CompatiblePrintArea), FACT(Flags4.JobAccounting), FACT(Flags4.VPDLBinaryFWSupport),
    FACT(Flags4.DisableReverseOrderFD), FACT(Flags4.LimitRC), FACT(Flags4.ModelSetADefaults), FACT(Flags4.ModelSetBDefaults),
    FACT(Flags4.New_XLCommand), FACT(Flags4.TonerliteNotAvailable), FACT(Flags4.Resolution300Present), FACT(Flags4.DuplexStandard2),
    FACT(Flags4.New_Tonerlite), FACT(Flags4.Staple_Count), FACT(Flags5.UncheckCollate), FACT(Flags5.CRESOutput),
    FACT(Flags5.Support2byteWP), FACT(Flags5.SupportOutputManagement), FACT(Flags5.DisableMediaSource), FACT(Flags5.RC4_Security),
    FACT(Flags5.DuplexCompatible), FACT(Flags5.UnicodeOutput), FACT(Flags5.EMFcheckBox), FACT(Flags5.Print_text_as_black),
    FACT(Flags5.Print_graphic_as_black), FACT(Flags5.Advanced_Media), FACT(Flags5.UncheckAppIgnore), FACT(Flags5.Interstage),
    FACT(Flags5.CUST_FRN_MSG), FACT(Flags5.Driver_Priority_Mode), FACT(Flags5.Default_PDL), FACT(Flags5.UserLogin),
    FACT(Flags5.EMFcheckBox2), FACT(Flags5.QZLITE), FACT(Flags5.JPEGCompSupport), FACT(Flags5.Color_Type_ThreeD),
    FACT(Flags5.OutputAPICmd), FACT(Flags5.SupportJobLog), FACT(Flags5.CustomBox), FACT(Flags5.HBPSModel), FACT(Flags6.HidePoster),
    FACT(Flags6.GrayOutMemory), FACT(Flags6.ColorReproductionNoList), FACT(Flags6.HidePanel40), FACT(Flags6.SUltraFineSupport),
    FACT(Flags6.FAXMemStandard), FACT(Flags6.HBPS1bpp), FACT(Flags6.ReverseBooklet), FACT(Flags6.LongEdgeFeedSupport),
    FACT(Flags6.SkipBlankPage), FACT(Flags6.PCLTonerlite), FACT(Flags6.Cie_Optimization), FACT(Flags6.Spool_and_Print),
    FACT(Flags6.VPDLNewVMB2), FACT(Flags6.NoGloss_Mode), FACT(Flags6.OEM_Toner_lite), FACT(Flags6.Feeding_Edge),
    FACT(Flags6.DisableAdaptiveCompression), FACT(Flags6.IDTrkShowEmbedCount), FACT(Flags6.SupportVACT2),
    FACT(Flags6.ColorReproductionMode), FACT(Flags6.Trapping), FACT(Flags6.SupportSNMPSet), FACT(Flags6.SupportNUPCount),
    FACT(Flags6.TonerliteLevels), FACT(Flags6.Reroz_Irav), FACT(Flags6.UnspecifiedMediaType), FACT(Flags6.DisableRDYMSG),
    FACT(Flags6.Security_Watermark_Security_Package), FACT(Flags6.SupportHalfSpeedMode), FACT(Flags7.PaperSizeInfo),
    FACT(Flags7.SupportDP), FACT(Flags7.DefaultOverprintSW), FACT(Flags7.DefSharedBoxOn), FACT(Flags7.SupportImageCompMode),
    FACT(Flags7.CMYK_Processing_or_Color_Conversion), FACT(Flags7.RemoveGlyphcode), FACT(Flags7.HidePublishing),
    FACT(Flags7.HideProEpi), FACT(Flags7.DriverFontsAbsent), FACT(Flags7.HideNativeDownload), FACT(Flags7.HidePDLDisplay),
    FACT(Flags7.Print_grays_with_black_toner), FACT(Flags7.Fold2), FACT(Flags7.Fold3), FACT(Flags7.SupportFullBleed),
    FACT(Flags7.Print_Completed_STM), FACT(Flags7.Support_ThinLine_Device), FACT(Flags7.Print_Completed_Email),
    FACT(Flags7.Index_tab_dividers), FACT(Flags7.Screen_Settings_New_Halftone), FACT(Flags7.Overprint), FACT(Flags7.Envelope_Mode),
    FACT(Flags7.SilentMode), FACT(Flags7.PrintSuspendEmail), FACT(Flags7.ContinuousToneNotOffered), FACT(Flags7.SSD8GB),
    FACT(Flags7.Chapter_page_insert), FACT(Flags7.SupportHalftoneScreen), FACT(Flags7.TwoColorDevice),
    FACT(Flags7.CheckCorrectFineLine), FACT(Flags7.Job_Storage_AlphaNumeric), FACT(Flags8.Moire_Prevention),
    FACT(Flags8.Group_Staple), FACT(Flags8.AI_Solution), FACT(Flags8.Gray_Compensation), FACT(Flags8.FoldZ), FACT(Flags8.FoldHalfZ),
    FACT(Flags8.Color_Balance), FACT(Flags8.Sharpness), FACT(Flags8.New_Imaging), FACT(Flags8.Adjustment_Method),
    FACT(Flags8.Mono_mode_HT), FACT(Flags8.Fold_Prohibition), FACT(Flags8.SupportHashMode), FACT(Flags8.HideCorrectFineLine)
};
// clang-format on

struct KindName {
    // Compared with the Kind of each record in the model.
    ModelRecordKind kind;
    const char* name;   // of one record
};
// The order here is the order of the counts in the listing, and a kind that isn't here is not
// counted there. PrintRecordCounts makes the plural with a mere "s", so a new name must allow that
// at its end.
constexpr KindName KIND_NAMES[] = {
    {MD_KIND_BASE, "header"},
    {MD_KIND_DEVICEOPTION, "device option"},
    {MD_KIND_ENTRYCODE, "entry code"},
    {MD_KIND_PAPERSIZE, "paper size"},
    {MD_KIND_PAPERAREA, "paper area"},
    {MD_KIND_MEDIATYPE, "media type"},
    {MD_KIND_PAPERSOURCE, "paper source"},
    {MD_KIND_OUTPUTBIN, "output bin"},
    {MD_KIND_RESOLUTION, "resolution"},
    {MD_KIND_PDLRESOLUTION, "PDL resolution"},
    {MD_KIND_MEMORY, "memory list"},
    {MD_KIND_RAMDISK, "RAM-disk list"},
    {MD_KIND_FINISHING, "finishing unit"},
    {MD_KIND_MAILBOX, "mailbox unit"},
    {MD_KIND_DRIVERFONT, "font list"},
    {MD_KIND_BINARYTABLE, "binary table"},
    {MD_KIND_PDLCOMMAND, "command table"},
};

// An id that the table doesn't know still shows up, for example 99 as "PDL 99", instead of
// vanishing from the list of languages.
std::string PdlName(WORD id) {
    const auto pdl = std::ranges::find(PDL_NAME_TABLE, id, &PDL_NAMES::nPDL);
    return pdl == std::end(PDL_NAME_TABLE) ? "PDL " + std::to_string(id) : ToUtf8(pdl->szPersonality);
}

// ---- the listing ----------------------------------------------------------------------------------------------------
class ModelListing {
public:
    // Keeps references to the stream and the description, so both must outlive this object.
    ModelListing(std::ostream& out, const ModelBlock& model, const CXMLParser& description)
        : m_out(out), m_model(model), m_description(description) {}

    // A model without a header record gets no header part; with several, the first one counts. The
    // sections for options, papers, sources, bins and resolutions print their heading even when
    // the model has no such records.
    void Print() {
        PrintRecordCounts();
        if (const auto headers = Select<MD_BASE>(MD_KIND_BASE); !headers.empty()) PrintHeader(*headers[0]);
        PrintOptions();
        PrintPapers();
        PrintSources();
        PrintBins();
        PrintResolutions();
        PrintMemory();
    }

private:
    // The cast isn't checked: the caller must name the record type that belongs to the kind.
    // PrintRecordCounts may use MD_RECORD for any kind, since it takes just the number of records.
    // The pointers keep the model's order and lead to its own records, so they are of use only as
    // long as those exist.
    template<class Record>
    std::vector<const Record*> Select(WORD kind) const {
        std::vector<const Record*> records;
        for (const MD_RECORD* record : m_model)
            if (record->Kind == kind) records.push_back(reinterpret_cast<const Record*>(record));
        return records;
    }

    // The item is a position among the section's children, counted from 0. When the section is
    // missing, is too short or has an empty label there, the result is for example "number 12", so
    // that an incomplete description doesn't stop the listing.
    std::string ItemName(const char16_t* section, std::size_t item) const {
        const ModelNode* items = m_description.FindSection(section);
        // The order of the tests matters: the section must exist before its size is asked for, and
        // the position must be within it before the label is read.
        const bool named = items && item < items->children.size() && !items->children[item].label.empty();
        return named ? ToUtf8(items->children[item].label) : "number " + std::to_string(item);
    }

    // Bit n stands for the item at position n: a mask of 5 has bits 0 and 2 set and gives the
    // names of the first and the third item. A mask of 0 gives an empty list.
    std::vector<std::string> ItemNames(const char16_t* section, unsigned long long mask) const {   // of the items whose bits are set
        std::vector<std::string> names;
        // The mask has 64 bits, and a shift by 64 or more would be undefined.
        for (std::size_t i = 0; i < 64; ++i)
            if (mask >> i & 1) names.push_back(ItemName(section, i));
        return names;
    }

    // Passes no text to stand before the entries, unlike PrintSources, which has one such text for
    // each source. PrintHeader gives an empty separator for its numbers and flags.
    void PrintHeadedList(const char* heading, const std::vector<std::string>& entries, const char* separator = ",") {
        m_out << "\n" << heading << "\n";
        PrintList(m_out, "", 2, entries, separator);
    }

    // Goes through the model once for each kind in KIND_NAMES and leaves out the kinds without
    // records. One header gives "1 header", three paper sizes give "3 paper sizes".
    void PrintRecordCounts() {
        std::vector<std::string> counts;
        for (const auto& [kind, name] : KIND_NAMES)
            if (const std::size_t count = Select<MD_RECORD>(kind).size())
                counts.push_back(std::to_string(count) + " " + name + (count == 1 ? "" : "s"));
        PrintHeadedList("Records", counts);
    }

    // Collects the three lists first and prints them afterwards. A number of 0 is left out, which
    // the heading of that list tells the reader; a negative one is shown.
    void PrintHeader(const MD_BASE& base) {
        std::vector<std::string> languages, numbers, flags;
        for (const MD_WORD id : GetPDLList(&base)) languages.push_back(PdlName(id.Value));
        for (const HeaderFact& fact : NUMBERS)
            if (const long value = fact.get(base)) numbers.push_back(fact.Name() + "=" + std::to_string(value));
        for (const HeaderFact& fact : FLAGS)
            if (fact.get(base)) flags.push_back(fact.Name());
        const MODEL_ID id = GetModelId(&base);
        m_out << "\nModel family " << id.dwFamily << ", number " << id.dwNumber << "\n";
        PrintHeadedList("Printer languages", languages);
        PrintHeadedList("Numbers (others are 0)", numbers, "");
        PrintHeadedList("Flags that are set", flags, "");
    }

    void PrintOptions() {
        // Used for the option itself as well as for the two masks, because their bits are
        // positions in this same section.
        static constexpr char16_t SECTION[] = u"Device_Options";
        m_out << "\nDevice options\n";
        for (const auto* option : Select<MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION)) {
            m_out << "  " << ItemName(SECTION, option->Header.Index) << " (type " << option->Description << ")";
            // A Requirement of 6 has bits 1 and 2 set and names the second and third option. With
            // 0 the words are left out, since there would be nothing behind "needs". Confliction
            // works in the same way.
            if (option->Requirement) m_out << ", needs " << Join(ItemNames(SECTION, option->Requirement));
            if (option->Confliction) m_out << ", excludes " << Join(ItemNames(SECTION, option->Confliction));
            m_out << "\n";
        }
    }

    void PrintPapers() {
        m_out << "\nPaper sizes           id  size (mm)        printable (dots)\n";
        for (const auto* paper : Select<MD_PAPERSIZE>(MD_KIND_PAPERSIZE)) {
            // Each pair of numbers is put together as one text first: setw holds for the next
            // output alone and would otherwise pad the first number and not the pair.
            std::ostringstream size, printable;
            // The record counts in tenths of a millimetre: 2159 is printed as 215.9. Dividing by
            // 10.0 instead of 10 keeps the fraction.
            size << paper->PageSizeWidth / 10.0 << " x " << paper->PageSizeLength / 10.0;
            printable << paper->PrintablePortWidth << " x " << paper->PrintablePortLength;
            // The first part has to be a std::string, because two plain literals can't be joined
            // with +.
            const std::string marks =
                std::string(paper->Duplex ? " duplex" : "") + (paper->Staple ? " staple" : "") + (paper->Punch ? " punch" : "");
            // The switches between left and right last until the next one, while each setw must be
            // given anew. The last column is padded only if marks follow, so that other lines
            // don't end in blanks.
            m_out << "  " << std::left << std::setw(18) << ItemName(u"Paper_Size_PCL-XL", paper->Header.Index) << std::right << std::setw(4)
                  << paper->ValueID << "  " << std::left << std::setw(15) << size.str() << "  " << std::setw(marks.empty() ? 0 : 13)
                  << printable.str() << marks << "\n";
        }
    }

    // The bits of MediaSize are positions among the paper sizes, so each source is followed by the
    // names of the papers that it takes.
    void PrintSources() {
        m_out << "\nPaper sources\n";
        for (const auto* source : Select<MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE))
            PrintList(m_out, "  " + ItemName(u"Paper_Source", source->Header.Index) + " (id " + std::to_string(source->ValueID) + ")", 29,
                      ItemNames(u"Paper_Size_PCL-XL", source->MediaSize));
    }

    void PrintBins() {
        m_out << "\nOutput bins\n";
        for (const auto* bin : Select<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN)) {
            m_out << "  " << ItemName(u"Output", bin->Header.Index) << " (id " << bin->ValueID << ")";
            // 0 means no finishing unit. Other values are used as the position as they are,
            // without subtracting 1, so the section's first item is not named here.
            if (bin->Finisher) m_out << ", finishing unit " << ItemName(u"Finisher", bin->Finisher);
            m_out << "\n";
        }
    }

    // Needs nothing from the description, as the records hold the numbers themselves.
    void PrintResolutions() {
        m_out << "\nResolutions\n";
        for (const auto* resolution : Select<MD_RESOLUTION>(MD_KIND_RESOLUTION))
            m_out << "  " << resolution->ResolutionX << " x " << resolution->ResolutionY << " dpi\n";
    }

    // One record can hold several sizes. Those of all memory records go into one list, in the
    // model's order and with any duplicates.
    void PrintMemory() {
        std::vector<std::string> sizes;
        for (const auto* memory : Select<MD_MEMORY>(MD_KIND_MEMORY))
            for (const MD_WORD size : GetSizes(memory)) sizes.push_back(std::to_string(size.Value));
        PrintHeadedList("Memory (MB)", sizes);
    }

    std::ostream& m_out;
    // Held as an object of its own, while the stream and the description are references.
    ModelBlock m_model;
    const CXMLParser& m_description;
};

}   // namespace

// The listing object is gone at the end of the statement, so its references can't outlive the
// arguments.
void PrintModel(std::ostream& out, const ModelBlock& model, const CXMLParser& description) {
    ModelListing(out, model, description).Print();
}
