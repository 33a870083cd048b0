// What one road offers the others take and tell alike, with whichever devices the printer has.
#include <algorithm>
#include <cstring>
#include <map>
#include <set>
#include <vector>
#include "api/Exports.h"
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "options/CDriverControl.h"
#include "options/OptionRecords.h"
#include "platform/driver.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "samples/modules/core/SettingChoice.h"
#include "samples/modules/core/SheetRows.h"
#include "samples/modules/core/SheetTexts.h"
#include "settings/DeviceOptions.h"
#include "settings/ExtraSheetFields.h"
#include "settings/FinishingFields.h"
#include "settings/PagesPerSheet.h"
#include "settings/PaperSourceField.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

// ---- a choice in the words of each road; one that has none offers nothing -----------------------------------------------------------
struct TicketWords {
    // feature has no default, so every offer must name one. option stays empty only where property
    // identifies the option instead.
    XmlName feature, option = {};
    // A feature nested in the option of the outer one. Write puts it inside that option, and
    // IsOfferedToTickets wants both options free before it counts the offer.
    XmlName innerFeature = {}, innerOption = {};
    XmlName property = {};   // of an Option without a name: its value is that of the setting
    // Ready-made ticket markup that IsTakenByTicket appends after the feature, for an option that
    // needs a parameter along with it, such as the page description "3" of the inserted sheets.
    std::u16string parameters = {};
};
// The bytes that SetOption is given and that GetOption's answer is compared with. IsToldByOption
// also sizes its buffer by them, so a record must have exactly the type its option number uses.
struct NumberedOption {
    NumberedOption() = default;
    // The size comes from the type passed in, not from the option number. That is why ids of the
    // model are widened to DWORD by the callers: IsToldByOption compares a whole DWORD and needs
    // at least four bytes here. The record must be plain data, since it is copied byte by byte.
    template<class Value>
    NumberedOption(DWORD dwID, const Value& record) : dwID(dwID), value(sizeof record) {
        std::memcpy(value.data(), &record, sizeof record);
    }

    // Zero means that the offer has no option number, and the test then leaves out both checks of
    // the driver control.
    DWORD dwID = 0;
    std::vector<BYTE> value;
};
// A label of zero keeps the offer out of the sheet checks. lValue is what the row shows, which may
// differ from the value in the settings: staples at STAPLE_DUAL_LEFT appear as STAPLE_DUAL.
struct SheetWords {
    WORD wLabel = 0;
    LONG lValue = 0;
};
// One setting in the terms of each road. field and lValue are the common measure: whatever road a
// choice comes in by, Has reads the field back and compares it with lValue.
struct Offer {
    std::string name;
    SettingField field;
    LONG lValue;
    TicketWords ticket;
    NumberedOption option = {};
    SheetWords sheet = {};
    // Zero means that no question is asked. Whether the answer is a list or a plain yes depends on
    // whether ReadList has filled m_listed for this number.
    WORD wCapability = 0;              // the question of DeviceCapabilities that tells of it
    bool bOnlyTaken = false;           // until another edge is bound nobody offers it, but who asks gets it
    bool bWhateverInstalled = false;   // no device makes a difference
};

constexpr DWORD BY_SOURCE = 1, COVER_BOTH = 2;
constexpr XmlName DUPLEX = Psk(u"JobDuplexAllDocumentsContiguously"), STAPLES = Psk(u"JobStapleAllDocuments");
constexpr XmlName SEPARATION = Priv(u"JobSeparation"), FOLD = Priv(u"JobFold"), INSERT = Priv(u"JobPageInsert");

// A hole count goes with an edge, so the setter chooses the left one first, the same edge that the
// ticket words of the holes name. The getter reads the count alone.
constexpr SettingField HOLES = {HasMain, setting::HOLE_COUNT.get, [](const Settings& settings, double value) {
                                    setting::PUNCH.set(settings, setting::PUNCH_LEFT);
                                    setting::HOLE_COUNT.set(settings, value);
                                }};

