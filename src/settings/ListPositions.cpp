/*
 * Turns positions in the model's lists of papers, media types, paper sources and output bins into
 * ids and back, so that settings made on one printer still mean the same on another. A stamp
 * hashed from the lists tells whether the positions in a main block belong to the present printer.
 * ResolvePositions compares it, looks positions up again by the noted ids or the public fields if
 * need be, then notes stamp and ids anew. The setup's installed options and reassigned sources are
 * carried over in a similar way, by names and ids noted beside them.
 */
#include "settings/ListPositions.h"
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include "api/ModelIds.h"
#include "api/PrinterValues.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "settings/PaperSourceField.h"
#include "settings/PrintSize.h"
#include "settings/SettingPapers.h"

namespace {

// ---- the lists ------------------------------------------------------------------------------------------------------------
template<class Record>
void AddIds(CApiPrinterData& printer, DWORD& dwStamp) {
    constexpr DWORD PRIME = 16777619;   // FNV-1a, by whole numbers
    // The count goes in ahead of the ids, so an id that moves from the end of one list to the
    // start of the next still changes the stamp.
    const DWORD dwCount = printer.GetModelRecordCount(KIND_OF<Record>);
    dwStamp = (dwStamp ^ dwCount) * PRIME;
    // Multiplying after each XOR makes the order count: two ids that swap places give another
    // stamp.
    for (DWORD n = 0; n < dwCount; ++n)
        if (const auto* pRecord = GetRecord<Record>(printer, n)) dwStamp = (dwStamp ^ pRecord->ValueID) * PRIME;
}

// Settings keep this value, so another order of the lists or another constant would make every
// stamp already stored differ, and their positions would be looked up by id again.
DWORD GetListStamp(CApiPrinterData& printer) {
    DWORD dwStamp = 2166136261;
    AddIds<MD_PAPERSIZE>(printer, dwStamp);
    AddIds<MD_MEDIATYPE>(printer, dwStamp);
    AddIds<MD_PAPERSOURCE>(printer, dwStamp);
    AddIds<MD_OUTPUTBIN>(printer, dwStamp);
    // A zero in dwLists means that settings have no stamp, so a hash of 0 becomes 1.
    return std::max<DWORD>(dwStamp, 1);
}

// ---- ids of positions ---------------------------------------------------------------------------------------------------
// The printer's stored custom papers stand behind those of the model.
WORD GetCustomPaperId(CApiPrinterData& printer, DWORD dwPosition) {
    // With 40 papers in the model, position 42 is number 2 and gets the id PAPER_STORED_CUSTOM +
    // 2. A position below the count would wrap to a huge number and give NO_ID.
    const DWORD dwNumber = dwPosition - printer.GetModelRecordCount(MD_KIND_PAPERSIZE);
    return dwNumber < MAX_CUSTOM_PAPERS ? static_cast<WORD>(PAPER_STORED_CUSTOM + dwNumber) : NO_ID;
}

// A position beyond the list gives NO_ID, except among papers, where the stored custom ones
// follow.
template<class Record>
WORD GetId(CApiPrinterData& printer, DWORD dwPosition) {
    if (const auto* pRecord = GetRecord<Record>(printer, dwPosition)) return pRecord->ValueID;
    return KIND_OF<Record> == MD_KIND_PAPERSIZE ? GetCustomPaperId(printer, dwPosition) : NO_ID;
}

// Takes the ids from the public fields alone. These have no print size or output bin of their own,
// so the print size equals the paper and the bin is NO_ID. The zero in dwLists tells FindPrintSize
// that no print size was chosen.
CHOSEN_IDS GetPublicIds(CApiPrinterData& printer, const DEVMODEW& devMode) {
    const WORD wPaper = devMode.dmPaperSize;
    CHOSEN_IDS ids{.dwLists = 0,
                   .wPaperSource = setting::GetPaperSource(printer, devMode),
                   .wMediaType = static_cast<WORD>(devMode.dmMediaType),
                   .wPaperSize = wPaper,
                   .wPrintSize = wPaper,
                   .wOutputBin = NO_ID,
                   .wCopySources = {},
                   .wReplacedPrintSize = 0,
                   .wFittedPrintSize = 0};
    // FindPosition finds nothing for NO_ID, so MoveCarbonCopies empties every entry when it works
    // from these ids.
    for (SIZE_T n = 0; n < std::size(ids.wCopySources); ++n) ids.wCopySources[n] = NO_ID;
    return ids;
}

// Programs leave empty what they don't know.
template<class Record>
bool Agrees(CApiPrinterData& printer, DWORD dwPosition, WORD wPublicId) {
    return wPublicId == 0 || GetId<Record>(printer, dwPosition) == wPublicId;
}

bool AgreesWithPublicFields(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main) {
    const CHOSEN_IDS ids = GetPublicIds(printer, devMode);
    // The media type is compared only if the model has a list of them, and a paper of free size
    // has no id in the list to compare.
    const bool bMediaTypes = printer.GetModelHeader()->Flags1.MediaTypesPresent;
    return Agrees<MD_PAPERSOURCE>(printer, main.wPaperSourceIndex, ids.wPaperSource) &&
           (!bMediaTypes || Agrees<MD_MEDIATYPE>(printer, main.wMediaTypeIndex, ids.wMediaType)) &&
           (ids.wPaperSize == PAPER_CUSTOM || Agrees<MD_PAPERSIZE>(printer, main.wPaperSizeIndex, ids.wPaperSize));
}

// Beside the positions stand the measures of the document's paper, which only the driver writes. A free size leaves the position of a
// paper of the model.
bool HasMeasuresOfItsPaper(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main) {
    // A width of zero never matches, or an empty block would agree with a paper that has no
    // measures.
    const auto areMeasures = [&](LONG lWidth, LONG lLength) {
        return lWidth && lWidth == main.SourcePaper.wPageWidth && lLength == main.SourcePaper.wPageLength;
    };
    const auto* const pPaper = GetRecord<MD_PAPERSIZE>(printer, main.wPaperSizeIndex);
    if (pPaper && areMeasures(pPaper->PageSizeWidth, pPaper->PageSizeLength)) return true;
    const DWORD dwStored = printer.GetModelRecordCount(MD_KIND_PAPERSIZE) + main.wCustomPaperIndex;
    // If the model has no paper at the position, it must be exactly that of the stored custom
    // paper: with 40 papers and wCustomPaperIndex 3, position 43.
    const bool bCustom = pPaper ? devMode.dmPaperSize < PAPER_STORED_CUSTOM : main.wPaperSizeIndex == dwStored;
    const SIZE custom = GetStoredSize(GetStoredPaper(main));
    return bCustom && areMeasures(custom.cx, custom.cy);
}

// Settings hold as much of a name as fits. Only on a connection does it begin with the server's.
bool IsSamePrinter(std::u16string_view held, std::u16string_view name) {
    // The field has room for 31 characters and a closing zero, so a held name of 31 may be cut and
    // is compared as a beginning only. This is measured before the server's part is taken off,
    // since the cut depends on the whole length.
    const bool bCut = held.size() == std::size(DEVMODEW{}.dmDeviceName) - 1;
    // If just one of both names a server, both lose all up to their last backslash:
    // "\\server\Laser" then equals "Laser". Without a backslash rfind gives npos, and npos + 1 is
    // 0, so nothing is removed.
    if (held.starts_with(u'\\') != name.starts_with(u'\\'))
        for (auto* const pName : {&held, &name}) pName->remove_prefix(pName->rfind(u'\\') + 1);
    // An empty held name must fail, for every name begins with an empty one.
    return !held.empty() && (bCut ? name.starts_with(held) : name == held);
}

// The driver notes by how much the document's paper is scaled to the print size, whatever list that is from.
bool IsScaledToPrintSize(CApiPrinterData& printer, const PD_MAIN& main) {
    const LONG lWidth = main.SourcePaper.wPageWidth, lLength = main.SourcePaper.wPageLength, lNoted = main.wFitScale;
    if (main.wPrintSizeIndex >= STORED_ID || !lWidth || !lLength || !lNoted) return true;   // nothing tells
    const auto* const pPaper = GetRecord<MD_PAPERSIZE>(printer, main.wPrintSizeIndex);
    const SIZE printSize = pPaper ? SIZE{pPaper->PageSizeWidth, pPaper->PageSizeLength} : GetStoredSize(GetStoredPrintSize(main));
    // A paper of 2100 x 2970 on a print size of 1480 x 2100 gives 70 both ways, so lScale is 70. A
    // noted 67 is near enough, since 3 * 10 <= 67; a noted 60 is not, since 10 * 10 > 60.
    const LONG lScale = std::min(printSize.cx * 100 / lWidth, printSize.cy * 100 / lLength);
    return std::abs(lScale - lNoted) * 10 <= lNoted;   // it leaves out the margins
}

// Of settings without a stamp. Programs change their public fields, and former drivers wrote some there that no list has. On another
// model the usual papers, sources and media types may stand at the same positions by chance, and this printer may have become one.
bool AreOfTheseLists(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main) {
    const bool bScaled = IsScaledToPrintSize(printer, main), bOfThisPrinter = AreOfThisPrinter(printer, devMode);
    // A scale that doesn't fit speaks against the lists, unless the settings are of this printer
    // and print size and paper share a position.
    if (!bScaled && (!bOfThisPrinter || main.wPrintSizeIndex != main.wPaperSizeIndex)) return false;
    return AgreesWithPublicFields(printer, devMode, main) || (bOfThisPrinter && HasMeasuresOfItsPaper(printer, devMode, main));
}

// Of the printer as its administrator left it.
CHOSEN_IDS GetDefaultIds(CApiPrinterData& printer) {
    DEVMODEW* const pDefault = printer.GetPrinterDevMode();
    const auto* pMain = FindBlock<PD_MAIN>(pDefault);
    // A stamped block has ids for all lists, also for print size and bin, so it goes before the
    // public fields.
    if (pMain && pMain->Chosen.dwLists) return pMain->Chosen;
    // A shorter structure may end before fields that GetPublicIds reads, such as dmMediaType.
    if (pDefault && pDefault->dmSize >= sizeof(DEVMODEW)) return GetPublicIds(printer, *pDefault);
    DEVMODEW devMode = {};
    devMode.dmPaperSize = IsLetterLanguage(printer.GetSystemDefaultLanguage()) ? PAPER_LETTER : PAPER_A4;
    devMode.dmDefaultSource = SOURCE_AUTO;
    return GetPublicIds(printer, devMode);
}

// ---- positions of ids ---------------------------------------------------------------------------------------------------
// An id may stand in a list more than once: the same position is as good as any.
template<class Record>
std::optional<WORD> FindPosition(CApiPrinterData& printer, WORD wId, WORD wFormer) {
    // GetId gives NO_ID for a position beyond the list, so without this line NO_ID would match
    // such a former position.
    if (wId == NO_ID) return {};
    // With the id at positions 2 and 5, a former 5 stays 5, where a search of the list might give
    // 2.
    if (GetId<Record>(printer, wFormer) == wId) return wFormer;
    // The reverse of GetCustomPaperId: with 40 papers in the model, PAPER_STORED_CUSTOM + 2 is
    // position 42.
    if (KIND_OF<Record> == MD_KIND_PAPERSIZE && wId >= PAPER_STORED_CUSTOM)
        return static_cast<WORD>(printer.GetModelRecordCount(MD_KIND_PAPERSIZE) + wId - PAPER_STORED_CUSTOM);
    return FindRecordById<Record>(printer, wId);
}

// Tries the wanted id, then that of the printer's default, then takes the model's default
// position, so there is a result even if neither id is in the list.
template<class Record>
WORD ChoosePosition(CApiPrinterData& printer, WORD wId, WORD wFormer, WORD wDefaultId, WORD wModelDefault) {
    if (const auto wFound = FindPosition<Record>(printer, wId, wFormer)) return *wFound;
    return FindPosition<Record>(printer, wDefaultId, wModelDefault).value_or(wModelDefault);
}

// One that the former printer had to replace may be had here.
void FindPrintSize(CApiPrinterData& printer, const CHOSEN_IDS& ids, PD_MAIN& main) {
    const bool bReplaced = ids.wReplacedPrintSize != 0;
    const WORD wId = bReplaced ? ids.wReplacedPrintSize : ids.wPrintSize;
    // Only stamped ids tell a print size apart from the paper. It counts as chosen if it is
    // locked, or if it differs from the paper and replaces no other; otherwise the print size
    // follows the document's paper.
    const bool bChosen = ids.dwLists && (main.bPrintSizeLocked || (!bReplaced && wId != ids.wPaperSize));
    const auto wFound = FindPosition<MD_PAPERSIZE>(printer, wId, main.wPrintSizeIndex);
    if (bChosen && wFound)
        ChoosePrintSize(main, *wFound);
    else
        UseDocumentPaper(main);
}

void MoveCarbonCopies(CApiPrinterData& printer, const CHOSEN_IDS& ids, PD_MAIN& main) {
    // Entries are gathered in an array of their own, since moving them in place could overwrite
    // one that is still to be moved.
    CARBON_COPY_ENTRY copies[std::size(PD_MAIN{}.CarbonCopies)] = {};
    for (WORD n = 0; n < std::size(copies); ++n) {
        // An entry follows its source: if the id noted for position 1 now stands at 3, entry 1
        // becomes entry 3. Entries whose source isn't found, or lies beyond the array, are
        // dropped.
        const auto wFound = FindPosition<MD_PAPERSOURCE>(printer, ids.wCopySources[n], n);
        if (wFound && *wFound < std::size(copies)) copies[*wFound] = main.CarbonCopies[n];
    }
    std::ranges::copy(copies, main.CarbonCopies);
}

void FindAgain(CApiPrinterData& printer, const CHOSEN_IDS& ids, PD_MAIN& main) {
    const MD_BASE& model = *printer.GetModelHeader();
    const CHOSEN_IDS defaults = GetDefaultIds(printer);
    main.wPaperSourceIndex =
        ChoosePosition<MD_PAPERSOURCE>(printer, ids.wPaperSource, main.wPaperSourceIndex, defaults.wPaperSource, model.DefMediaSource);
    main.wMediaTypeIndex =
        ChoosePosition<MD_MEDIATYPE>(printer, ids.wMediaType, main.wMediaTypeIndex, defaults.wMediaType, model.DefMediaType);
    main.wPaperSizeIndex =
        ChoosePosition<MD_PAPERSIZE>(printer, ids.wPaperSize, main.wPaperSizeIndex, defaults.wPaperSize, model.DefMediaSize);
    // From STORED_ID on the field holds an id instead of a position. ResolvePositions hands such
    // values to FindStoredPrintSize and FindStoredOutputBin afterwards.
    if (main.wPrintSizeIndex < STORED_ID) FindPrintSize(printer, ids, main);
    if (main.wOutputBinIndex < STORED_ID)
        main.wOutputBinIndex =
            ChoosePosition<MD_OUTPUTBIN>(printer, ids.wOutputBin, main.wOutputBinIndex, defaults.wOutputBin, model.DefOutputBin);
    MoveCarbonCopies(printer, ids, main);
}

// ---- ids in place of positions --------------------------------------------------------------------------------------------
void FindStoredPrintSize(CApiPrinterData& printer, PD_MAIN& main) {
    constexpr WORD STORED_CUSTOM = 2000;   // + the number of a custom paper
    const WORD wStored = main.wPrintSizeIndex;
    // With 40 papers in the model, 2003 becomes position 43. Smaller values are STORED_ID plus the
    // id of a paper in the model.
    if (wStored >= STORED_CUSTOM)
        main.wPrintSizeIndex = static_cast<WORD>(printer.GetModelRecordCount(MD_KIND_PAPERSIZE) + wStored - STORED_CUSTOM);
    else if (const auto wFound = FindRecordById<MD_PAPERSIZE>(printer, wStored - STORED_ID))
        main.wPrintSizeIndex = *wFound;
    else
        UseDocumentPaper(main);
}

// One that is installed, if there are several with the id.
void FindStoredOutputBin(CApiPrinterData& printer, PD_MAIN& main) {
    const WORD wId = main.wOutputBinIndex - STORED_ID;
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    CPrinterCommonData commonData(&printer);
    // Without a setup no option counts as installed.
    const std::span<const MODEL_FLAG_ENTRY> bins = commonData.MarkInstalledBins(pSetup ? DWORD{pSetup->dwInstalledOptions} : 0);
    const auto hasId = [=](const MODEL_FLAG_ENTRY& bin) { return AsRecord<MD_OUTPUTBIN>(bin.pRecord)->ValueID == wId; };
    auto bin = std::ranges::find_if(bins, [&](const auto& candidate) { return candidate.bFlag && hasId(candidate); });
    if (bin == bins.end()) bin = std::ranges::find_if(bins, hasId);
    if (bin != bins.end()) {
        // The index among the marked bins is used as the position in the model's list, so both
        // must have the same order.
        main.wOutputBinIndex = static_cast<WORD>(bin - bins.begin());
        return;
    }
    main.wOutputBinIndex = 0;
    main.PrintFlags.bReversePageOrder = main.PrintFlags.bOffsetSort = 0;   // and the finishing that went with it
    main.Staple.bOn = 0;
    main.Punch.bOn = 0;
}

}   // namespace

