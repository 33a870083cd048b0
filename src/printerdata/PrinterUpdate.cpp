#include "printerdata/PrinterUpdate.h"
#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <utility>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Files.h"
#include "common/Paths.h"
#include "common/PrinterLock.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelTests.h"
#include "printerdata/HostChecks.h"
#include "printerdata/PrinterLanguages.h"
#include "printerdata/SpoolerInfo.h"
#include "printerdata/WebHelp.h"

namespace {

constexpr char STAMP_VALUE[] = "QzUpToDate";
constexpr SIZE_T LONGEST_WEB_ADDRESS = 150;

struct UpdateStamp {
    ULONGLONG ullModules = 0;   // the core module's version, and which other files the driver has
    ULONGLONG ullModel = 0;     // sum of what tells the model and its languages
    DWORD dwSetupVersion = PRINTER_SETUP_VERSION, dwSettingsVersion = PD_VERSION;
    bool operator==(const UpdateStamp&) const = default;
};

ULONGLONG SumUp(std::span<const BYTE> bytes) {
    ULONGLONG ullSum = 0xCBF29CE484222325;
    for (const BYTE b : bytes) ullSum = (ullSum ^ b) * 0x100000001B3;
    return ullSum;
}

ULONGLONG GetModelDatabaseSize(CPrinterData& printerData) {
    CModuleMgr* const pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return 0;
    const FileHandle database = OpenForReading((printerData.GetDriverDirectory() + std::u16string(pModuleMgr->GetMduFileNameW())).c_str());
    return database ? GetFileSize(database.Get(), nullptr) : 0;
}

// Users have their own files of a universal printer's model, which differ by language: what they are made from counts.
std::optional<ULONGLONG> SumUpModel(CPrinterData& printerData) {
    const std::optional<std::u16string> universalFile = printerData.ReadChosenModelFile();
    if (!universalFile) return {};
    if (!universalFile->empty()) return SumUp(AsBytes(GetFileName(*universalFile))) ^ GetModelDatabaseSize(printerData);
    const MD_BASE* const pModel = printerData.GetModelHeader();   // names its languages, too
    return pModel ? SumUp({reinterpret_cast<const BYTE*>(pModel), pModel->Header.Size}) : 0;
}

ULONGLONG SumUpModules(CPrinterData& printerData) {
    CModuleMgr* const pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return 0;
    std::u16string names;
    for (const std::u16string_view file : pModuleMgr->GetDependentFiles()) names += GetFileName(file);
    const std::u16string coreModule = pModuleMgr->GetModNameW(CORE_MODULE);
    return SumUp(AsBytes(names)) ^ GetFileVersion64((printerData.GetDriverDirectory() + coreModule).c_str());
}

std::optional<UpdateStamp> MakeStamp(CPrinterData& printerData) {   // nothing while the printer's model can't be told
    const std::optional<ULONGLONG> model = SumUpModel(printerData);
    if (!model) return {};
    UpdateStamp stamp;
    stamp.ullModel = *model;
    stamp.ullModules = SumUpModules(printerData);
    return stamp;
}

BOOL WriteNumber(CPrinterData& printerData, const char* szValueName, DWORD dwValue) {
    return printerData.SetPrinterRegData(szValueName, REG_DWORD, &dwValue, sizeof dwValue);
}

BOOL WriteNumberIfAbsent(CPrinterData& printerData, const char* szValueName, DWORD dwValue) {   // what was set or found out since stays
    const StoredValue stored = printerData.ReadPrinterValue(szValueName);
    return stored.IsAbsent() ? WriteNumber(printerData, szValueName, dwValue) : !stored.IsUnreadable();
}

BOOL WriteText(CPrinterData& printerData, const char* szValueName, const std::u16string& text) {
    return printerData.SetPrinterRegData(szValueName, REG_SZ, text.c_str(), static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
}

// ---- modules --------------------------------------------------------------------------------------------------------

// The driver's own module has taken the place of a plug-in that older drivers came with.
BOOL ReplaceWatermarkPlugIn(CPrinterData& printerData, CModuleMgr& moduleMgr) {
    const auto entries = moduleMgr.ReadWholeModuleList(FEATURE_SET_LIST);
    if (!entries) return FALSE;
    const auto old = std::ranges::find_if(*entries, [](const auto& entry) { return !_stricmp(entry.szCoreFileName, "qvplswmk.dll"); });
    if (old == entries->end()) return TRUE;
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    if (pSetup && pSetup->DeviceFlags.bSecurityWatermarkModule) {
        const std::u16string fileName = moduleMgr.GetModNameW(u"QVSW60_%s.dll");
        if (moduleMgr.AddModule((printerData.GetDriverDirectory() + fileName).c_str(), 1) != MODULE_DONE) return FALSE;
        moduleMgr.EnableModule(fileName.c_str(), 1, old->dwFlags & MODULE_FLAG_ENABLED ? MODULE_ENABLED : MODULE_DISABLED);
        if (moduleMgr.TakeFailure()) return FALSE;
    }
    return moduleMgr.RemoveModuleRegistryEntry(FEATURE_SET_LIST, static_cast<DWORD>(old - entries->begin() + 1));
}

// The entries behind a removed one move down one by one: a removal that broke off has left one of them twice.
BOOL RemoveDoubledPlugIns(CModuleMgr& moduleMgr) {
    const auto isSame = [](const auto& left, const auto& right) { return !std::memcmp(&left, &right, sizeof left); };
    for (;;) {
        const auto entries = moduleMgr.ReadWholeModuleList(FEATURE_SET_LIST);
        if (!entries) return FALSE;
        const auto doubled = std::ranges::adjacent_find(*entries, isSame);
        if (doubled == entries->end()) return TRUE;
        const DWORD dwNumber = static_cast<DWORD>(doubled - entries->begin() + 1);
        if (!moduleMgr.RemoveModuleRegistryEntry(FEATURE_SET_LIST, dwNumber)) return FALSE;
    }
}

// Its name tells how older setups are laid out: the next one may come from an older driver of this kind.
BOOL RenameCoreModule(CPrinterData& printerData, CModuleMgr& moduleMgr) {
    const std::optional<bool> fromSister = printerData.IsFromSisterDriver();
    if (!fromSister.value_or(false)) return fromSister.has_value();
    const std::string valueName = GetModuleValueName(FEATURE_SET_LIST, 1);
    MODULE_REG_ENTRY core;   // read with today's name
    return moduleMgr.GetModuleRegistryEntry(valueName.c_str(), &core) && moduleMgr.SetModuleRegistryEntry(valueName.c_str(), &core);
}

// Users' plug-ins stay as they are registered.
BOOL RegisterModules(CPrinterData& printerData) {
    CModuleMgr* pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return FALSE;
    pModuleMgr->CheckModRegEntries();
    const BOOL bRegistered = printerData.InstallStdModules();
    return ReplaceWatermarkPlugIn(printerData, *pModuleMgr) && RemoveDoubledPlugIns(*pModuleMgr) &&
           RenameCoreModule(printerData, *pModuleMgr) && bRegistered;
}

// The model may have lost it, and the languages that are left may have other numbers now. One without a number was chosen while
// none was registered.
BOOL KeepPrinterLanguage(CPrinterData& printerData) {
    PRINTER_SETUP* pSetup = printerData.GetSetupToChange();
    const auto languages = PrinterLanguages::Read(printerData.GetModuleMgr());
    if (!pSetup || !languages) return FALSE;
    const std::pair former(pSetup->bPdlID, pSetup->bPdlEntry);
    if (pSetup->bPdlEntry) pSetup->bPdlEntry = languages->Find(pSetup->bPdlID);
    if (!pSetup->bPdlEntry) languages->UseDefault(*pSetup, printerData.GetModelHeader());
    return std::pair(pSetup->bPdlID, pSetup->bPdlEntry) == former || printerData.SavePrinterSetup();
}

// ---- what other programs read -----------------------------------------------------------------------------------------

// Stored without its end, as the programs that read it expect.
BOOL RecordUserModeDriver(CPrinterData& printerData) {
    WCHAR szFileName[MAX_PATH];
    return printerData.GetModuleMgr()->GetDLLNameFromEnvRegistryW(u"QVNC60_%s.dll", szFileName, MAX_PATH) &&
           printerData.SetPrinterRegData("SPLUserModePrinterDriver", REG_SZ, szFileName,
                                         static_cast<DWORD>(wcslen(szFileName) * sizeof(WCHAR)));
}

BOOL WriteModelValues(CPrinterData& printerData) {
    const MD_BASE* pModel = printerData.GetModelHeader();
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(printerData);
    if (!pModel || !pDriver) return FALSE;
    BOOL bStored = TRUE;
    if (pModel->StatusMonitorType >= STATUS_MONITOR_V5) {
        bStored &= WriteText(printerData, "WBRStatusMonitor", u"WBRSTM.exe");
        bStored &= WriteNumberIfAbsent(printerData, "StatusMonitor", 0);
    }
    if (IsUniversalDriverName(pDriver->pName)) bStored &= WriteNumberIfAbsent(printerData, "UniversalVelmoraDevice", TRUE);
    const bool bReportsUsage = !(pModel->Flags1.OEM_ID && pModel->Flags2.OEM_Res_ID == 1);
    if (bReportsUsage) bStored &= WriteNumberIfAbsent(printerData, "QzTelemetry", 0);
    return bStored;
}

BOOL WriteWebHelpServers(CPrinterData& printerData) {
    static constexpr struct {
        const char* szValueName;
        const WCHAR* szFolder;
    } SERVERS[] = {{"QzWebHelpServerQV", WEB_HELP_FOLDER}, {"QzWebHelpServerNDX", PARTNER_WEB_HELP_FOLDER}};
    const std::u16string host = GetWebHelpHost();
    BOOL bStored = TRUE;
    if (host.empty()) return bStored;
    for (const auto& server : SERVERS) {
        const std::u16string address = u"https://" + host + server.szFolder;
        if (address.size() <= LONGEST_WEB_ADDRESS) bStored &= WriteText(printerData, server.szValueName, address);
    }
    return bStored;
}

bool HasCurrentSetup(CPrinterData& printerData) {
    const auto stored = printerData.ReadPrinterValue("Setup").Take();
    return stored && IsCurrentSetup(*stored);
}

// The setup comes first: the names of the registered modules tell which driver laid it out.
BOOL Update(CPrinterData& printerData) {
    const bool bOwnSetup = static_cast<LONG>(printerData.GetRenderingMode()) <= 0;   // else its printer has one
    if (bOwnSetup && !(printerData.ViewPrinterSetup() && HasCurrentSetup(printerData))) return FALSE;
    if (!RegisterModules(printerData)) return FALSE;
    BOOL bDone = !bOwnSetup || KeepPrinterLanguage(printerData);
    bDone &= printerData.UpgradeSecurityPkg();
    bDone &= printerData.UpgradeWatermark();
    bDone &= printerData.VerifyPrinterSetup();
    bDone &= printerData.UpgradeDefaultDevMode();
    bDone &= printerData.ProfileSaveDefaultDevMode(0);
    bDone &= RecordUserModeDriver(printerData);
    bDone &= WriteModelValues(printerData);
    return WriteWebHelpServers(printerData) && bDone;
}

// ---- modules that can't be registered ----------------------------------------------------------------------------------

struct LentModules {
    UpdateStamp stamp;
    std::shared_ptr<const CModuleMgr::Registrations> pRegistrations;
};
std::mutex g_csLentModules;
std::map<std::u16string, LentModules> g_LentModules;   // by printer: describing all modules takes its time

std::shared_ptr<const CModuleMgr::Registrations> FindLentModules(const WCHAR* szPrinterName, const UpdateStamp& stamp) {
    const std::lock_guard lock(g_csLentModules);
    const auto found = g_LentModules.find(szPrinterName);
    return found != g_LentModules.end() && found->second.stamp == stamp ? found->second.pRegistrations : nullptr;
}

// Those that can't be asked for once are missing this time only.
std::shared_ptr<const CModuleMgr::Registrations> MakeLentModules(CPrinterData& printerData, const UpdateStamp& stamp) {
    const auto pRegistrations = std::make_shared<CModuleMgr::Registrations>();
    CModuleMgr moduleMgr(printerData.GetFriendlyPrinterName(), printerData.GetPrinterHandle(), TRUE);
    moduleMgr.RegisterIn(pRegistrations);
    const auto add = [&] {
        return moduleMgr.AddDriverModules(printerData.GetDriverDirectory(), printerData.GetPlatform() == DRIVER_IN_SYSTEM_FOLDER);
    };
    if (!add() && !add()) return pRegistrations;
    const std::lock_guard lock(g_csLentModules);
    g_LentModules.insert_or_assign(printerData.GetFriendlyPrinterName(), LentModules{stamp, pRegistrations});
    return pRegistrations;
}

}   // namespace

void ProvideModules(CPrinterData& printerData) {
    CModuleMgr* const pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return;
    const auto readFirst = [=] {
        MODULE_REG_ENTRY core;
        return pModuleMgr->ReadModuleEntry(GetModuleValueName(FEATURE_SET_LIST, 1).c_str(), &core);
    };
    const StoredValue first = readFirst();
    if (first.IsPresent()) return;
    if (first.IsAbsent() && !printerData.IsThisClient()) printerData.InstallStdModules();
    const std::optional<UpdateStamp> stamp = readFirst().IsAbsent() ? MakeStamp(printerData) : std::nullopt;
    if (!stamp) return;
    const auto pKnown = FindLentModules(printerData.GetFriendlyPrinterName(), *stamp);
    pModuleMgr->AnswerFrom(pKnown ? pKnown : MakeLentModules(printerData, *stamp));
}

bool IsUpToDate(CPrinterData& printerData) {
    const StoredValue stored = printerData.ReadPrinterValue(STAMP_VALUE);
    if (!stored.IsPresent()) return stored.IsUnreadable();
    const std::optional<UpdateStamp> stamp = MakeStamp(printerData);
    return !stamp || stored.Get<UpdateStamp>() == stamp;
}

BOOL BringUpToDate(CPrinterData& printerData) {
    const CTraceScope trace("BringUpToDate()");
    // An object of its own: the caller's may be loading its settings just now.
    CPrinterData updated;
    updated.UseAsStored();
    if (!updated.Setup(nullptr, printerData.GetFullPrinterName(), printerData.GetPlatform(), TRUE, TRUE, nullptr)) return FALSE;
    updated.SetPrinterWideSettings(!updated.IsThisClient());   // what the user has laid over them isn't for everybody
    const PrinterLock lock(updated.GetLockName());
    if (!lock) return FALSE;
    if (IsUpToDate(updated)) return TRUE;                          // somebody else did it
    const std::optional<UpdateStamp> stamp = MakeStamp(updated);   // before: the driver may be replaced meanwhile
    return stamp && Update(updated) && updated.SetPrinterRegData(STAMP_VALUE, REG_BINARY, &*stamp, sizeof *stamp);
}

BOOL ForgetUpdate(CPrinterData& printerData) {
    if (!printerData.IsPrintServer() || printerData.IsThisClient()) return TRUE;
    const PrinterLock lock(printerData.GetLockName());
    return lock && printerData.DeletePrinterRegData(STAMP_VALUE);
}