// The offers that are written out by hand because they do not come from the lists of the model. An
// offer that leaves out option, sheet or wCapability is simply not checked on that road.
std::vector<Offer> GetFixedOffers() {
    // The last two parameters are for the sheet. Left at zero they give an offer without a row, as
    // for the positions that are only taken.
    const auto staples = [](LONG lStaples, XmlName word, WORD wLabel = 0, LONG lShown = 0) -> Offer {
        NumberedOption option;
        // This relies on the numeric order of the STAPLE constants: a position above
        // STAPLE_DUAL_TOP keeps dwID 0 and is not checked through the driver control.
        if (lStaples <= STAPLE_DUAL_TOP) option = {64, SWITCH_OPTION{1, static_cast<DWORD>(lStaples)}};
        // DC_STAPLE is answered with a plain yes or no and cannot tell positions apart, so one
        // position, top left, asks it for all.
        return {.name = "staples " + std::to_string(lStaples),
                .field = setting::STAPLES,
                .lValue = lStaples,
                .ticket = {STAPLES, word},
                .option = option,
                .sheet = {wLabel, lShown},
                .wCapability = lStaples == STAPLE_TOP_LEFT ? WORD{DC_STAPLE} : WORD{0}};
    };
    // Takes its offer by value, so the flag is set on a copy and the wrapped call in the list
    // below can stay a temporary.
    const auto onlyTaken = [](Offer offer) {
        offer.bOnlyTaken = true;
        return offer;
    };
    // The count itself serves the field and the sheet, while the option record carries a code of
    // its own: three holes are 3 in the settings and PUNCH_THREE in option 65. The ticket needs
    // two features, the edge outside and the count inside.
    const auto holes = [](LONG lHoles, const WCHAR* szCount, WORD wCode) -> Offer {
        return {.name = std::to_string(lHoles) + " holes",
                .field = HOLES,
                .lValue = lHoles,
                .ticket = {Psk(u"JobHolePunch"), Psk(u"LeftEdge"), Priv(u"HoleCount"), Priv(szCount)},
                .option = {65, SWITCH_OPTION{1, wCode}},
                .sheet = {TEXT_HOLES, lHoles}};
    };
    const auto bothSides = [](LONG lDuplex, const WCHAR* szWord) -> Offer {
        return {.name = "both sides " + std::to_string(lDuplex),
                .field = DEVMODE_FIELD(dmDuplex),
                .lValue = lDuplex,
                .ticket = {DUPLEX, Psk(szWord)},
                .option = {22, lDuplex},
                .sheet = {TEXT_BOTH_SIDES, lDuplex},
                .wCapability = DC_DUPLEX};
    };
    const auto separation = [](LONG lSeparation, const WCHAR* szWord) -> Offer {
        return {.name = "separation " + std::to_string(lSeparation),
                .field = setting::SEPARATION,
                .lValue = lSeparation,
                .ticket = {SEPARATION, Priv(szWord)},
                .option = {66, lSeparation},
                .sheet = {TEXT_SEPARATION, lSeparation}};
    };
    // The flags are joined with 1, so the record of the front cover begins with 1 and that of the
    // back cover with 1 | 2 = 3. Covers have no sheet words and no capability, so tickets and the
    // driver control are what gets compared.
    const auto cover = [](SettingField field, const WCHAR* szFeature, DWORD dwFlags) -> Offer {
        return {.name = "cover " + std::to_string(dwFlags),
                .field = field,
                .lValue = setting::BLANK_SHEET,
                .ticket = {Psk(szFeature), Psk(u"BlankCover")},
                .option = {8, EXTRA_SHEET_OPTION{1 | dwFlags, BY_SOURCE, SOURCE_CASSETTE1}}};
    };
    return {
        bothSides(DMDUP_VERTICAL, u"TwoSidedLongEdge"),
        bothSides(DMDUP_HORIZONTAL, u"TwoSidedShortEdge"),
        staples(STAPLE_TOP_LEFT, Psk(u"StapleTopLeft"), TEXT_STAPLES, STAPLE_TOP_LEFT),
        staples(STAPLE_TOP_RIGHT, Psk(u"StapleTopRight"), TEXT_STAPLES, STAPLE_TOP_RIGHT),
        staples(STAPLE_BOTTOM_LEFT, Psk(u"StapleBottomLeft"), TEXT_STAPLES, STAPLE_BOTTOM_LEFT),
        staples(STAPLE_BOTTOM_RIGHT, Psk(u"StapleBottomRight"), TEXT_STAPLES, STAPLE_BOTTOM_RIGHT),
        staples(STAPLE_DUAL_LEFT, Psk(u"StapleDualLeft"), TEXT_STAPLES, STAPLE_DUAL),
        onlyTaken(staples(STAPLE_DUAL, Priv(u"StapleDual"))),
        onlyTaken(staples(STAPLE_DUAL_RIGHT, Psk(u"StapleDualRight"))),
        onlyTaken(staples(STAPLE_DUAL_TOP, Psk(u"StapleDualTop"))),
        onlyTaken(staples(STAPLE_SADDLE, Psk(u"SaddleStitch"))),
        holes(2, u"TwoHole", PUNCH_TWO),
        holes(3, u"ThreeHole", PUNCH_THREE),
        holes(4, u"FourHole", PUNCH_FOUR),
        separation(setting::SEPARATION_OFFSET, u"Offset"),
        separation(setting::SEPARATION_ROTATE, u"Rotate"),
        {"two folds", setting::FOLD, setting::FOLD_BI, {FOLD, Priv(u"BiFold")}, {67, FOLD_OPTION{1, 1, 0}}},
        {"three folds", setting::FOLD, setting::FOLD_TRI, {FOLD, Priv(u"TriFold")}, {68, TRIFOLD_OPTION{1, 1, 0, 0}}},
        cover(setting::FRONT_COVER, u"JobPrimaryCoverFront", 0),
        cover(setting::BACK_COVER, u"JobPrimaryCoverBack", COVER_BOTH),
        {.name = "inserted sheets",
         .field = setting::PAGE_INSERT,
         .lValue = setting::BLANK_SHEET,
         .ticket = {.feature = INSERT,
                    .option = Priv(u"BlankPageInsert"),
                    .parameters = Parameter(u"ns0000:JobPageInsertPageDescription", u"3")},
         .option = {9, PAGE_INSERT_OPTION{1, {3}, BY_SOURCE, SOURCE_CASSETTE1}}},
        {"booklet", setting::BINDING, setting::BINDING_BOOKLET, {Psk(u"JobBindAllDocuments"), Psk(u"Booklet")}, {23, DWORD{1}}},
        {.name = "colour",
         .field = DEVMODE_FIELD(dmColor),
         .lValue = DMCOLOR_COLOR,
         .ticket = {Psk(u"PageOutputColor"), Psk(u"Color")},
         .option = {50, COLOR_MODE_OPTION{COLORMODE_FULL, 0}},
         .sheet = {TEXT_COLOR_MODE, DMCOLOR_COLOR},
         .wCapability = DC_COLORDEVICE},
    };
}