// Programs leave the name alone. All settings begin with the printer's default, which keeps the name that a renamed printer had.
bool AreOfThisPrinter(CApiPrinterData& printer, const DEVMODEW& devMode) {
    const std::u16string held = STORED_TEXT(devMode.dmDeviceName);
    if (IsSamePrinter(held, printer.GetFullPrinterName())) return true;
    const DEVMODEW* const pDefault = printer.GetPrinterDevMode();
    return pDefault && pDefault->dmSize >= sizeof(DEVMODEW) && IsSamePrinter(held, STORED_TEXT(pDefault->dmDeviceName));
}

WORD GetPaperId(CApiPrinterData& printer, WORD wPosition) { return GetId<MD_PAPERSIZE>(printer, wPosition); }
// No former position is known here; 0 is merely tried first and counts only if its id fits.
std::optional<WORD> FindPaperPosition(CApiPrinterData& printer, WORD wId) { return FindPosition<MD_PAPERSIZE>(printer, wId, 0); }

// ---- the main block -----------------------------------------------------------------------------------------------------
bool HasPositionsOf(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main) {
    if (!printer.GetModelHeader()) return false;
    // A stamp alone decides if there is one. Without it the positions are judged by scale, public
    // fields and measures.
    return main.Chosen.dwLists ? main.Chosen.dwLists == GetListStamp(printer) : AreOfTheseLists(printer, devMode, main);
}

