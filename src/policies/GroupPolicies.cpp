/*
 * Reads the administrator's numbers from the registry and puts them through ForcedSettings in the
 * order of a table, noting some results in the Policy area for settings that come later. A
 * document from a mail program gets the mail policy after that. Most steps only set flags, so the
 * settings pass the gate at the end, when the flags are complete. The result tells whether the
 * numbers could be read, not whether they forced anything.
 */
#include "policies/GroupPolicies.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/HostInfo.h"
#include "common/StoredValue.h"
#include "common/UserRoot.h"
#include "constraint/SettingsGate.h"
#include "printerdata/PolicyKey.h"
#include "settings/ExtraSheets.h"

namespace policies {
namespace {

// Stands for a missing on/off policy: it isn't 1, so it counts as off. Where the number is itself
// a size or a count of pages, 2 would force something, so those policies use OFF.
constexpr DWORD UNDECIDED = 2, OFF = 0;

struct Policy {
    const WCHAR* szValueName;
    DWORD dwMissing;
    void (ForcedSettings::*pfnApply)(DWORD);
    // What the policy leaves for settings that come later; null: nothing.
    void (*pfnNote)(PD_MAIN& main, DWORD dwValue);
    // Takes two numbers: the policy's own, then the flag that came of it.
    const char* szLog;
    DWORD (*pfnGetFlag)(const QVPM_AREA_Force&);
};

#define FORCE_FLAG(name) [](const QVPM_AREA_Force& force) -> DWORD { return force.name; }
// The notes are made after the policy was applied and mostly copy the resulting flag. A toner
// policy of 1 that the model doesn't allow is therefore noted as 0.
constexpr Policy POLICIES[] = {
    {u"Policy Print", UNDECIDED, &ForcedSettings::RestrictPrint, nullptr,
     "\nActive Directory:  Policy Print, dwVal = %d, pdMain->Qvpm.bRestrictPrint = %d \n", FORCE_FLAG(bRestrictPrint)},
    {u"Policy Color", UNDECIDED, &ForcedSettings::Monochrome, [](PD_MAIN& main, DWORD) { main.Policy.bMono = main.Qvpm.Force.bForceMono; },
     "Active Directory:  Policy Color, dwVal = %d, pdMain->Qvpm.bForceMono = %d \n", FORCE_FLAG(bForceMono)},
    {u"Policy Tonerlite", UNDECIDED, &ForcedSettings::Tonerlite,
     [](PD_MAIN& main, DWORD) { main.Policy.bTonerlite = main.Qvpm.Force.bForceTonerlite; },
     "Active Directory:  Policy Tonerlite, dwVal = %d, pdMain->Qvpm.bForceTonerlite = %d \n", FORCE_FLAG(bForceTonerlite)},
    {u"Policy Duplex", UNDECIDED, &ForcedSettings::Duplex, [](PD_MAIN& main, DWORD) { main.Policy.bDuplex = main.Qvpm.Force.bForceDuplex; },
     "Active Directory:  Policy Duplex, dwVal = %d, pdMain->Qvpm.bForceDuplex = %d \n", FORCE_FLAG(bForceDuplex)},
    {u"Policy ForceA4", OFF, &ForcedSettings::PrintSize,
     [](PD_MAIN& main, DWORD dwValue) {
         // Noted from the number itself, so 0 clears the noted size too.
         main.Policy.bPrintSize = dwValue != 0;
         main.Policy.wPrintSize = static_cast<WORD>(dwValue);
     },
     "Active Directory:  Policy ForceA4, dwVal = %d, pdMain->Qvpm.bForcePrintSize = %d \n", FORCE_FLAG(bForcePrintSize)},
    {u"Policy QuickPrint", UNDECIDED, &ForcedSettings::QuickPrint, nullptr,
     "Active Directory:  Policy QuickPrint, dwVal = %d, pdMain->Qvpm.bForceQuickPrint = %d \n", FORCE_FLAG(bForceQuickPrint)},
    {u"Policy Nup", OFF, &ForcedSettings::PagesPerSheet,
     [](PD_MAIN& main, DWORD) {
         main.Policy.bNup = main.Qvpm.Force.bForceNup;
         main.Policy.bPagesPerSheet = main.Qvpm.bForcedPagesPerSheet;
     },
     "Active Directory:  Policy Nup, dwVal = %d, pdMain->Qvpm.bForceNup = %d \n", FORCE_FLAG(bForceNup)},
};
#undef FORCE_FLAG

// Keeps a policy that isn't there apart from one that can't be read: both give the default, but
// the second makes HasReadAll false.
class PolicyReader {
public:
    explicit PolicyReader(const WCHAR* szKeyPath) {
        HKEY hKey = nullptr;
        // With a result that means no policies, Read returns the defaults without touching the
        // registry, and HasReadAll stays true.
        m_bNone = MeansNoPolicies(RegOpenKeyExW(UserRoot("ApplyGroupPolicies()"), szKeyPath, 0, KEY_READ, &hKey));
        m_hKey.reset(hKey);
    }