// Turns each record of one type into an offer. Records are numbered from zero without gaps, and
// the first null ends the list.
template<class Record, class Make>
void AddRecords(CPrinterData& printer, std::vector<Offer>& offers, Make make) {
    // make gets the position along with the record because some settings hold the position and not
    // the id; the output bins below do.
    for (DWORD n = 0; const auto* pRecord = GetRecord<Record>(printer, n); ++n) offers.push_back(make(*pRecord, static_cast<LONG>(n)));
}

// What the model lists.
void AddModelOffers(CPrinterData& printer, std::vector<Offer>& offers) {
    const MD_BASE* pModel = printer.GetModelHeader();
    AddRecords<MD_PAPERSIZE>(printer, offers, [](const MD_PAPERSIZE& paper, LONG) -> Offer {
        return {.name = "paper " + std::to_string(paper.ValueID),
                .field = DEVMODE_FIELD(dmPaperSize),
                .lValue = paper.ValueID,
                .ticket = {Psk(u"PageMediaSize"), GetMediaSizeKeyword(paper.ValueID, CPTPCSupport::GetUILanguage())},
                .option = {1, PAGE_SIZE_OPTION{paper.ValueID, 0, 0}},
                .sheet = {TEXT_PAPER_SIZE, paper.ValueID},
                .wCapability = DC_PAPERS,
                .bWhateverInstalled = true};
    });
    // The id is widened to a DWORD for option 7, so that the stored value has the full four bytes
    // that are compared later.
    AddRecords<MD_MEDIATYPE>(printer, offers, [&](const MD_MEDIATYPE& mediaType, LONG) -> Offer {
        return {.name = "media type " + std::to_string(mediaType.ValueID),
                .field = DEVMODE_FIELD(dmMediaType),
                .lValue = mediaType.ValueID,
                .ticket = {Psk(u"PageMediaType"), GetMediaTypeKeyword(mediaType.ValueID, pModel, printer.GetPrinterSetup())},
                .option = {7, DWORD{mediaType.ValueID}},
                .sheet = {TEXT_MEDIA_TYPE, mediaType.ValueID},
                .wCapability = DC_MEDIATYPES,
                .bWhateverInstalled = true};
    });
    // Unlike paper sizes and media types, sources are not marked bWhateverInstalled, so they are
    // checked again for every set of devices.
    AddRecords<MD_PAPERSOURCE>(printer, offers, [&](const MD_PAPERSOURCE& source, LONG) -> Offer {
        return {.name = "source " + std::to_string(source.ValueID),
                .field = setting::PAPER_SOURCE,
                .lValue = source.ValueID,
                .ticket = {Psk(u"PageInputBin"), GetInputBinKeyword(source.ValueID, pModel)},
                .option = {6, DWORD{source.ValueID}},
                .sheet = {TEXT_PAPER_SOURCE, source.ValueID},
                .wCapability = DC_BINS};
    });
    // Bins are set by their position in the model's list, and ValueID only finds the ticket's
    // word. If the first two bins had the ids 5 and 9, their offers would hold the values 0 and 1.
    AddRecords<MD_OUTPUTBIN>(printer, offers, [](const MD_OUTPUTBIN& bin, LONG lIndex) -> Offer {
        return {.name = "bin " + std::to_string(bin.ValueID),
                .field = MAIN_FIELD(wOutputBinIndex),
                .lValue = lIndex,
                .ticket = {Psk(u"PageOutputBin"), Priv(GetOutputBinKeyword(bin.ValueID).szName)},
                .option = {60, lIndex},
                .sheet = {TEXT_OUTPUT_BIN, lIndex}};
    });
    // These options have no name in a ticket. The offer of 4 pages is found and written as an
    // option whose PagesPerSheet property is 4, so TicketWords::option stays empty.
    for (const DWORD dwPages : {2, 4, 6, 8, 9, 12, 16, 25})
        offers.push_back({.name = std::to_string(dwPages) + " pages per sheet",
                          .field = MAIN_FIELD(wPagesPerSheet),
                          .lValue = static_cast<LONG>(dwPages),
                          .ticket = {.feature = Psk(u"JobNUpAllDocumentsContiguously"), .property = Psk(u"PagesPerSheet")},
                          .option = {20, NUP_OPTION{dwPages, 0, NUP_ORDER_AUTOMATIC}},
                          .sheet = {TEXT_PAGES_PER_SHEET, static_cast<LONG>(dwPages)},
                          .bWhateverInstalled = true});
}

