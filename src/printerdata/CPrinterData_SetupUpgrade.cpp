#include <algorithm>
#include <array>
#include <cstring>
#include "common/Bytes.h"
#include "common/DebugLog.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/DefaultSetup.h"
#include "printerdata/JointValues.h"
#include "printerdata/PrinterLanguages.h"

namespace {

constexpr DWORD FIRST_KEPT_VERSION = 263;   // older setups are given up

// Drivers with these tags in their modules' names stored the setup in another order, and shorter.
constexpr std::string_view LEGACY_MODULE_TAGS[] = {"4345", "42FF", "4349"};
constexpr struct {
    DWORD dwOld, cbPart, dwNew;
} LEGACY_PARTS[] = {
    {0, offsetof(PRINTER_SETUP, bPdfSaveMode), 0},
    {492, sizeof PRINTER_SETUP::wszReserved1396, offsetof(PRINTER_SETUP, wszReserved1396)},
    {1012, offsetof(PRINTER_SETUP, bUserLogin) - offsetof(PRINTER_SETUP, bPdfSaveMode), offsetof(PRINTER_SETUP, bPdfSaveMode)},
    {1540, offsetof(PRINTER_SETUP, szGuiLockPassword) - offsetof(PRINTER_SETUP, bUserLogin), offsetof(PRINTER_SETUP, bUserLogin)},
    {1844, offsetof(PRINTER_SETUP, wszReserved1396) - offsetof(PRINTER_SETUP, szGuiLockPassword),
     offsetof(PRINTER_SETUP, szGuiLockPassword)},
};
constexpr DWORD LEGACY_SIZE = 1916;

std::vector<BYTE> FromLegacyOrder(const std::vector<BYTE>& stored) {
    PRINTER_SETUP setup = {};
    for (const auto& part : LEGACY_PARTS)
        std::memcpy(reinterpret_cast<BYTE*>(&setup) + part.dwNew, stored.data() + part.dwOld, part.cbPart);
    // Only what these drivers are known to have set, and texts with an end.
    for (char* pTextEnd : {setup.szOldDepartment, setup.szReserved160, setup.szReserved160 + sizeof setup.szReserved160, setup.szPdfText2,
                           setup.szPdfText2 + sizeof setup.szPdfText2})
        pTextEnd[-1] = 0;
    setup.wszReserved1396[std::size(setup.wszReserved1396) - 1] = 0;
    setup.wPdfFlags &= 0x7;
    setup.wPdfSaveFlags &= 0x1;
    setup.wPdfTextFlags &= 0x3F;
    const BYTE* const pSetup = reinterpret_cast<const BYTE*>(&setup);
    return {pSetup, pSetup + sizeof setup};
}

DWORD GetVersion(const std::vector<BYTE>& stored) {
    constexpr DWORD cbHeader = offsetof(PRINTER_SETUP, dwDeviceFlags);
    return stored.size() < cbHeader ? 0 : DWORD{reinterpret_cast<const PRINTER_SETUP*>(stored.data())->dwVersion};
}

// The source may lack its end.
template<SIZE_T CAPACITY, SIZE_T LARGER_CAPACITY>
void CopyText(const char (&szFrom)[CAPACITY], char (&szTo)[LARGER_CAPACITY]) {
    static_assert(CAPACITY < LARGER_CAPACITY);
    std::ranges::fill(szTo, 0);
    std::copy_n(szFrom, strnlen(szFrom, CAPACITY), szTo);
}

void ResetPrintManagement(PRINTER_SETUP& setup) {
    BYTE* pSetup = reinterpret_cast<BYTE*>(&setup);
    std::fill(pSetup + offsetof(PRINTER_SETUP, bPolicyManagerInstalled), pSetup + offsetof(PRINTER_SETUP, bPrintRestricted), BYTE{0});
    setup.bPrintRestricted = 0;
    setup.bPolicyNotify = 1;
    setup.dwPolicyNotifyMode = setup.dwPolicyAuthMode = 0;
}

void ResetXpsOutput(PRINTER_SETUP& setup) {
    BYTE* pSetup = reinterpret_cast<BYTE*>(&setup);
    setup.SaveFlags.bSaveToFile = setup.SaveFlags.bSaveToFolder = 0;
    std::fill(pSetup + offsetof(PRINTER_SETUP, bSaveMode), pSetup + offsetof(PRINTER_SETUP, bAutoDetectSiteServer), BYTE{0});
    setup.bSaveAppendDateTime = 1;
}

// Older drivers put predefined entries first and stored more entries than they counted.
struct StoredList {
    const char *szDoneValue, *szCountValue, *szDataValue;
    DWORD cbEntry, dwTextOffset;
    DWORD dwPredefinedText;   // of the first entry in such a list
    DWORD dwLaterEntry;       // which has it in lists of another order: these are left alone
};

BOOL CutStoredList(CPrinterData& printerData, const StoredList& list) {   // FALSE: it may still have to be done
    constexpr DWORD DONE = 1;
    if (printerData.IsThisClient()) return TRUE;
    const ValueStore store(printerData, false);
    const JointValuesReader reader(store);
    const std::optional<DWORD> done = reader.Read(list.szDoneValue).Get<DWORD>();
    const std::optional<DWORD> count = reader.Read(list.szCountValue).Get<DWORD>();
    const std::optional<std::vector<BYTE>> stored = reader.Read(list.szDataValue).Take();
    if (!done || !count || !stored) return FALSE;
    const DWORD dwCount = *count;
    const std::vector<BYTE>& data = *stored;
    if (*done || !dwCount || data.empty()) return TRUE;

    const auto startsPredefined = [&](DWORD dwEntry) {
        const SIZE_T nOffset = SIZE_T{dwEntry} * list.cbEntry + list.dwTextOffset;
        DWORD dwText = 0;
        if (data.size() < nOffset + sizeof dwText) return false;
        std::memcpy(&dwText, data.data() + nOffset, sizeof dwText);
        return dwText == list.dwPredefinedText;
    };
    const ULONGLONG cbCounted = ULONGLONG{dwCount} * list.cbEntry;
    if (!startsPredefined(0) || startsPredefined(list.dwLaterEntry) || cbCounted > data.size()) return TRUE;
    const std::string names[] = {list.szDataValue, list.szDoneValue};
    const NewValue values[] = {{names[0], REG_BINARY, std::span(data).first(cbCounted)}, {names[1], REG_DWORD, AsBytes(DONE)}};
    return ReplaceJointValues(store, names, values);
}

}   // namespace

