#include "options/CDriverControl.h"
#include <new>
#include "common/DebugLog.h"
#include "common/SecretCopy.h"
#include "constraint/PrinterDefault.h"
#include "constraint/SettingsGate.h"
#include "options/FeatureLocks.h"
#include "options/SettingsPassword.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PdlSetting.h"

// ---- making ------------------------------------------------------------------------------------------------------------------
std::unique_ptr<CDriverControl> CDriverControl::CreateDriverControl(HANDLE hPrinter, CApiPrinterData* pOwner) try {
    std::unique_ptr<CDriverControl> pControl(new CDriverControl);
    if (!hPrinter || !pControl->Initialize(hPrinter, pOwner)) return nullptr;
    return pControl;
} catch (const std::exception&) { return nullptr; }

std::unique_ptr<CDriverControl> CDriverControl::Open(const WCHAR* szPrinterName) {
    if (!szPrinterName) return nullptr;
    PrinterHandle hPrinter;
    for (const DWORD dwAccess : std::initializer_list<DWORD>{PRINTER_ALL_ACCESS, PRINTER_ACCESS_USE, 0})
        if (!hPrinter) hPrinter = OpenPrinterByName(szPrinterName, dwAccess);
    std::unique_ptr<CDriverControl> pControl = CreateDriverControl(hPrinter.get());
    if (pControl) pControl->m_hOpened = std::move(hPrinter);
    return pControl;
}

CDriverControl::~CDriverControl() = default;

bool CDriverControl::Initialize(HANDLE hPrinter, CApiPrinterData* pOwner) {
    m_pOwner = pOwner;
    if (pOwner) {
        m_pPrinterData = ToPrinterData(pOwner);
    } else {
        m_pOwnPrinterData = std::make_unique<CPrinterData>();
        m_pPrinterData = m_pOwnPrinterData.get();
        if (!m_pPrinterData->Setup(hPrinter, GetPrinterName(hPrinter).c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr)) return false;
        m_pPrinterData->SetPrinterWideSettings(!m_pPrinterData->IsThisClient());   // what the user laid over them isn't for everybody
        m_pPrinterData->GetDevModeW();
        std::vector<BYTE> stored = CopyDevMode(m_pPrinterData->GetPrinterDevMode());
        UseDevMode(stored);
        if (stored.empty())
            m_devModeAsRead = m_pPrinterData->MakeDefaultDevMode();
        else if (!IsOfNewerDriver(*reinterpret_cast<DEVMODEW*>(stored.data())))   // what is made of that is no change
            m_devModeAsRead = m_pPrinterData->ConvertStoredDevMode(stored);
        HoldAsPrinterDefault();
    }
    m_pStaged = std::make_unique<StagedSettings>(*m_pPrinterData);
    if (m_devModeAsRead.empty()) m_devModeAsRead = CopyDevMode(m_pPrinterData->GetDevModeW());
    const Settings settings(m_pPrinterData, m_pPrinterData->GetDevModeW());
    return settings.pMain && settings.pSetup && settings.pModel;
}

CMDXData& CDriverControl::GetModel() {
    const PRINTER_SETUP* pSetup = m_pPrinterData->ViewPrinterSetup();
    const DWORD dwInstalled = pSetup ? DWORD{pSetup->dwInstalledOptions} : 0;
    if (!m_pModel || m_dwModelOptions != dwInstalled) m_pModel = ReadModel(dwInstalled);
    m_dwModelOptions = dwInstalled;
    return *m_pModel;
}

std::unique_ptr<CMDXData> CDriverControl::ReadModel(DWORD dwInstalledOptions) {
    auto pModel = std::make_unique<CMDXData>();
    pModel->SetEntryCode(dwInstalledOptions);
    std::vector<BYTE> records;
    for (WORD wKind = MD_KIND_BASE; wKind < MD_KIND_COUNT; ++wKind) {
        const DWORD dwCount = wKind == MD_KIND_BASE ? 1 : m_pPrinterData->GetModelRecordCount(wKind);
        for (DWORD n = 0; n < dwCount; ++n) {
            const MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n));
            const BYTE* pBytes = reinterpret_cast<const BYTE*>(pRecord);
            if (pRecord) records.insert(records.end(), pBytes, pBytes + pRecord->Size);
        }
    }
    pModel->TakeRecords(std::move(records));
    return pModel;
}