// ---- the roads ------------------------------------------------------------------------------------------------------------------------
class OfferTest : public CapabilitiesTest {
protected:
    // Locks are kept in the printer's setup, not in a DEVMODE. Level 8 of SetPrinterW then stores
    // the current DEVMODE as the printer's default for all users.
    void LockFeatures() {
        PRINTER_SETUP_JobFlags& locks = m_pPrinterData->GetPrinterSetup()->JobFlags;
        locks.bLockDuplex = locks.bLockNup = locks.bColorRestricted = 1;
        m_pPrinterData->SavePrinterSetup();
        PRINTER_INFO_8W info = {m_pPrinterData->GetDevModeW()};
        EXPECT_TRUE(SetPrinterW(m_pPrinterData->GetOwnHandle(), 8, reinterpret_cast<BYTE*>(&info), 0));
    }
    // Bit n of dwInstalled stands for device option n of the model. The bits are set before the
    // options are read and marked, and saving comes last so that it covers both. What m_Document
    // and m_listed hold still describes the former devices until ReadOffers runs.
    void Install(DWORD dwInstalled) {
        PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
        setup.dwInstalledOptions = dwInstalled;
        MarkInstalledOptions(ReadDeviceOptions(*m_pPrinterData), setup);
        m_pPrinterData->SavePrinterSetup();
    }