// ---- reading ------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::ZqReadPrinterSetup(void* pBuffer, DWORD* pcbBuffer) {
    const CTraceScope trace("CPrinterData::ZqReadPrinterSetup()");
    DWORD cbStored = 0;
    GetPrinterRegData("Setup", nullptr, &cbStored);
    const bool bFits = cbStored && cbStored <= *pcbBuffer;
    if (!bFits) *pcbBuffer = cbStored;
    return bFits && pBuffer && GetPrinterRegData("Setup", pBuffer, &cbStored);
}

BOOL CPrinterData::ZqReadLegacyPrinterSetup(void* pBuffer, DWORD* pcbBuffer) {
    const CTraceScope trace("CPrinterData::ZqReadLegacyPrinterSetup()");
    DWORD cbStored = 0;
    GetPrinterRegData("Setup", nullptr, &cbStored);
    if (cbStored == 0 || cbStored > *pcbBuffer) {
        *pcbBuffer = cbStored;
        return FALSE;
    }
    const Bytes stored = ReadPrinterValue("Setup").Take().value_or(Bytes());
    if (stored.size() < LEGACY_SIZE) return FALSE;
    std::ranges::copy(FromLegacyOrder(stored), static_cast<BYTE*>(pBuffer));
    return TRUE;
}

std::optional<DWORD> CPrinterData::GetStoredSetupSize() {
    WCHAR szName[] = u"Setup";
    DWORD cbStored = 0, dwResult = ERROR_INVALID_HANDLE;
    if (EnsurePrinterHandle()) dwResult = GetPrinterDataW(m_hPrinter, szName, nullptr, nullptr, 0, &cbStored);
    const bool bTold = cbStored || dwResult == ERROR_SUCCESS || dwResult == ERROR_FILE_NOT_FOUND;
    return bTold ? std::optional(cbStored) : std::nullopt;
}