void ResolvePositions(CApiPrinterData& printer, const DEVMODEW& devMode, PD_MAIN& main) {
    if (!printer.GetModelHeader()) return;
    const bool bStoredPaper = main.szCustomName[0] || main.szPrintCustomName[0];   // each printer has its own numbers for them
    if (bStoredPaper && !AreOfThisPrinter(printer, devMode)) main.bCustomPaperPerUser = 1;
    const DWORD dwLists = GetListStamp(printer);
    const bool bPrintSizeById = main.wPrintSizeIndex >= STORED_ID, bOutputBinById = main.wOutputBinIndex >= STORED_ID;
    const bool bOfTheseLists = main.Chosen.dwLists == dwLists;
    // The usual case: the positions are already of these lists, and nothing is written.
    if (bOfTheseLists && !bPrintSizeById && !bOutputBinById) return;
    // Another stamp means that the noted ids are looked up. Without a stamp the positions stay if
    // they seem to be of these lists, otherwise the public fields tell the ids.
    if (!bOfTheseLists && (main.Chosen.dwLists || !AreOfTheseLists(printer, devMode, main)))
        FindAgain(printer, main.Chosen.dwLists ? main.Chosen : GetPublicIds(printer, devMode), main);
    if (bPrintSizeById) FindStoredPrintSize(printer, main);
    if (bOutputBinById) FindStoredOutputBin(printer, main);
    // Stamp and ids are written last, because the old ones were needed for the search and the new
    // ids are read from the final positions.
    main.Chosen.dwLists = dwLists;
    NoteIds(printer, main);
}