    // ---- what is offered ----
    bool IsOfferedToTickets(const Offer& offer) const {
        const TicketWords& words = offer.ticket;
        const ElementPtr pFeature = m_Document.FindFeature(nullptr, words.feature);
        // The inner feature is looked up below the outer one, not in the whole document, and stays
        // null if the outer one is missing.
        const ElementPtr pInner =
            pFeature && words.innerFeature ? m_Document.FindFeature(pFeature.Get(), words.innerFeature) : ElementPtr();
        // Only the mark "None" means unconstrained; any other mark makes the option unavailable
        // with the present settings or devices.
        const auto isFree = [&](const ElementPtr& pOption) { return pOption && GetMark(pOption.Get()) == "None"; };
        if (!pFeature || (words.innerFeature && !(pInner && isFree(m_Document.FindOption(pInner.Get(), words.innerOption))))) return false;
        return isFree(words.property ? m_Document.FindOptionByScoredPropertyValue(pFeature.Get(), words.property, offer.lValue)
                                     : m_Document.FindOption(pFeature.Get(), words.option));
    }
    // Ids in the lists of DeviceCapabilities.
    template<class Id>
    void ReadList(WORD wCapability) {
        // With a null buffer the driver returns the number of entries, which sizes the vector for
        // the second call. Id must be the type the driver writes for that question: WORD for
        // papers and bins, DWORD for media types.
        const auto ask = [&](Id* pIds) { return DrvDeviceCapabilities(m_hPrinter.get(), nullptr, wCapability, pIds, nullptr); };
        std::vector<Id> ids(ask(nullptr));
        ask(ids.data());
        // assign replaces the list of the previous set of devices instead of adding to it, and
        // widens the ids to LONG for the comparison with lValue.
        m_listed[wCapability].assign(ids.begin(), ids.end());
    }
    // To be called after every Install, since both the capabilities document and the lists depend
    // on the devices.
    void ReadOffers() {
        Build();
        ReadList<WORD>(DC_PAPERS);
        ReadList<WORD>(DC_BINS);
        ReadList<DWORD>(DC_MEDIATYPES);
    }
    // A listed value must appear exactly once, so a duplicate counts as a failure as much as a
    // gap. A question without a list must be answered with 1.
    bool IsOfferedToPrograms(const Offer& offer) const {
        const auto listed = m_listed.find(offer.wCapability);
        if (listed != m_listed.end()) return std::ranges::count(listed->second, offer.lValue) == 1;
        return DrvDeviceCapabilities(m_hPrinter.get(), nullptr, offer.wCapability, nullptr, nullptr) == 1;
    }