// The registration is read as it was stored: the module manager answers the name of today's module for any of its kind.
std::optional<bool> CPrinterData::IsFromSisterDriver() {
    constexpr SIZE_T KIND_LENGTH = 4;
    const std::optional<Bytes> core = ReadPrinterValue("FeatureSet1").Take();
    if (!core) return {};
    if (core->size() <= offsetof(MODULE_REG_ENTRY, szCoreFileName) + KIND_LENGTH) return false;
    const std::string_view stored(reinterpret_cast<const char*>(core->data()), core->size());
    std::string_view tag = stored.substr(offsetof(MODULE_REG_ENTRY, szCoreFileName) + KIND_LENGTH);
    if (tag.starts_with("60_")) tag.remove_prefix(3);
    return std::ranges::any_of(LEGACY_MODULE_TAGS, [&](std::string_view legacyTag) { return tag.starts_with(legacyTag); });
}

// A short one comes from an older driver: the copy still has the settings that this one didn't know.
std::optional<CPrinterData::Bytes> CPrinterData::ReadStoredSetup() {
    std::optional<Bytes> value = ReadPrinterValue("Setup").Take();
    if (!value || value->empty()) return value;
    Bytes& stored = *value;
    const std::optional<bool> fromSister = IsCurrentSetup(stored) ? false : IsFromSisterDriver();
    if (!fromSister) return {};
    if (*fromSister) {
        const bool bWhole = stored.size() >= LEGACY_SIZE;
        if (bWhole) stored = FromLegacyOrder(stored);
        stored.resize(bWhole ? LEGACY_SIZE : std::min<SIZE_T>(stored.size(), LEGACY_PARTS[0].cbPart));
        return value;
    }
    if (stored.size() >= sizeof(PRINTER_SETUP)) return value;
    const std::optional<Bytes> copy = ReadPrinterValue("Setup_Copy").Take();
    if (!copy) return {};
    if (copy->size() != sizeof(PRINTER_SETUP)) return value;
    stored.insert(stored.end(), copy->begin() + stored.size(), copy->end());
    reinterpret_cast<PRINTER_SETUP*>(stored.data())->dwSize = sizeof(PRINTER_SETUP);
    return value;
}

// ---- the whole setup --------------------------------------------------------------------------------------------------------

void CPrinterData::ZqUpgradePrinterSetup() try {
    const std::optional<Bytes> stored = GetStoredSetupSize() ? ReadStoredSetup() : std::nullopt;
    const std::optional<MadeSetup> made = UpgradeSetup(stored.value_or(Bytes()));
    if (!made) return;
    UsePrinterSetup(made->setup);
    m_bSetupUnread = !stored || !made->bWhole;
    SavePrinterSetup();
} catch (...) { DebugLogPrint(" *** CPrinterData::ZqUpgradePrinterSetup() - Caught an exception! \n"); }

std::optional<MadeSetup> CPrinterData::UpgradeSetup(const Bytes& stored) {
    const MD_BASE* pBase = GetModelHeader();
    if (!pBase) return {};
    const MadeSetup defaults = MakeDefaultSetup(*this, *pBase);
    const DWORD dwOldVersion = GetVersion(stored);
    if (dwOldVersion < FIRST_KEPT_VERSION || reinterpret_cast<const PRINTER_SETUP*>(stored.data())->dwSize > sizeof(PRINTER_SETUP))
        return defaults;

    MadeSetup upgraded = defaults;
    PRINTER_SETUP& setup = upgraded.setup;
    std::memcpy(&setup, stored.data(), std::min(stored.size(), sizeof setup));
    setup.dwSize = sizeof setup;
    setup.dwVersion = PRINTER_SETUP_VERSION;
    if (const auto languages = PrinterLanguages::Read(GetModuleMgr())) {
        setup.bPdlEntry = languages->Find(setup.bPdlID);
        if (!setup.bPdlEntry) languages->UseDefault(setup, pBase);
    } else {
        upgraded.bWhole = false;
    }
    UpgradePrinterSetupFields(&setup, dwOldVersion, defaults.setup);
    return upgraded;
}