// ---- the way to every option ------------------------------------------------------------------------------------------------------
namespace {

OptionResult SetField(const OptionCall& call, const OptionRow& option, const void* pValue) {
    DWORD dwValue;
    std::memcpy(&dwValue, pValue, sizeof dwValue);
    const double value = option.eForm == OptionForm::Flag ? dwValue != 0 : static_cast<LONG>(dwValue);
    if (value < option.allowed.smallest || value > option.allowed.largest) return option.allowed.otherwise;
    option.field.set(call.settings, value);
    return DONE;
}

OptionResult GetField(const OptionCall& call, const OptionRow& option, void* pValue) {
    const double value = option.field.get(call.settings);
    const DWORD dwValue = option.eForm == OptionForm::Flag ? value != 0 : static_cast<DWORD>(static_cast<LONGLONG>(value));
    std::memcpy(pValue, &dwValue, sizeof dwValue);
    return DONE;
}

}   // namespace

DWORD CDriverControl::SetOption(DWORD dwID, void* pValue) {
    const OptionRow* pOption = FindOption(dwID);
    return pOption && pOption->HasSet() ? RunOption(*pOption, true, pValue) : 0;
}

DWORD CDriverControl::GetOption(DWORD dwID, void* pValue) {
    const OptionRow* pOption = FindOption(dwID);
    return pOption && pOption->HasGet() ? RunOption(*pOption, false, pValue) : 0;
}

DWORD CDriverControl::RunOption(const OptionRow& option, bool bSet, void* pValue) {
    const char* const szOwnName = bSet ? option.szSetName : option.szGetName;
    const std::string function = szOwnName ? szOwnName : std::string(bSet ? "Set" : "Get") + option.szName;
    try {
        const LockedParts locked = GetLockedParts(*m_pPrinterData);
        const PRINTER_SETUP* const pSetup = bSet && m_pOwner ? m_pPrinterData->ViewPrinterSetup() : nullptr;
        const auto former = pSetup ? std::optional<SecretCopy<PRINTER_SETUP>>(*pSetup) : std::nullopt;
        OptionResult result = CallOption(option, bSet, pValue);
        if (former && result.dwAnswer && !KeepPdlSetting(*m_pPrinterData, *former)) {
            *m_pPrinterData->GetSetupToChange() = *former;
            result = OPTERR_CONFLICT;   // with what else fills the settings
        }
        if (bSet && result.dwAnswer) {
            NoteChange(option);
            const LockedParts stillLocked = GetLockedParts(*m_pPrinterData);
            BringBack({locked.bColor && !stillLocked.bColor, locked.bQuality && !stillLocked.bQuality});
            CorrectSettings();
        }
        return Record(function, result);
    } catch (const std::exception&) {   // also for lists that no memory could hold
        return Record(function, OPTERR_MEMORY);
    }
}

OptionResult CDriverControl::CallOption(const OptionRow& option, bool bSet, void* pValue) {
    const MissingValueAnswer missing = pValue ? std::nullopt : bSet ? option.setWithoutValue : option.getWithoutValue;
    if (missing && !missing->bRecorded) return *missing;
    // Looked up at each call: the owner may have another device mode by now, or have moved its blocks.
    Settings settings(m_pPrinterData, m_pPrinterData->GetDevModeW());
    PRINTER_SETUP* const pSetup = settings.pSetupToChange = m_pPrinterData->GetSetupToChange();
    if (!settings.pMain || !pSetup || !settings.pModel) return OPTERR_NOT_READY;
    if (missing) return *missing;
    if (bSet)
        if (const OptionResult guard = CheckGuards(option); guard.dwCode != OPTERR_NONE) return guard;
    const OptionCall call = {*this, *m_pPrinterData, settings, *settings.pDevMode, *settings.pMain, *pSetup, *settings.pModel};
    if (const OptionFunction function = bSet ? option.set : option.get) return function(call, pValue);
    if (!option.field.exists(settings)) return REFUSED_SILENTLY;
    return bSet ? SetField(call, option, pValue) : GetField(call, option, pValue);
}