    // ---- what is taken ----
    Settings GetSettings() const { return {m_pPrinterData.get(), m_pPrinterData->GetDevModeW()}; }
    bool Has(const Offer& offer, DEVMODEW* pDevMode) const {
        return offer.field.get(Settings(m_pPrinterData.get(), pDevMode)) == offer.lValue;
    }
    // Sets the value in a copy and lets MakeValid settle conflicts. If the devices do not allow
    // the value, the result no longer holds it, and that is how the test learns what the roads
    // should agree on.
    std::vector<BYTE> Merge(const Offer& offer) {
        std::vector<BYTE> bytes = CopyDevMode(m_pPrinterData->GetDevModeW());
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
        offer.field.set(Settings(m_pPrinterData.get(), pDevMode), offer.lValue);
        EXPECT_TRUE(MakeValid(*m_pPrinterData, *pDevMode));
        return bytes;
    }
    // Converts a ticket holding nothing but this offer, starting from the printer's current
    // settings, and reads the field from the result. If the conversion gives no DEVMODE, the offer
    // counts as not taken.
    bool IsTakenByTicket(const Offer& offer) {
        std::vector<BYTE> bytes = CopyDevMode(m_pPrinterData->GetDevModeW());
        ULONG cbOut = 0;
        DEVMODEW* pOut = nullptr;
        const DocumentPtr pTicket = ParseSchema(Write(offer) + offer.ticket.parameters);
        IQzPT2DM(m_pPrinterData.get())
            .ConvertPrintTicketToDevMode(pTicket.Get(), static_cast<ULONG>(bytes.size()), reinterpret_cast<DEVMODEW*>(bytes.data()), &cbOut,
                                         &pOut);
        const bool bTaken = pOut && Has(offer, pOut);
        // The converted DEVMODE belongs to the caller and is freed only after Has has read it.
        // GlobalFree accepts null.
        GlobalFree(pOut);
        return bTaken;
    }
    // Builds the markup used both as a ticket and as a small capabilities document. Only two
    // prefixes occur: names in the standard keyword namespace get psk, all others ns0000.
    static std::u16string Write(const Offer& offer) {
        const auto getName = [](const XmlName& name) {
            return (std::u16string_view(name.szUri) == PSK_URI ? u"psk:" : u"ns0000:") + std::u16string(name.szLocal);
        };
        const TicketWords& words = offer.ticket;
        // The option is written without a name here, and its property carries the value, for
        // instance 4 for four pages per sheet.
        if (words.property)
            return u"<psf:Feature name='" + getName(words.feature) + u"'><psf:Option>" +
                   Property(getName(words.property), Utf16FromUtf8(std::to_string(offer.lValue))) + u"</psf:Option></psf:Feature>";
        const std::u16string inner = words.innerFeature ? Feature(getName(words.innerFeature), getName(words.innerOption)) : u"";
        return Feature(getName(words.feature), getName(words.option), u"", inner);
    }
    // SetOption changes the printer's own DEVMODE, so it runs inside With, on a copy of the
    // current settings that is put back afterwards. Being accepted is not enough: the field must
    // hold the value as well.
    bool IsTakenByOption(const Offer& offer, CDriverControl& control) {
        std::vector<BYTE> value = offer.option.value;
        return With(CopyDevMode(m_pPrinterData->GetDevModeW()),
                    [&] { return control.SetOption(offer.option.dwID, value.data()) && Has(offer, m_pPrinterData->GetDevModeW()); });
    }
    // Rows are built from the current settings on each call, so the same offer may give another
    // row, or none, under other settings. Only pages of the document sheet count, and the first
    // row with the label wins.
    std::optional<SettingRow> FindSheetRow(const Offer& offer) const {
        for (const SheetPage& page : GetSheetPages())
            for (const SettingRow& row : page.getRows(GetSettings()))
                if (page.dwSheetKinds == DOCUMENT_SHEET && row.wLabel == offer.sheet.wLabel) return row;
        return {};
    }
    // The value must be listed exactly once among the row's choices. It is then taken if it is
    // already set or if IsPossible allows it; being listed alone does not suffice.
    bool IsTakenBySheet(const Offer& offer) const {
        const std::optional<SettingRow> row = FindSheetRow(offer);
        const Settings settings = GetSettings();
        const LONG lValue = offer.sheet.lValue;
        if (!row || std::ranges::count(row->getChoices(settings), lValue, &Choice::lValue) != 1) return false;
        return row->field.get(settings) == lValue || IsPossible(*m_pPrinterData, *settings.pDevMode, row->field, lValue);
    }

    // ---- what is told of the printer's current settings ----
    template<class Call>
    bool With(const std::vector<BYTE>& settings, Call call) {
        DEVMODEW* const pDevMode = m_pPrinterData->GetDevModeW();
        const std::vector<BYTE> before = CopyDevMode(pDevMode);
        std::memcpy(pDevMode, settings.data(), settings.size());
        const bool bResult = call();
        std::memcpy(pDevMode, before.data(), before.size());
        return bResult;
    }
    // Compares the first DWORD only, which is the whole value for a plain number and the leading
    // member for a record. It reads the current settings, so it is meant to run inside With.
    static bool IsToldByOption(const Offer& offer, CDriverControl& control) {
        std::vector<BYTE> told(offer.option.value.size());
        return control.GetOption(offer.option.dwID, told.data()) && !std::memcmp(told.data(), offer.option.value.data(), sizeof(DWORD));
    }
    // Compares with the value the sheet shows and not with lValue of the offer, so dual staples on
    // the left are expected as STAPLE_DUAL.
    bool IsToldBySheet(const Offer& offer) const {
        const std::optional<SettingRow> row = FindSheetRow(offer);
        return row && row->field.get(GetSettings()) == offer.sheet.lValue;
    }
    // The conversion starts from an empty ticket and gets a capabilities document with this one
    // offer as its only vocabulary. Any option found in the ticket afterwards therefore stands for
    // this offer, and none means that the settings do not hold it.
    bool IsToldByTicket(const Offer& offer) {
        const std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
        const DocumentPtr pTicket = ParseSchema(u""), pWords = ParseSchema(Write(offer), u"PrintCapabilities");
        IQzDM2PT(m_pPrinterData.get())
            .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<const DEVMODEW*>(settings.data()),
                                         pTicket.Get(), pWords.Get());
        return GetContent(pTicket.Get()).find("<psf:Option") != std::string::npos;
    }

    // Having an entry here, even an empty one, is what makes IsOfferedToPrograms search a list
    // instead of asking for a yes or no.
    std::map<WORD, std::vector<LONG>> m_listed;
};

