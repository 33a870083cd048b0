// The login and the account code that jobs are printed with: how they are found, and fixed ones.
#include <algorithm>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "lists/JobLogin.h"
#include "lists/LoginIDFormat.h"
#include "modeldata/ModelTests.h"
#include "options/CDriverControl.h"
#include "options/LoginRules.h"
#include "options/OptionTexts.h"
#include "options/UserValues.h"
#include "printerdata/OwnLogin.h"
#include "prompts/CPrintOption.h"
#include "prompts/JobAdmission.h"

namespace {

// ---- where the login comes from -------------------------------------------------------------------------------------------------------
enum LoginMode : DWORD { LOGIN_OFF, LOGIN_FIXED, LOGIN_ASK, LOGIN_ASK_AND_CHECK, LOGIN_OF_USER };

bool IsLoginFixed(const PRINTER_SETUP& setup) { return setup.bUserLogin && !setup.bLoginList && !setup.bAskLogin; }

// The other fields that programs read a login from. One that a field has no room for isn't there.
void CopyLogin(const OptionCall& call, const std::string& id, const std::u16string& wideID, const std::u16string& password) {
    PRINTER_SETUP& setup = call.setup;
    if (call.model.UserLoginDomains) {
        const bool bLong = call.model.ExtUserLogin;
        char* const pField = bLong ? setup.szLongLoginID : setup.szLoginID;
        const SIZE_T cbField = bLong ? sizeof setup.szLongLoginID : sizeof setup.szLoginID;
        std::memset(pField, 0, cbField);
        if (id.size() < cbField) std::memcpy(pField, id.data(), id.size());
    }
    std::memset(&setup.wszPolicyManagerUser, 0, sizeof setup.wszPolicyManagerUser);
    std::memset(&setup.wszPolicyManagerPassword, 0, sizeof setup.wszPolicyManagerPassword);
    const auto copy = [](void* pField, SIZE_T cbField, const std::u16string& text) {
        if ((text.size() + 1) * sizeof(WCHAR) <= cbField) std::memcpy(pField, text.data(), text.size() * sizeof(WCHAR));
    };
    copy(TEXT_FIELD(setup.wszPolicyManagerUser), wideID);
    copy(TEXT_FIELD(setup.wszPolicyManagerPassword), password);
}

// Beside the settings, the fixed ones stand in values of their own; those of users without rights lie with the users.
bool StoreFixedLogin(const OptionCall& call, const std::string& id, const std::u16string& password) {
    const std::u16string wideID = WidenText(id, CP_UTF8);
    if (!SetJobLogin(call.setup, &call.model, wideID, password)) return false;
    CopyLogin(call, id, wideID, password);
    const LOGIN_FIELD field = GetLoginFields(&call.model).ID;
    call.control.GetStaged().WriteRegData(OWN_LOGIN_ID, REG_BINARY, AsBytes(std::span(field.In(&call.setup), field.cbText)));
    return true;
}

void StoreFixedCode(const OptionCall& call, const std::string& code) {
    StoreText(TEXT_FIELD(call.setup.szAccountCode), code);
    call.control.GetStaged().WriteRegData(OWN_CODE, REG_BINARY, AsBytes(call.setup.szAccountCode));
}

// Where the two texts behind the mode begin, in the caller's memory.
struct GivenLogin {
    const char *szID, *szPassword;
};
std::optional<GivenLogin> FindGivenLogin(const USER_LOGIN_OPTION* pValue) {   // nothing when the ID doesn't end in time
    constexpr SIZE_T TERMINATOR = 1, UNUSED = 1;
    const char* const szID = reinterpret_cast<const char*>(pValue + 1);
    const SIZE_T cbID = strnlen(szID, LONGEST_LOGIN_ID + 1);
    if (cbID > LONGEST_LOGIN_ID) return {};
    return GivenLogin{szID, szID + cbID + TERMINATOR + UNUSED};
}

OptionResult SetFixedLogin(const OptionCall& call, const USER_LOGIN_OPTION* pValue) {
    const std::optional<GivenLogin> login = FindGivenLogin(pValue);
    if (!login || !isValid_UserLoginList_UserID(call.model, login->szID) || !isValid_UserLoginList_Password(call.model, login->szPassword))
        return OPTERR_ARGUMENT;
    return StoreFixedLogin(call, login->szID, WidenSecret(login->szPassword).Get()) ? OPTERR_NONE : OPTERR_ARGUMENT;
}

OptionResult SetUserLogin(const OptionCall& call, const USER_LOGIN_OPTION* pValue) {
    DWORD dwMode = pValue->dwMode;
    PRINTER_SETUP& setup = call.setup;
    if (dwMode > LOGIN_OF_USER) return OPTERR_ARGUMENT;
    if (!call.model.Flags5.UserLogin) return OPTERR_MODEL;
    if (dwMode == LOGIN_FIXED)
        if (const OptionResult result = SetFixedLogin(call, pValue); !result.dwAnswer) return result;
    setup.bUserLogin = dwMode != LOGIN_OFF;
    if (dwMode == LOGIN_OFF) return DONE;
    const bool bList = dwMode >= LOGIN_ASK_AND_CHECK && !call.control.GetStaged().GetLogins().Get().GetEntries().empty();
    setup.bLoginList = bList;
    setup.bAskLogin = IsOneOf(dwMode, LOGIN_ASK, LOGIN_ASK_AND_CHECK);
    return DONE;
}
OptionResult GetUserLogin(const OptionCall& call, DWORD& dwMode) {
    const PRINTER_SETUP& setup = call.setup;
    if (!call.model.Flags5.UserLogin) return OPTERR_MODEL;
    if (!setup.bUserLogin)
        dwMode = LOGIN_OFF;
    else if (setup.bLoginList)
        dwMode = setup.bAskLogin ? LOGIN_ASK_AND_CHECK : LOGIN_OF_USER;
    else
        dwMode = setup.bAskLogin ? LOGIN_ASK : LOGIN_FIXED;
    return DONE;
}

// ---- where the account code comes from -------------------------------------------------------------------------------------------------
enum AccountMode : DWORD {
    ACCOUNT_OFF,
    ACCOUNT_FIXED,
    ACCOUNT_ASK,
    ACCOUNT_OF_USER,   // from the list
    ACCOUNT_ASK_AND_CHECK,
    ACCOUNT_ASK_BY_USER_NAME,
};
struct AccountFlags {
    bool bOn, bFixed, bAsk, bList, bByUserName;
};
// In the order of AccountMode.
constexpr AccountFlags ACCOUNT_MODES[] = {
    {false, false, false, false, false}, {true, true, false, false, false}, {true, false, true, false, false},
    {true, false, false, true, false},   {true, false, true, true, false},  {true, false, true, false, true},
};

void SetAccountMode(PRINTER_SETUP& setup, DWORD dwMode) {
    const AccountFlags& mode = ACCOUNT_MODES[dwMode];
    setup.JobFlags.bJobAccounting = mode.bOn;
    setup.bFixedAccountCode = mode.bFixed;
    setup.JobFlags.bAskAccountCode = mode.bAsk;
    setup.bAccountList = mode.bList;
    setup.JobFlags.bCodeByUserName = mode.bByUserName;
}
DWORD GetAccountMode(const PRINTER_SETUP& setup) {
    const PRINTER_SETUP_JobFlags flags = setup.JobFlags;
    if (!flags.bJobAccounting) return ACCOUNT_OFF;
    if (setup.bAccountList) return flags.bAskAccountCode ? ACCOUNT_ASK_AND_CHECK : ACCOUNT_OF_USER;
    if (!flags.bAskAccountCode) return ACCOUNT_FIXED;
    return flags.bCodeByUserName ? ACCOUNT_ASK_BY_USER_NAME : ACCOUNT_ASK;
}

OptionResult SetJobAccounting(const OptionCall& call, const JOB_ACCOUNTING_OPTION* pValue) {   // only a fixed code needs its number
    const DWORD dwMode = pValue->dwMode;
    if (dwMode >= std::size(ACCOUNT_MODES)) return OPTERR_ARGUMENT;
    SetAccountMode(call.setup, dwMode);
    if (dwMode != ACCOUNT_FIXED) return DONE;
    const std::string code = std::to_string(pValue->lAccountNumber);
    if (IsAccountCode(code)) StoreFixedCode(call, code);
    return DONE;
}
OptionResult GetJobAccounting(const OptionCall& call, DWORD* pdwMode) {
    const DWORD dwMode = GetAccountMode(call.setup);
    std::memcpy(pdwMode, &dwMode, sizeof dwMode);
    return DONE;
}

// ---- what the next job is printed with: the user may be asked for it ----
bool DoesUserTell(const OptionCall& call, JobAdmission::Wanted wanted) {
    JobAdmission::AccountCode szCode = {};   // the answer stands in the setup, too
    return JobAdmission(*ToPrinterData(call.control.GetOwner())).AskNow(szCode, wanted) != CANCEL_JOB;
}

OptionResult GetJobAccountingCode(const OptionCall& call, char* szCode) {
    const PRINTER_SETUP& setup = call.setup;
    if (!call.control.GetOwner()) return OPTERR_NOT_READY;
    if (!call.model.Flags1.JobAccountCodeMax || !call.model.Flags3.JobAccountCodeSupport2) return OPTERR_MODEL;
    *szCode = 0;
    if (!setup.JobFlags.bJobAccounting) return REFUSED_SILENTLY;
    if ((setup.bAccountList || setup.JobFlags.bAskAccountCode) && !DoesUserTell(call, JobAdmission::Wanted::AccountCode)) return DONE;
    StringCchCopyA(szCode, sizeof setup.szAccountCode, STORED_TEXT(call.printer.ViewPrinterSetup()->szAccountCode).c_str());
    return DONE;
}

OptionResult GetUserLoginCode(const OptionCall& call, char* szLogin) {
    if (!call.control.GetOwner()) return OPTERR_NOT_READY;
    if (!call.model.Flags5.UserLogin) return OPTERR_MODEL;
    *szLogin = 0;
    if (!call.setup.bUserLogin) return REFUSED_SILENTLY;
    if ((call.setup.bLoginList || call.setup.bAskLogin) && !DoesUserTell(call, JobAdmission::Wanted::Login)) return DONE;

    const PRINTER_SETUP* const pSetup = call.printer.ViewPrinterSetup();   // the answer stands there
    const LOGIN_FIELDS fields = GetLoginFields(&call.model);
    if (!fields.ID.cbText) return OPTERR_MODEL;
    const SIZE_T cbID = strnlen(fields.ID.In(pSetup), std::min<SIZE_T>(fields.ID.cbText, LONGEST_LOGIN_ID));
    const SIZE_T cbPassword = strnlen(fields.Password.In(pSetup), fields.Password.cbText - 1);
    std::memcpy(szLogin, fields.ID.In(pSetup), cbID);
    szLogin[cbID] = ',';
    std::memcpy(szLogin + cbID + 1, fields.Password.In(pSetup), cbPassword);
    szLogin[cbID + 1 + cbPassword] = 0;
    return DONE;
}

// ---- the fixed ones by themselves: users without rights have their own in their place ----
OptionError CheckRights(const OptionCall& call, bool bFixed, bool& bDenied) {
    bDenied = call.control.IsPrinterDataWriteDenied();
    if (bDenied && !bFixed) return OPTERR_NO_RIGHT;
    return call.control.IsAdminSettingsLocked() ? OPTERR_ADMIN_LOCKED : OPTERR_NONE;
}

void CopyField(const OptionCall& call, const LOGIN_FIELD& field, char* szText) {
    const char* const pField = field.In(&call.setup);
    const SIZE_T cbText = strnlen(pField, field.cbText - 1);
    std::memcpy(szText, pField, cbText);
    szText[cbText] = 0;
}
bool IsLoginInValue(const PRINTER_SETUP& setup) { return !setup.bLoginList && !setup.bAskLogin; }

OptionResult SetUserLoginSpecificUsername(const OptionCall& call, const char* szID) {
    bool bDenied = false;
    if (const OptionError eError = CheckRights(call, IsLoginFixed(call.setup), bDenied)) return eError;
    const LOGIN_FIELD field = GetLoginFields(&call.model).ID;
    if (strnlen(szID, field.cbText) >= field.cbText || (*szID && !isValid_UserLoginList_UserID(call.model, szID))) return OPTERR_LOGIN_ID;
    if (!bDenied) return StoreFixedLogin(call, szID, GetJobLogin(call.setup, &call.model).password.Get()) ? OPTERR_NONE : OPTERR_LOGIN_ID;
    std::vector<char> image(field.cbText);
    std::strcpy(image.data(), szID);
    const std::u16string wide = WidenText(szID, CP_UTF8);
    const bool bStored = call.printer.SetUserReg(OWN_LOGIN_ID, image.data(), REG_BINARY, field.cbText) &&
                         WritePolicyUserValue(call.printer, OWN_SERVER_USER, REG_SZ, AsBytes(wide));
    return bStored ? OPTERR_NONE : OPTERR_WRITE;
}
// Callers have room for what the model takes, which may be less than the field. A cut login would be another one.
bool HasRoomFor(const MD_BASE& model, const std::vector<char>& id) {
    const SIZE_T cbMost = model.UserLoginDomains ? SIZE_T{model.UserLoginDomains} + 1 : id.size();
    return std::strlen(id.data()) < cbMost;
}
OptionResult GetUserLoginSpecificUsername(const OptionCall& call, char* szID) {
    const LOGIN_FIELD field = GetLoginFields(&call.model).ID;
    if (!field.cbText) return OPTERR_MODEL;
    StoredValue stored = StoredValue::Absent();
    if (call.control.IsPrinterDataWriteDenied())
        stored = call.printer.ReadUserValue(OWN_LOGIN_ID);
    else if (IsLoginInValue(call.setup))
        stored = call.control.GetStaged().ReadRegData(OWN_LOGIN_ID);
    if (stored.IsUnreadable()) return OPTERR_READ;
    std::vector<char> id(field.cbText);
    if (!CopyStoredText(std::move(stored), id.data(), field.cbText)) CopyField(call, field, id.data());
    if (!HasRoomFor(call.model, id)) return OPTERR_ARGUMENT;
    std::strcpy(szID, id.data());
    return DONE;
}

OptionResult SetUserLoginSpecificPassword(const OptionCall& call, const char* szPassword) {
    bool bDenied = false;
    if (const OptionError eError = CheckRights(call, IsLoginFixed(call.setup), bDenied)) return eError;
    const LOGIN_FIELD field = GetLoginFields(&call.model).Password;
    if (strnlen(szPassword, field.cbText) >= field.cbText || !isValid_UserLoginList_Password(call.model, szPassword))
        return OPTERR_LOGIN_PASSWORD;
    const SecretString wide = WidenSecret(szPassword);
    if (!bDenied) {
        char* const pField = field.In(&call.setup);
        std::memset(pField, 0, field.cbText);
        std::strcpy(pField, szPassword);
        std::memset(&call.setup.wszPolicyManagerPassword, 0, sizeof call.setup.wszPolicyManagerPassword);
        if ((wide.Get().size() + 1) * sizeof(WCHAR) <= sizeof call.setup.wszPolicyManagerPassword)
            StoreText(TEXT_FIELD(call.setup.wszPolicyManagerPassword), wide.Get());
        return DONE;
    }
    SecretText<char, 4 * LONGEST_PASSWORD + 1> ansi;
    if (*szPassword && !ConvertWhole(ansi, ansi.GetCapacity(), wide.Get().c_str(), ANSI, Conversion::Forced)) return OPTERR_LOGIN_PASSWORD;
    const std::vector<BYTE> own = ScrambleText(szPassword, field.cbText), policy = ScrambleText(ansi, std::strlen(ansi) + 1);
    const bool bStored = !own.empty() && !policy.empty() && call.printer.SetUserReg(OWN_PASSWORD, own.data(), REG_BINARY, field.cbText) &&
                         WritePolicyUserValue(call.printer, OWN_SERVER_PASSWORD, REG_BINARY, policy);
    return bStored ? OPTERR_NONE : OPTERR_WRITE;
}
OptionResult GetUserLoginSpecificPassword(const OptionCall& call, char* szPassword) {
    const LOGIN_FIELD field = GetLoginFields(&call.model).Password;
    if (!field.cbText) return OPTERR_MODEL;
    if (call.control.IsPrinterDataWriteDenied()) {
        StoredValue stored = call.printer.ReadUserValue(OWN_PASSWORD);
        if (stored.IsUnreadable()) return OPTERR_READ;
        if (CopyStoredPassword(std::move(stored), szPassword, field.cbText)) return DONE;
    }
    CopyField(call, field, szPassword);
    return DONE;
}

OptionResult SetJobAccountingSpecificAccountID(const OptionCall& call, const char* szCode) {
    bool bDenied = false;
    if (const OptionError eError = CheckRights(call, GetAccountMode(call.setup) == ACCOUNT_FIXED, bDenied)) return eError;
    const std::string code(szCode, strnlen(szCode, sizeof call.setup.szAccountCode));
    if (!IsAccountCode(code)) return OPTERR_ACCOUNT;
    if (bDenied) {
        char szImage[sizeof(PRINTER_SETUP::szAccountCode)] = {};
        std::ranges::copy(code, szImage);
        return call.printer.SetUserReg(OWN_CODE, szImage, REG_BINARY, sizeof szImage) ? OPTERR_NONE : OPTERR_WRITE;
    }
    SetAccountMode(call.setup, ACCOUNT_FIXED);
    StoreFixedCode(call, code);
    return DONE;
}
OptionResult GetJobAccountingSpecificAccountID(const OptionCall& call, char* szCode) {
    StoredValue stored = StoredValue::Absent();
    if (call.control.IsPrinterDataWriteDenied())
        stored = call.printer.ReadUserValue(OWN_CODE);
    else if (call.setup.bFixedAccountCode)
        stored = call.control.GetStaged().ReadRegData(OWN_CODE);
    if (stored.IsUnreadable()) return OPTERR_READ;
    const std::string code = STORED_TEXT(call.setup.szAccountCode);
    if (!CopyStoredText(std::move(stored), szCode, sizeof call.setup.szAccountCode))
        StringCchCopyA(szCode, sizeof call.setup.szAccountCode, code.c_str());
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetUserLogin, GetUserLogin>(3100, "UserLogin").Guarded(GUARD_BOTH).WithoutValue(REFUSED_SILENTLY),
    OwnOption<NotOffered, GetJobAccountingCode>(3101, "JobAccountingCode", OptionForm::Text),
    OwnOption<SetJobAccounting, GetJobAccounting>(3109, "JobAccounting").Guarded(GUARD_BOTH).WithoutValue(REFUSED_SILENTLY),
    OwnOption<NotOffered, GetUserLoginCode>(3110, "UserLoginCode", OptionForm::Text),
    OwnOption<SetUserLogin, GetUserLogin>(3111, "UserLogin").Guarded(GUARD_BOTH).WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetUserLoginSpecificUsername, GetUserLoginSpecificUsername>(3128, "UserLoginSpecificUsername", OptionForm::Text).OrUsersOwn(),
    OwnOption<SetUserLoginSpecificPassword, GetUserLoginSpecificPassword>(3129, "UserLoginSpecificPassword", OptionForm::Text).OrUsersOwn(),
    OwnOption<SetJobAccountingSpecificAccountID, GetJobAccountingSpecificAccountID>(3130, "JobAccountingSpecificAccountID",
                                                                                    OptionForm::Text)
        .OrUsersOwn(),
};

}   // namespace

std::span<const OptionRow> GetLoginOptions() { return OPTIONS; }