// Declares the positions to be of this printer's lists. ResolvePositions then takes them as they
// stand and may return before it notes the ids, so these need a call of NoteIds.
void NotePositions(CApiPrinterData& printer, PD_MAIN& main) { main.Chosen.dwLists = GetListStamp(printer); }

// Leaves wReplacedPrintSize alone, which FindPrintSize reads when the settings come to other
// lists.
void NoteIds(CApiPrinterData& printer, PD_MAIN& main) {
    CHOSEN_IDS& ids = main.Chosen;
    ids.wPaperSource = GetId<MD_PAPERSOURCE>(printer, main.wPaperSourceIndex);
    ids.wMediaType = GetId<MD_MEDIATYPE>(printer, main.wMediaTypeIndex);
    ids.wPaperSize = GetId<MD_PAPERSIZE>(printer, main.wPaperSizeIndex);
    ids.wPrintSize = GetId<MD_PAPERSIZE>(printer, main.wPrintSizeIndex);
    ids.wOutputBin = GetId<MD_OUTPUTBIN>(printer, main.wOutputBinIndex);
    for (WORD n = 0; n < std::size(ids.wCopySources); ++n) ids.wCopySources[n] = GetId<MD_PAPERSOURCE>(printer, n);
}

// ---- the printer's setup ------------------------------------------------------------------------------------------------
namespace {

constexpr WORD MOST_OPTIONS = std::extent_v<decltype(PRINTER_SETUP::wOptionNames)>;
constexpr WORD MOST_SOURCES = std::extent_v<decltype(PRINTER_SETUP::wReassignedSources)>;

// Each option is a bit of dwInstalledOptions at its position in the model's list. The names noted
// last time tell where a bit belongs now; if all are zero, none were noted and the bits keep their
// places. The shifts need MOST_OPTIONS to be 32 at most.
void ResolveInstalledOptions(CApiPrinterData& printer, PRINTER_SETUP& setup) {
    std::array<WORD, MOST_OPTIONS> former, names = {};
    std::memcpy(former.data(), &setup.wOptionNames, sizeof former);
    const bool bNamed = former != names;
    DWORD dwInstalled = 0;
    for (WORD n = 0; n < MOST_OPTIONS; ++n) {
        const auto* pOption = GetRecord<MD_DEVICEOPTION>(printer, n);
        // Options past the end of the list lose their bits, and their names stay zero.
        if (!pOption) break;
        names[n] = pOption->StringID;
        const bool bRenamed = bNamed && names[n] == OPTNAME_STORAGE_GLYPHCODE && std::ranges::find(former, names[n]) == former.end();
        if (bRenamed) names[n] = former[n];   // the disk, while a module for glyph codes takes its place
        const bool bSamePlace = !bNamed || former[n] == names[n];
        // If a name moved from position 1 to 3, bit 1 becomes bit 3, so 0010 turns into 1000. For
        // a name that wasn't there, find ends at MOST_OPTIONS and the option counts as not
        // installed.
        const SIZE_T nFormer = bSamePlace ? n : std::ranges::find(former, names[n]) - former.begin();
        if (nFormer < MOST_OPTIONS && setup.dwInstalledOptions >> nFormer & 1) dwInstalled |= 1u << n;
    }
    // Names and bits must be written together, since the next call reads the bits by these names.
    std::memcpy(&setup.wOptionNames, names.data(), sizeof names);
    setup.dwInstalledOptions = dwInstalled;
}

// Positions without a source stay 0, which ends the loop in ResolveReassignedSources.
std::array<WORD, MOST_SOURCES> GetSourceIds(CApiPrinterData& printer) {
    std::array<WORD, MOST_SOURCES> ids = {};
    for (WORD n = 0; n < MOST_SOURCES; ++n)
        if (const auto* pSource = GetRecord<MD_PAPERSOURCE>(printer, n)) ids[n] = pSource->ValueID;
    return ids;
}

}   // namespace