// The combinations of devices are shared out by what the printer stores jobs on.
struct Share {
    const char* szName;
    const WCHAR* szPrinter;
    // The storage bits that a combination must have exactly. Zero selects those with neither disk,
    // not all of them.
    DWORD dwStorage = 0;
    bool bLocked = false;
};
// These are positions in the model's list of device options, the seventh and eighth counted from
// one, so they must move along if that list changes.
constexpr DWORD HARD_DISK = 1 << 6, RAM_DISK = 1 << 7;   // options of the colour printer
constexpr Share SHARES[] = {{"Mono", u"Sample Mono"},
                            {"Colour", u"Sample Colour"},
                            {"ColourWithHardDisk", u"Sample Colour", HARD_DISK},
                            {"ColourWithRamDisk", u"Sample Colour", RAM_DISK},
                            {"LockedColour", u"Sample Colour", HARD_DISK, true}};

class Offers : public OfferTest, public testing::WithParamInterface<Share> {
protected:
    // Every set of devices that fit together.
    std::vector<DWORD> GetInstallations() const {
        // An option's place in this vector is its bit in dwInstalled, so the order of the records
        // must be kept.
        std::vector<const MD_DEVICEOPTION*> options;
        // The size is also the number of the next record to fetch, and the loop ends at the first
        // null.
        while (const auto* pOption = GetRecord<MD_DEVICEOPTION>(*m_pPrinterData, static_cast<DWORD>(options.size())))
            options.push_back(pOption);
        std::vector<DWORD> installations;
        // Counting through the numbers yields every subset once: with three options it runs from 0
        // to 7, and 5, binary 101, installs the first and the third. Each further option doubles
        // the work.
        for (DWORD dwInstalled = 0; dwInstalled < 1u << options.size(); ++dwInstalled) {
            const auto fits = [&](const MD_DEVICEOPTION* pOption) {
                const bool bInstalled = dwInstalled >> (std::ranges::find(options, pOption) - options.begin()) & 1;
                // A device that is not installed never objects. An installed one needs all bits of
                // Requirement and none of Confliction: with Requirement 4, the set 5 passes
                // because 5 & 4 is 4, while the set 1 does not.
                return !bInstalled ||
                       ((dwInstalled & pOption->Requirement) == pOption->Requirement && !(dwInstalled & pOption->Confliction));
            };
            // Both storage bits are compared together, so a combination with the two disks at once
            // does not slip into the share of either.
            const bool bInShare = (dwInstalled & (HARD_DISK | RAM_DISK)) == GetParam().dwStorage;
            if (bInShare && std::ranges::all_of(options, fits)) installations.push_back(dwInstalled);
        }
        return installations;
    }
};

