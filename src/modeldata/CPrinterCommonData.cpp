/*
 * Gives lists of a printer's papers, sources, bins, options, media types and finishings, with
 * marks for what is available or installed. GetList builds a list from the model records on first
 * use and then hands out the same entries, so later marks also show in spans returned earlier.
 * Option marks follow the setup on each call, source and bin marks are set only by the Mark
 * methods, and punch units are settled when the finishing list is made. Searches for single
 * records fall back on the first record of the kind when nothing fits.
 */
#include "modeldata/CPrinterCommonData.h"
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "modeldata/DevicePicture.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/PunchUnits.h"

// Masks have 32 bits and a shift by 32 or more is undefined, so entries from position 32 on count
// as not set.
static bool HasBit(DWORD dwMask, SIZE_T nBit) { return nBit < 32 && (dwMask >> nBit & 1); }

CPrinterCommonData::CPrinterCommonData(CApiPrinterData* pPrinterData)
    : m_pPrinterData(pPrinterData), m_pBase(pPrinterData ? pPrinterData->GetModelHeader() : nullptr) {}

// ---- lists --------------------------------------------------------------------------------------------------------------
// Made on the first call: one entry for each record.
template<class Entry, class Make>
std::span<Entry> CPrinterCommonData::GetList(WORD wKind, std::vector<Entry>* pEntries, Make make) {
    if (!m_pPrinterData) return {};
    // An empty list counts as not made yet. make runs only here, so whatever it captures is fixed
    // in the entries from then on. The local vector keeps a half-made list out of the member when
    // a record is missing; the next call then tries again.
    if (pEntries->empty()) {
        std::vector<Entry> entries;
        const DWORD dwCount = m_pPrinterData->GetModelRecordCount(wKind);
        for (DWORD n = 0; n < dwCount; ++n) {
            MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n));
            if (!pRecord) return {};
            entries.push_back(make(pRecord));
        }
        *pEntries = std::move(entries);
    }
    return *pEntries;
}

static MODEL_FLAG_ENTRY MakeUnflagged(MD_RECORD* pRecord) { return {pRecord, 0, 0}; }

std::span<const MODEL_FLAG_ENTRY> CPrinterCommonData::GetPaperSizeList() {
    const PD_MAIN* pMain = m_pPrinterData ? m_pPrinterData->GetMainPrivateData() : nullptr;
    const bool bForcePrintSize = pMain && pMain->Qvpm.Force.bForcePrintSize;
    const auto make = [&](MD_RECORD* pRecord) -> MODEL_FLAG_ENTRY {
        return {pRecord, IsPaperAvailable(m_pBase, AsRecord<MD_PAPERSIZE>(pRecord)->ValueID, bForcePrintSize), 0};
    };
    return GetList(MD_KIND_PAPERSIZE, &m_papers, make);
}

std::span<const MODEL_FLAG_ENTRY> CPrinterCommonData::GetMediaSourceList() {
    return GetList(MD_KIND_PAPERSOURCE, &m_sources, MakeUnflagged);
}

std::span<const MODEL_FLAG_ENTRY> CPrinterCommonData::GetOutputBinList() { return GetList(MD_KIND_OUTPUTBIN, &m_bins, MakeUnflagged); }

std::span<const MODEL_OPTION_ENTRY> CPrinterCommonData::GetDeviceOptionList() {
    const PRINTER_SETUP* pSetup = m_pPrinterData ? m_pPrinterData->ViewPrinterSetup() : nullptr;
    if (!pSetup) return {};
    const auto make = [](MD_RECORD* pRecord) -> MODEL_OPTION_ENTRY { return {AsRecord<MD_DEVICEOPTION>(pRecord), 0, 0, 0}; };
    const std::span<MODEL_OPTION_ENTRY> options = GetList(MD_KIND_DEVICEOPTION, &m_options, make);
    // Done outside make so that a changed setup shows on the next call: dwInstalledOptions 5 marks
    // options 0 and 2.
    for (SIZE_T n = 0; n < options.size(); ++n) options[n].bInstalled = HasBit(pSetup->dwInstalledOptions, n);
    return options;
}

