// Print management: its client beside the driver, the server, and who signs in there. Without the client its options change nothing.
#include "api/CApiModuleMgr.h"
#include "common/Bytes.h"
#include "common/TypedText.h"
#include "lists/LoginIDFormat.h"
#include "options/CDriverControl.h"
#include "options/SetupTexts.h"
#include "options/UserValues.h"
#include "plugin/CModuleMgr.h"
#include "printerdata/OwnLogin.h"

namespace {

bool HasClient(const OptionCall& call) { return call.setup.bPolicyManagerInstalled; }

#define CLIENT_FLAG(member)                                                                                                               \
    SettingField {                                                                                                                        \
        HasSetup, [](const Settings& settings) -> double { return settings.pSetup->bPolicyManagerInstalled && settings.pSetup->member; }, \
            [](const Settings& settings, double value) {                                                                                  \
                if (settings.pSetup->bPolicyManagerInstalled) settings.pSetupToChange->member = value != 0;                               \
            }                                                                                                                             \
    }

OptionResult SetQvPolicyManagerInstall(const OptionCall& call, DWORD dwOn) {
    if (dwOn && !HasClient(call)) {
        WCHAR szName[MAX_PATH] = {};
        if (CApiModuleMgr* pModuleMgr = call.printer.GetModuleMgr())
            pModuleMgr->GetDLLNameFromEnvRegistryW(u"QVPC60_%s.dll", szName, MAX_PATH);
        if (!szName[0] || !call.printer.FileExists(szName, call.printer.GetDriverDirectory())) return OPTERR_NO_DEVICE;
    }
    call.setup.bPolicyManagerInstalled = dwOn != 0;
    return DONE;
}
OptionResult GetQvPolicyManagerInstall(const OptionCall& call, DWORD& dwOn) {
    dwOn = HasClient(call);
    return DONE;
}

// ---- who signs in: the printer's user, or each one who may not change that --------------------------------------------------------------
constexpr SIZE_T USER_LENGTH = sizeof(PRINTER_SETUP::wszPolicyManagerUser) / sizeof(WCHAR);
constexpr SIZE_T PASSWORD_LENGTH = sizeof(PRINTER_SETUP::wszPolicyManagerPassword) / sizeof(WCHAR);

OptionResult SetQvPolicyManagerUsername(const OptionCall& call, const WCHAR* szUser) {
    if (!HasClient(call)) return DONE;
    const SIZE_T cchUser = GetTextLength(szUser, USER_LENGTH);
    if (cchUser == USER_LENGTH) return OPTERR_ARGUMENT;
    if (cchUser && CheckUserIDFormatW(szUser, call.model.UserLoginDomains, call.model.ExtUserLogin, 0) != LOGIN_ID_GOOD)
        return OPTERR_ARGUMENT;
    if (!call.control.IsPrinterDataWriteDenied()) return SetSetupText<WCHAR, SETUP_PLACE(wszPolicyManagerUser)>(call, szUser);
    return WritePolicyUserValue(call.printer, OWN_SERVER_USER, REG_SZ, AsBytes(std::span(szUser, cchUser))) ? OPTERR_NONE : OPTERR_WRITE;
}
OptionResult GetQvPolicyManagerUsername(const OptionCall& call, WCHAR* szUser) {
    if (!HasClient(call)) return DONE;
    StoredValue stored = StoredValue::Absent();
    if (call.control.IsPrinterDataWriteDenied())
        stored = call.printer.ReadUserValue(NarrowName(OWN_SERVER_USER).c_str(), POLICY_MANAGER_KEY);
    const std::u16string own = stored.GetText().value_or(u"");
    if (!stored.IsPresent() || own.size() >= USER_LENGTH) return GetSetupText<WCHAR, SETUP_PLACE(wszPolicyManagerUser)>(call, szUser);
    std::memcpy(szUser, own.c_str(), (own.size() + 1) * sizeof(WCHAR));
    return DONE;
}

OptionResult SetQvPolicyManagerPassword(const OptionCall& call, const WCHAR* szPassword) {
    if (!HasClient(call)) return DONE;
    const SIZE_T cchPassword = GetTextLength(szPassword, PASSWORD_LENGTH);
    if (cchPassword == PASSWORD_LENGTH) return OPTERR_TOO_LONG;
    if (!call.control.IsPrinterDataWriteDenied()) return SetSetupText<WCHAR, SETUP_PLACE(wszPolicyManagerPassword)>(call, szPassword);
    SecretText<char, 4 * PASSWORD_LENGTH> narrow;
    if (cchPassword && !ConvertWhole(narrow, narrow.GetCapacity(), szPassword, ANSI, Conversion::Forced)) return OPTERR_ARGUMENT;
    const std::vector<BYTE> image = ScrambleText(narrow, std::strlen(narrow) + 1);
    const bool bStored = !image.empty() && WritePolicyUserValue(call.printer, OWN_SERVER_PASSWORD, REG_BINARY, image);
    return bStored ? OPTERR_NONE : OPTERR_WRITE;
}

// ---- the server ----
OptionResult SetPort(const OptionCall& call, const WCHAR* szPort) {
    constexpr SIZE_T PORT_LENGTH = sizeof(PRINTER_SETUP::szPolicyManagerPort) / sizeof(WCHAR);
    const std::u16string_view port(szPort, GetTextLength(szPort, PORT_LENGTH));
    if (!IsDigitsOnly(port)) return OPTERR_ARGUMENT;
    return SetSetupText<WCHAR, SETUP_PLACE(szPolicyManagerPort)>(call, szPort);
}

enum Notification : DWORD { NOTIFY_ASK = 1, NOTIFY_SILENT = 2, NOTIFY_AND_CANCEL = 3 };
OptionResult SetNotification(const OptionCall& call, DWORD dwKind) {
    if (dwKind < NOTIFY_ASK || dwKind > NOTIFY_AND_CANCEL) return OPTERR_ARGUMENT;
    call.setup.bPolicyNotify = dwKind != NOTIFY_ASK;
    if (dwKind != NOTIFY_ASK) call.setup.dwPolicyNotifyMode = dwKind - NOTIFY_SILENT;
    return DONE;
}
OptionResult GetNotification(const OptionCall& call, DWORD& dwKind) {
    const bool bOn = call.setup.bPolicyNotify;
    if (bOn && call.setup.dwPolicyNotifyMode > NOTIFY_AND_CANCEL - NOTIFY_SILENT) return OPTERR_NO_TABLE;
    dwKind = bOn ? call.setup.dwPolicyNotifyMode + NOTIFY_SILENT : DWORD{NOTIFY_ASK};
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetQvPolicyManagerInstall, GetQvPolicyManagerInstall>(10002, "QvPolicyManagerInstall", OptionForm::Flag).Guarded(GUARD_WRITE),
    FlagOption(10003, "QvPolicyManager", CLIENT_FLAG(bPolicyManagerOn)),
    OwnOption<SetQvPolicyManagerUsername, GetQvPolicyManagerUsername>(10004, "QvPolicyManagerUsername", OptionForm::WideText).OrUsersOwn(),
    OwnOption<SetQvPolicyManagerPassword, NotOffered>(10005, "QvPolicyManagerPassword", OptionForm::WideText).OrUsersOwn(),
    SETUP_TEXT_OPTION(10006, "QvPolicyManagerServer", WCHAR, wszPolicyManagerServer),
    OwnOption<SetPort, GetSetupText<WCHAR, SETUP_PLACE(szPolicyManagerPort)>>(10007, "QvPolicyManagerPort", OptionForm::WideText),
    NumberOption(10008, "QvPolicyManagerAuthentication", SETUP_FIELD(dwPolicyAuthMode), {0, 1, OPTERR_ARGUMENT}),
    OwnOption<SetNotification, GetNotification>(10009, "QvPolicyManagerNotification", OptionForm::Number),
    FlagOption(10010, "QvPolicyManagerDisplayUserAcctInfo", CLIENT_FLAG(bShowUserAccountInfo)),
};

}   // namespace

std::span<const OptionRow> GetPolicyOptions() { return OPTIONS; }