// For each set of devices, MakeValid decides what the settings can hold, and every road is
// measured against that one verdict, both when it should say yes and when it should say no.
TEST_P(Offers, AllRoadsAgreeWhateverIsInstalled) {
    const bool bLocked = GetParam().bLocked;
    if (bLocked) LockFeatures();
    Use(GetParam().szPrinter);
    std::vector<Offer> offers = GetFixedOffers();
    // Has to follow Use, because the papers, sources and bins are those of the chosen printer's
    // model.
    AddModelOffers(*m_pPrinterData, offers);
    // Kept by name, so an offer counts once however many sets of devices allow it. Two offers with
    // the same name would count as one.
    std::set<std::string> offered;
    const std::vector<DWORD> installations = GetInstallations();
    for (const DWORD dwInstalled : installations) {
        Install(dwInstalled);
        ReadOffers();
        // Made anew after each Install, so that the control starts from the devices now installed.
        const auto pControl = CDriverControl::CreateDriverControl(m_hPrinter.get(), m_pPrinterData.get());
        for (const Offer& offer : offers) {
            // Where devices make no difference, one set is enough, and the last one serves for it.
            if (offer.bWhateverInstalled && dwInstalled != installations.back()) continue;
            SCOPED_TRACE(offer.name + ", installed: " + std::to_string(dwInstalled));
            const std::vector<BYTE> merged = Merge(offer);
            // Taken means that the value survived MakeValid. Offered is narrower: positions marked
            // bOnlyTaken must be accepted and told, yet appear in no list.
            const bool bTaken = With(merged, [&] { return Has(offer, m_pPrinterData->GetDevModeW()); }),
                       bOffered = bTaken && !offer.bOnlyTaken;
            if (bOffered) offered.insert(offer.name);
            EXPECT_EQ(IsOfferedToTickets(offer), bOffered);
            // Under locks the answers of DeviceCapabilities are not compared.
            if (offer.wCapability && !bLocked) { EXPECT_EQ(IsOfferedToPrograms(offer), bOffered); }
            if (offer.sheet.wLabel) { EXPECT_EQ(IsTakenBySheet(offer), bOffered); }
            if (offer.option.dwID) { EXPECT_EQ(IsTakenByOption(offer, *pControl), bTaken); }
            EXPECT_EQ(IsTakenByTicket(offer), bTaken);
            // Runs the check with the valid settings in force. When the value did not survive,
            // merged holds something else, and the road must then not tell this offer.
            const auto expectTold = [&](auto isTold) { EXPECT_EQ(With(merged, isTold), bTaken); };
            if (offer.option.dwID) expectTold([&] { return IsToldByOption(offer, *pControl); });
            if (offer.sheet.wLabel) expectTold([&] { return IsToldBySheet(offer); });
            expectTold([&] { return IsToldByTicket(offer); });
        }
    }
    // Agreement alone would also hold if nothing were ever offered. More than half of the offers
    // must therefore have been available at least once: of 41 offers, at least 21.
    EXPECT_GT(offered.size(), offers.size() / 2);
}
// The name becomes part of the test's name, so each szName must be unique and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Each, Offers, testing::ValuesIn(SHARES), [](const auto& info) { return std::string(info.param.szName); });

// Binds on each single edge in both orientations and checks that the staples on offer and those
// accepted move along with it.
TEST_F(OfferTest, StaplesFollowTheBoundEdge) {
    const std::vector<Offer> offers = GetFixedOffers();
    DEVMODEW* const pDevMode = m_pPrinterData->GetDevModeW();
    for (const SHORT nOrientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}) {
        for (WORD nEdge = 0; nEdge < EDGE_MIXED; ++nEdge) {
            pDevMode->dmOrientation = nOrientation;
            // Set again in every round, because MakeValid works on this same DEVMODE and may have
            // altered it in the round before.
            GetSettings().pMain->Binding.bOn = 1;
            GetSettings().pMain->Binding.nEdge = nEdge;
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *pDevMode));
            // The capabilities are built for these very settings, so that the marks read below
            // reflect the edge just bound.
            Build(pDevMode);
            for (const Offer& offer : offers) {
                if (!IsSameName(offer.ticket.feature, STAPLES)) continue;
                SCOPED_TRACE(testing::Message() << offer.name << ", edge " << nEdge << ", orientation " << nOrientation);
                const bool bOffered = IsOfferedToTickets(offer);
                // A dual staple that is not offered at this edge is left unchecked here. Any other
                // position must be taken exactly if it is offered or marked bOnlyTaken.
                if (bOffered || !IsDualStaple(offer.lValue)) { EXPECT_EQ(IsTakenByTicket(offer), bOffered || offer.bOnlyTaken); }
                // The sheet has one choice for dual staples and names no side, so it must be
                // available at every edge, even where the ticket's StapleDualLeft is not.
                if (offer.sheet.wLabel) { EXPECT_EQ(IsTakenBySheet(offer), bOffered || IsDualStaple(offer.lValue)); }
            }
        }
    }
}

}   // namespace