// Members that the older driver didn't have, or had with another meaning.
void CPrinterData::UpgradePrinterSetupFields(PRINTER_SETUP* pSetup, DWORD dwOldVersion, const PRINTER_SETUP& defaults) {
    constexpr WORD STORAGE_KNOWN = 1 << 0 | 1 << 3 | 1 << 4;
    constexpr DWORD BRAND_WITHOUT_PRINT_MANAGEMENT = 1;

    if (dwOldVersion < 265) {
        pSetup->wReserved236 = (pSetup->wReserved236 & 0xFF00) | defaults.wReserved236;
        pSetup->wReserved238 = defaults.wReserved238;
        pSetup->wReserved240 = defaults.wReserved240;
        pSetup->bReserved242 = defaults.bReserved242;
    }
    if (dwOldVersion < 266) pSetup->DeviceFlags.bMonoConfigured = 0;
    if (dwOldVersion < 270 || !(pSetup->wStorageOptions & STORAGE_KNOWN)) SetStorageOptions(*pSetup);
    pSetup->wUILanguage = defaults.wUILanguage;
    if (dwOldVersion < 270) {
        pSetup->DeviceFlags.bManualDuplexNetwork = 0;
        pSetup->DeviceFlags.bIgnoreAppCollate = defaults.DeviceFlags.bIgnoreAppCollate;
    }
    if (dwOldVersion < 271) {
        pSetup->wVpdlOptions &= ~(1 << 1);
        std::ranges::fill(pSetup->abReserved376, 0);
        pSetup->dwReserved408 = 0;
    }
    if (dwOldVersion >= 272) pSetup->DeviceFlags.bLightControlSets = 0;
    if (dwOldVersion < 276) pSetup->JobFlags.bColorPageCount = pSetup->JobFlags.bColorPageCountOn = 1;
    if (dwOldVersion < 278) pSetup->PdfFlags.bPdfFlagA = pSetup->PdfFlags.bPdfFlagB = 1;
    if (dwOldVersion < 279) pSetup->DeviceFlags.bSilentAutoConfig = defaults.DeviceFlags.bSilentAutoConfig;
    if (dwOldVersion < 281) {
        pSetup->JobFlags.nQuickPrintTab = defaults.JobFlags.nQuickPrintTab;
        pSetup->JobFlags.bQuickPrintDefault = defaults.JobFlags.bQuickPrintDefault;
    }
    if (dwOldVersion < 285) {
        pSetup->JobFlags.bSendAppName = 1;
        pSetup->DeviceFlags.bPclxlOptionA = defaults.DeviceFlags.bPclxlOptionA;
    }
    if (dwOldVersion < 290) ResetPrintManagement(*pSetup);
    if (dwOldVersion < 292) pSetup->bShowUserAccountInfo = 0;
    if (dwOldVersion < 293) pSetup->bCustomMediaNames = 0;
    LockByGuiPassword(*pSetup);
    if (dwOldVersion < 295) ResetXpsOutput(*pSetup);
    if (GetPartnerBrand(GetModelHeader()) == BRAND_WITHOUT_PRINT_MANAGEMENT) pSetup->bPolicyManagerInstalled = pSetup->bPolicyManagerOn = 0;
    if (dwOldVersion < 305) pSetup->bAutoDetectSiteServer = 0;
    if (dwOldVersion < 306) {
        CopyText(pSetup->szOldUserName, pSetup->szUserName);
        CopyText(pSetup->szOldDepartment, pSetup->szDepartment);
    }
    if (dwOldVersion < PRINTER_SETUP_VERSION) {
        std::memset(&pSetup->wOptionNames, 0, sizeof pSetup->wOptionNames);
        std::memset(&pSetup->wReassignedSources, 0, sizeof pSetup->wReassignedSources);
    }
}

// ---- lists of modules ---------------------------------------------------------------------------------------------------------

BOOL CPrinterData::UpgradeSecurityPkg() {
    const CTraceScope trace("CPrinterData::UpgradeSecurityPkg()");
    return CutStoredList(*this, {"ZqPredefSecPkgSWMReverse", "ZqSecurityPkgSWMCount", "ZqSecurityPkgSWMData", sizeof(SECURITY_PKG_RECORD),
                                 offsetof(SECURITY_PKG_RECORD, dwTextID), 8016, 5});
}

BOOL CPrinterData::UpgradeWatermark() {
    const CTraceScope trace("CPrinterData::UpgradeWatermark()");
    return CutStoredList(
        *this, {"ZqPredefWMarkReverse", "ZqWMarkCount", "ZqWMarkData", sizeof(WMARK_RECORD), offsetof(WMARK_RECORD, dwTextID), 1910, 3});
}
