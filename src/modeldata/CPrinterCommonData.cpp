#include "modeldata/CPrinterCommonData.h"
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "modeldata/DevicePicture.h"
#include "modeldata/ModelLookup.h"

static bool HasBit(DWORD dwMask, SIZE_T nBit) { return nBit < 32 && (dwMask >> nBit & 1); }

CPrinterCommonData::CPrinterCommonData(CApiPrinterData* pPrinterData)
    : m_pPrinterData(pPrinterData), m_pBase(pPrinterData ? pPrinterData->GetModelHeader() : nullptr) {}

// ---- lists --------------------------------------------------------------------------------------------------------------
template<class Entry>
bool CPrinterCommonData::Start(Entry** ppList, DWORD* pdwCount) const {
    if (ppList) *ppList = nullptr;
    if (pdwCount) *pdwCount = 0;
    return ppList && pdwCount && m_pPrinterData;
}

// Made on the first call: one entry for each record.
template<class Entry, class Make>
BOOL CPrinterCommonData::GetList(WORD wKind, std::vector<Entry>* pEntries, Make make, Entry** ppList, DWORD* pdwCount) {
    if (!Start(ppList, pdwCount)) return FALSE;
    if (pEntries->empty()) {
        std::vector<Entry> entries;
        const DWORD dwCount = m_pPrinterData->GetModelRecordCount(wKind);
        for (DWORD n = 0; n < dwCount; ++n) {
            MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n));
            if (!pRecord) return FALSE;
            entries.push_back(make(pRecord));
        }
        *pEntries = std::move(entries);
    }
    *ppList = pEntries->data();
    *pdwCount = static_cast<DWORD>(pEntries->size());
    return !pEntries->empty();
}

static MODEL_FLAG_ENTRY MakeUnflagged(MD_RECORD* pRecord) { return {pRecord, 0, 0}; }

BOOL CPrinterCommonData::GetPaperSizeList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount) {
    const PD_MAIN* pMain = m_pPrinterData ? m_pPrinterData->GetMainPrivateData() : nullptr;
    const bool bForcePrintSize = pMain && pMain->Qvpm.Force.bForcePrintSize;
    const auto make = [&](MD_RECORD* pRecord) -> MODEL_FLAG_ENTRY {
        return {pRecord, IsPaperAvailable(m_pBase, AsRecord<MD_PAPERSIZE>(pRecord)->ValueID, bForcePrintSize), 0};
    };
    return GetList(MD_KIND_PAPERSIZE, &m_papers, make, ppList, pdwCount);
}

BOOL CPrinterCommonData::GetMediaSourceList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount) {
    return GetList(MD_KIND_PAPERSOURCE, &m_sources, MakeUnflagged, ppList, pdwCount);
}

BOOL CPrinterCommonData::GetOutputBinList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount) {
    return GetList(MD_KIND_OUTPUTBIN, &m_bins, MakeUnflagged, ppList, pdwCount);
}

BOOL CPrinterCommonData::GetDeviceOptionList(MODEL_OPTION_ENTRY** ppList, DWORD* pdwCount) {
    if (!Start(ppList, pdwCount)) return FALSE;
    const PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    const auto make = [](MD_RECORD* pRecord) -> MODEL_OPTION_ENTRY { return {AsRecord<MD_DEVICEOPTION>(pRecord), 0, 0, 0}; };
    if (!pSetup || !GetList(MD_KIND_DEVICEOPTION, &m_options, make, ppList, pdwCount)) return FALSE;
    for (SIZE_T n = 0; n < m_options.size(); ++n) m_options[n].bInstalled = HasBit(pSetup->dwInstalledOptions, n);
    return TRUE;
}

BOOL CPrinterCommonData::GetMediaTypeList(MD_MEDIATYPE** ppList, DWORD* pdwCount) {
    if (!Start(ppList, pdwCount)) return FALSE;
    if (!m_pBase || !m_pBase->Flags1.MediaTypesPresent) return TRUE;
    const auto make = [](MD_RECORD* pRecord) { return *AsRecord<MD_MEDIATYPE>(pRecord); };
    if (!GetList(MD_KIND_MEDIATYPE, &m_mediaTypes, make, ppList, pdwCount)) return FALSE;
    const PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    if (pSetup && pSetup->JobFlags.bHideCustomMedia) *pdwCount -= std::min(*pdwCount, CUSTOM_MEDIA_TYPES);
    return *pdwCount != 0;
}