void ResolveSetup(CApiPrinterData& printer, PRINTER_SETUP& setup) {
    if (!printer.GetModelHeader()) return;
    ResolveInstalledOptions(printer, setup);
    // A first id of 0 means that no order was noted, so the present one is taken. A noted order
    // stays, since ResolveReassignedSources needs it to read the stored entries.
    if (setup.DeviceFlags.bBinReassign && !setup.wReassignedSources[0]) NoteReassignedSources(printer, setup);
}

// Once the present order is noted, ResolveReassignedSources returns stored entries unchanged, so
// they must already be in this order.
void NoteReassignedSources(CApiPrinterData& printer, PRINTER_SETUP& setup) {
    const auto ids = GetSourceIds(printer);
    std::memcpy(&setup.wReassignedSources, ids.data(), sizeof ids);
}

// A value that can't be read counts as empty and gives no entries.
std::vector<BIN_REASSIGN_ENTRY> ReadReassignedSources(CApiPrinterData& printer) {
    return ResolveReassignedSources(printer, ReadPrinterValue(printer, REASSIGNED_SOURCES).Take().value_or(StoredValue::Bytes()));
}

std::vector<BIN_REASSIGN_ENTRY> ResolveReassignedSources(CApiPrinterData& printer, std::span<const BYTE> stored) {
    // Bytes at the end that don't fill a whole entry are left out.
    std::vector<BIN_REASSIGN_ENTRY> entries(stored.size() / sizeof(BIN_REASSIGN_ENTRY));
    if (entries.empty()) return entries;
    std::memcpy(static_cast<void*>(entries.data()), stored.data(), entries.size() * sizeof entries[0]);
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    std::array<WORD, MOST_SOURCES> former = {};
    if (pSetup) std::memcpy(former.data(), &pSetup->wReassignedSources, sizeof former);
    const auto ids = GetSourceIds(printer);
    // Without a noted order, or with the same one, the entries already fit the positions.
    if (!former[0] || former == ids) return entries;
    std::vector<BIN_REASSIGN_ENTRY> resolved;
    for (WORD n = 0; n < MOST_SOURCES && ids[n]; ++n) {
        // With former ids 1, 2, 3 and present ids 1, 5, 2, position 2 has id 2, which stood at 1,
        // and takes the bin of entry 1. Id 5 is new, so with three entries stored it is assigned
        // to itself.
        const SIZE_T nFormer = std::ranges::find(former, ids[n]) - former.begin();
        resolved.push_back({n, nFormer < entries.size() ? WORD{entries[nFormer].wBinID} : ids[n]});
    }
    return resolved;
}