std::span<const MD_MEDIATYPE> CPrinterCommonData::GetMediaTypeList() {
    if (!m_pBase || !m_pBase->Flags1.MediaTypesPresent) return {};
    const auto make = [](MD_RECORD* pRecord) { return *AsRecord<MD_MEDIATYPE>(pRecord); };
    const std::span<const MD_MEDIATYPE> types = GetList(MD_KIND_MEDIATYPE, &m_mediaTypes, make);
    const PRINTER_SETUP* pSetup = m_pPrinterData->ViewPrinterSetup();
    const bool bHideCustom = pSetup && pSetup->JobFlags.bHideCustomMedia;
    // The custom types must be the last records of the kind, as they are hidden by cutting the end
    // off the span; the stored list stays whole. The minimum keeps the subtraction from wrapping
    // around when the list is shorter.
    return types.first(types.size() - (bHideCustom ? std::min<SIZE_T>(types.size(), CUSTOM_MEDIA_TYPES) : 0));
}

// Has three kinds of answer: empty when no option names a punch unit, PUNCHUNIT_NONE when one is
// named but none is installed, else the first installed unit.
std::optional<PunchUnit> CPrinterCommonData::FindNamedPunchUnit() {
    std::optional<PunchUnit> found;
    for (const MODEL_OPTION_ENTRY& option : GetDeviceOptionList()) {
        const PunchUnit unit = GetNamedPunchUnit(option.pRecord->StringID);
        // An installed unit replaces a PUNCHUNIT_NONE found earlier but is itself kept; the test
        // relies on PUNCHUNIT_NONE being 0.
        if (unit != PUNCHUNIT_NONE && !found.value_or(PUNCHUNIT_NONE)) found = option.bInstalled ? unit : PUNCHUNIT_NONE;
    }
    return found;
}

// Setups of former drivers say two holes whatever unit was installed: then its name tells them.
WORD CPrinterCommonData::GetPunchUnit(const PRINTER_SETUP& setup) {
    if (setup.bPunchUnitTold || setup.wPunchUnit != PUNCHUNIT_TWO) return setup.wPunchUnit;
    const PunchUnit named = FindNamedPunchUnit().value_or(PUNCHUNIT_NONE);
    return named == PUNCHUNIT_NONE ? PUNCHUNIT_TWO : named;
}

std::span<const MD_FINISHING> CPrinterCommonData::GetFinishingList() {
    if (!m_finishings.empty()) return m_finishings;
    const PRINTER_SETUP* pSetup = m_pPrinterData ? m_pPrinterData->ViewPrinterSetup() : nullptr;
    // An empty answer compares unequal to PUNCHUNIT_NONE, so bMissing is true only when a unit is
    // named and none is installed.
    const bool bMissing = FindNamedPunchUnit() == PUNCHUNIT_NONE, bBySetup = pSetup && m_pBase && m_pBase->Flags3.NewDeviceSettingsUI;
    const WORD wUnit = bBySetup ? GetPunchUnit(*pSetup) : WORD{PUNCHUNIT_NONE};
    const auto make = [&](MD_RECORD* pRecord) {
        // Works on a copy, so the model's record keeps its own Punch. A missing unit overrides the
        // setup, and a finishing without punch doesn't gain one from it.
        MD_FINISHING finishing = *AsRecord<MD_FINISHING>(pRecord);
        if (bMissing)
            finishing.Punch = PUNCHUNIT_NONE;
        else if (bBySetup && finishing.Punch)
            finishing.Punch = wUnit;
        return finishing;
    };
    return GetList(MD_KIND_FINISHING, &m_finishings, make);
}

// ---- what is installed ----------------------------------------------------------------------------------------------------
static void SetFlags(std::span<MODEL_FLAG_ENTRY> entries, DWORD dwMask) {
    for (SIZE_T n = 0; n < entries.size(); ++n) entries[n].bFlag = HasBit(dwMask, n);
}