std::optional<WORD> CPrinterCommonData::GetNamedPunchUnit() {
    constexpr struct {
        DWORD dwName;
        WORD wUnit;
    } UNITS[] = {
        {OPTNAME_PUNCH_TWO, PUNCHUNIT_TWO}, {OPTNAME_PUNCH_TWO_THREE, PUNCHUNIT_TWO_THREE}, {OPTNAME_PUNCH_TWO_FOUR, PUNCHUNIT_TWO_FOUR}};
    MODEL_OPTION_ENTRY* pOptions = nullptr;
    DWORD dwCount = 0;
    std::optional<WORD> wFound;
    GetDeviceOptionList(&pOptions, &dwCount);
    for (DWORD n = 0; n < dwCount; ++n)
        for (const auto& unit : UNITS)
            if (pOptions[n].pRecord->StringID == unit.dwName && !(wFound && *wFound))
                wFound = pOptions[n].bInstalled ? unit.wUnit : WORD{PUNCHUNIT_NONE};
    return wFound;
}

BOOL CPrinterCommonData::GetFinishingList(MD_FINISHING** ppList, DWORD* pdwCount) {
    const PRINTER_SETUP* pSetup = m_pPrinterData ? m_pPrinterData->GetPrinterSetup() : nullptr;
    const std::optional<WORD> wNamedUnit = GetNamedPunchUnit();
    const bool bByPunchUnit = pSetup && m_pBase && (m_pBase->Flags3.NewDeviceSettingsUI || wNamedUnit);
    const auto make = [&](MD_RECORD* pRecord) {
        MD_FINISHING finishing = *AsRecord<MD_FINISHING>(pRecord);
        if (bByPunchUnit && finishing.Punch) finishing.Punch = wNamedUnit.value_or(WORD{pSetup->wPunchUnit});
        return finishing;
    };
    return GetList(MD_KIND_FINISHING, &m_finishings, make, ppList, pdwCount);
}

// ---- what is installed ----------------------------------------------------------------------------------------------------
static void SetFlags(MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwMask) {
    for (DWORD n = 0; n < dwCount; ++n) pList[n].bFlag = HasBit(dwMask, n);
}

BOOL CPrinterCommonData::SetMediaSourceInstallFlag(MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwInstalledOptions) {
    if (!pList || !m_pPrinterData) return FALSE;
    const MD_ENTRYCODE* pCode = FindEntryCodeRecord(dwInstalledOptions);
    SetFlags(pList, dwCount, pCode ? pCode->InputEntryCode : 0);
    return TRUE;
}

BOOL CPrinterCommonData::SetOutputBinInstallFlag(MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwInstalledOptions) {
    if (!pList || !m_pPrinterData) return FALSE;
    const MD_ENTRYCODE* pCode = FindEntryCodeRecord(dwInstalledOptions);
    SetFlags(pList, dwCount, pCode ? pCode->OutputEntryCode : 0);
    return TRUE;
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
    return reinterpret_cast<Record*>(m_pPrinterData->GetModelRecord(wKind, 0));
}

MD_ENTRYCODE* CPrinterCommonData::GetEntryCodeRecord() {
    const PRINTER_SETUP* pSetup = m_pPrinterData ? m_pPrinterData->GetPrinterSetup() : nullptr;
    return pSetup ? FindEntryCodeRecord(pSetup->dwInstalledOptions) : nullptr;
}

MD_ENTRYCODE* CPrinterCommonData::FindEntryCodeRecord(DWORD dwInstalledOptions) {
    return FindRecord<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, [=](const auto& code) { return code.OptionMask == dwInstalledOptions; });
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

DWORD CPrinterCommonData::GetDeviceOptionLevel(const MODEL_OPTION_ENTRY* pList, DWORD dwCount) {
    return pList ? GetPictureFinisherLevel(GetPictureModelId(m_pBase), {pList, dwCount}) : 0;
}

DWORD CPrinterCommonData::GetDeviceOptionFlags(const MODEL_OPTION_ENTRY* pList, DWORD dwCount, BYTE bByState) {
    return pList ? GetPictureOptionFlags(GetPictureModelId(m_pBase), {pList, dwCount}, bByState) : 0;
}

DWORD CPrinterCommonData::GetMediaSourceFlags(const MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwFlags) {
    return AddPictureSourceFlags(m_pBase, {pList, pList ? dwCount : 0}, dwFlags);
}