OptionResult CDriverControl::CheckGuards(const OptionRow& option) {
    if (option.eGuard & GUARD_WRITE && IsPrinterDataWriteDenied()) return OPTERR_NO_RIGHT;
    if (option.eGuard & GUARD_ADMIN && IsAdminSettingsLocked()) return OPTERR_ADMIN_LOCKED;
    return IsSettingGUILocked(option.eLock) ? OPTERR_GUI_LOCKED : OPTERR_NONE;
}

void CDriverControl::NoteChange(const OptionRow& option) {
    (option.bUsersOwn && IsPrinterDataWriteDenied() ? m_bUsersOwnStored : m_bPrinterChanged) = true;
}

void CDriverControl::CorrectSettings() {
    if (DEVMODEW* pDevMode = m_pPrinterData->GetDevModeW()) {
        m_pPrinterData->AdjustTrueTypeOption(pDevMode);   // another printer language may have its own way with fonts
        MakeValid(*m_pPrinterData, *pDevMode);
    }
    if (!m_pOwner) HoldAsPrinterDefault();
}

void CDriverControl::HoldAsPrinterDefault() {
    std::vector<BYTE> devMode = MakePrinterDefault();
    m_pPrinterData->KeepAsPrinterDefault(reinterpret_cast<const DEVMODEW*>(devMode.data()));
}

// They are no change of this object's: others may have other ones stored by now.
void CDriverControl::BringBack(LockedParts parts) {
    for (DEVMODEW* const pDevMode : {m_pPrinterData->GetDevModeW(), reinterpret_cast<DEVMODEW*>(m_devModeAsRead.data())})
        TakeFromDefault(*m_pPrinterData, parts, pDevMode);
}

DWORD CDriverControl::Record(const std::string& function, const OptionResult& result) {
    if (result.bRecorded) {
        m_lastFunction = function;
        m_dwLastError = result.dwCode;
    }
    return result.dwAnswer;
}

DWORD CDriverControl::GetLastError(char* szFunction) const {
    constexpr SIZE_T FUNCTION_SIZE = 256;
    if (szFunction) StringCchCopyA(szFunction, FUNCTION_SIZE, m_lastFunction.c_str());
    return m_dwLastError;
}

// ---- who may change what -------------------------------------------------------------------------------------------------------------
bool CDriverControl::IsPrinterDataWriteDenied() {
    constexpr char PROBE[] = "QZP_FLAG";
    if (m_pPrinterData->SetPrinterRegData(PROBE, REG_BINARY, PROBE, sizeof PROBE - 1)) return false;
    // Who may write, but can't at the moment, has no values of his own in place of the printer's.
    const PrinterHandle hPrinter = OpenPrinterByName(m_pPrinterData->GetFullPrinterName(), PRINTER_ALL_ACCESS);
    return !hPrinter && ::GetLastError() == ERROR_ACCESS_DENIED;
}

bool CDriverControl::IsAdminSettingsLocked() { return !m_bAdminUnlocked && SettingsPassword::Administrator(*m_pStaged).IsSet(); }

bool CDriverControl::IsSettingGUILocked(DWORD dwFeatures) const {
    const PRINTER_SETUP* pSetup = m_pPrinterData->ViewPrinterSetup();
    return pSetup && dwFeatures && (GetLockedFeatures(*pSetup) & dwFeatures) == dwFeatures;
}