std::span<const MODEL_FLAG_ENTRY> CPrinterCommonData::MarkInstalledSources(DWORD dwInstalledOptions) {
    // Called for its side effect: m_sources must be filled before it can be marked. Flags of an
    // earlier call are overwritten, and without any entry code record they are all cleared.
    GetMediaSourceList();
    const MD_ENTRYCODE* pCode = FindEntryCodeRecord(dwInstalledOptions);
    SetFlags(m_sources, pCode ? pCode->InputEntryCode : 0);
    return m_sources;
}

std::span<const MODEL_FLAG_ENTRY> CPrinterCommonData::MarkInstalledBins(DWORD dwInstalledOptions) {
    GetOutputBinList();
    const MD_ENTRYCODE* pCode = FindEntryCodeRecord(dwInstalledOptions);
    SetFlags(m_bins, pCode ? pCode->OutputEntryCode : 0);
    return m_bins;
}

// ---- single records ---------------------------------------------------------------------------------------------------------
template<class Record, class Test>
Record* CPrinterCommonData::FindRecord(WORD wKind, Test test) {
    if (!m_pPrinterData) return nullptr;
    const DWORD dwCount = m_pPrinterData->GetModelRecordCount(wKind);
    for (DWORD n = 0; n < dwCount; ++n) {
        auto* pRecord = reinterpret_cast<Record*>(m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n)));
        if (pRecord && test(*pRecord)) return pRecord;
    }
    // The first record stands in when none fits, so a caller can't tell this from a match without
    // testing the record itself.
    return reinterpret_cast<Record*>(m_pPrinterData->GetModelRecord(wKind, 0));
}

MD_ENTRYCODE* CPrinterCommonData::GetEntryCodeRecord() {
    const PRINTER_SETUP* pSetup = m_pPrinterData ? m_pPrinterData->ViewPrinterSetup() : nullptr;
    return pSetup ? FindEntryCodeRecord(pSetup->dwInstalledOptions) : nullptr;
}

MD_ENTRYCODE* CPrinterCommonData::FindEntryCodeRecord(DWORD dwInstalledOptions) {
    const auto fits = [=](const MD_ENTRYCODE& code) { return code.OptionMask == dwInstalledOptions; };
    // Tries the record whose number equals the option mask before searching the list. The cast
    // drops the high bits, but fits compares the full value: for 0x10005, record 5 is taken at
    // once only if its OptionMask is 0x10005.
    const auto nRecord = static_cast<WORD>(dwInstalledOptions);   // in all but old models
    auto* const pCode = m_pPrinterData ? AsRecord<MD_ENTRYCODE>(m_pPrinterData->GetModelRecord(MD_KIND_ENTRYCODE, nRecord)) : nullptr;
    return pCode && fits(*pCode) ? pCode : FindRecord<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, fits);
}

MD_PDLRESOLUTION* CPrinterCommonData::GetPDLResolutionRecord(WORD wPDL) {
    const WORD wModelPDL = PdlForModelRecords(wPDL);
    return FindRecord<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, [=](const auto& resolution) { return resolution.PDLID == wModelPDL; });
}

// ---- device picture ------------------------------------------------------------------------------------------------------------
void CPrinterCommonData::GetModelFamily(DWORD* pdwFamily, DWORD* pdwNumber) {
    const MODEL_ID model = GetPictureModelId(m_pBase);
    *pdwFamily = model.dwFamily;
    *pdwNumber = model.dwNumber;
}

DWORD CPrinterCommonData::GetDeviceOptionLevel(std::span<const MODEL_OPTION_ENTRY> options) {
    // Without options the answer is 0, whatever the model.
    return options.empty() ? 0 : GetPictureFinisherLevel(GetPictureModelId(m_pBase), options);
}

DWORD CPrinterCommonData::GetDeviceOptionFlags(std::span<const MODEL_OPTION_ENTRY> options, BYTE bByState) {
    return options.empty() ? 0 : GetPictureOptionFlags(GetPictureModelId(m_pBase), options, bByState);
}

DWORD CPrinterCommonData::GetMediaSourceFlags(std::span<const MODEL_FLAG_ENTRY> sources, DWORD dwFlags) {
    return AddPictureSourceFlags(m_pBase, sources, dwFlags);
}