    DWORD Read(const WCHAR* szValueName, DWORD dwMissing) {
        if (m_bNone) return dwMissing;
        const std::optional<DWORD> value = ReadRegValue(m_hKey.get(), szValueName).Get(dwMissing);
        // One failure is enough; later successes don't undo it.
        m_bAllRead &= value.has_value();
        return value.value_or(dwMissing);
    }
    bool HasReadAll() const { return m_bAllRead; }

private:
    RegKey m_hKey;
    bool m_bNone, m_bAllRead = true;
};

void ApplyMailPolicy(ForcedSettings& settings, DWORD dwValue) {
    PD_MAIN& main = settings.GetMain();
    settings.MailProgram(dwValue);
    // Has to come before the count is copied to the Policy area, which takes it as it stands then.
    CountMailPages(main);
    main.Policy.bOutlook = main.Qvpm.Force.bOutlook;
    if (!main.Qvpm.Force.bOutlook) return;
    main.Policy.wOutlookCount = main.Qvpm.wOutlookCount;
    // Monochrome ran earlier, while the mail flag was still clear, so black and white for mails is
    // set here.
    main.Qvpm.Force.bForceMono = 1;
}

}   // namespace

bool ApplyGroupPolicies(CPrinterData& printerData, DEVMODEW* pDevMode, Occasion occasion) {
    WCHAR szKeyPath[MAX_PATH] = {};
    CPrinterData::GetPolicyKeyPath(szKeyPath);
    DebugLogPrint("Active Directory:  szRegPathAD = %s\n", szKeyPath);
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    PD_MAIN* const pMain = pDevMode ? printerData.GetMainPrivateDataFromDevMode(pDevMode) : nullptr;
    if (!szKeyPath[0] || !pSetup || !pMain) return true;

    PolicyReader reader(szKeyPath);
    // Flags of an earlier run would otherwise survive. QuickPrint, for one, returns at once for a
    // job and leaves its flag at this zero.
    pMain->Qvpm = {};
    pMain->Policy = {};
    ForcedSettings settings(printerData, *pSetup, *pDevMode, *pMain, occasion, Source::GroupPolicies);
    for (const Policy& policy : POLICIES) {
        const DWORD dwValue = reader.Read(policy.szValueName, policy.dwMissing);
        (settings.*policy.pfnApply)(dwValue);
        if (policy.pfnNote) policy.pfnNote(*pMain, dwValue);
        DebugLogPrint(policy.szLog, dwValue, policy.pfnGetFlag(pMain->Qvpm.Force));
    }
    if (occasion == Occasion::Job && IsHostMailProgram()) {
        const DWORD dwMail = reader.Read(u"Policy Outlook", OFF);
        ApplyMailPolicy(settings, dwMail);
        DebugLogPrint("Active Directory:  Policy Outlook, dwVal = %d, pdMain->Qvpm.bOutlook = %d \n", dwMail, pMain->Qvpm.Force.bOutlook);
    }
    // Must follow the last policy, or the settings wouldn't obey the flags set after it.
    MakeValid(printerData, *pDevMode);
    return reader.HasReadAll();
}

}   // namespace policies
