#include "printerdata/OwnLogin.h"
#include <algorithm>
#include <cstring>
#include "common/CPasswordScrambler.h"
#include "common/PrinterKeys.h"
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"

namespace {

SecretData TakeStored(StoredValue value) { return TakeSecret(std::move(value).Take().value_or(StoredValue::Bytes())); }

// As long as the password; UNREADY when there may be one that can't be read just now, else less than 0 when there is none.
LONG UnscrambleStored(StoredValue value, char* szText, SIZE_T cbField) {
    if (value.IsUnreadable()) return CPasswordScrambler::UNREADY;
    const SecretData stored = TakeStored(std::move(value));
    const bool bPassword = stored.size() <= cbField && CPasswordScrambler::HasData(stored);
    return bPassword ? CPasswordScrambler().UnscramblePassword(szText, stored) : -1;
}

// These answer false when something can't be read.
bool LayLoginOver(CPrinterData& printer) {
    const LOGIN_FIELDS fields = GetLoginFields(printer.GetModelHeader());
    if (!fields.ID.cbText) return true;
    const StoredValue id = printer.ReadUserValue(OWN_LOGIN_ID), password = printer.ReadUserValue(OWN_PASSWORD);
    bool bRead = !id.IsUnreadable();
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
        CopyStoredText(id, fields.ID.In(&setup), fields.ID.cbText);
        bRead &= UnscrambleStored(password, fields.Password.In(&setup), fields.Password.cbText) != CPasswordScrambler::UNREADY;
    });
    return bRead;
}

bool LayServerLoginOver(CPrinterData& printer) {
    const auto read = [&](const WCHAR* szValueName) { return printer.ReadUserValue(NarrowName(szValueName).c_str(), POLICY_MANAGER_KEY); };
    const StoredValue storedUser = read(OWN_SERVER_USER);
    const std::u16string user = storedUser.GetText().value_or(u"");   // stored without its end
    WCHAR szUser[std::size(PRINTER_SETUP{}.wszPolicyManagerUser)] = {};
    if (storedUser.IsPresent() && user.size() < std::size(szUser)) {
        std::ranges::copy(user, szUser);
        printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { std::memcpy(&setup.wszPolicyManagerUser, szUser, sizeof szUser); });
    }

    constexpr SIZE_T PASSWORD_LENGTH = std::size(PRINTER_SETUP{}.wszPolicyManagerPassword);
    SecretText<char, 4 * PASSWORD_LENGTH> narrow;
    SecretText<WCHAR, PASSWORD_LENGTH> password;
    const LONG lResult = UnscrambleStored(read(OWN_SERVER_PASSWORD), narrow, 4 * PASSWORD_LENGTH);
    if (lResult >= 0) {
        ConvertText(password, PASSWORD_LENGTH, narrow, CP_ACP, Conversion::Forced);
        printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
            std::memcpy(&setup.wszPolicyManagerPassword, static_cast<const WCHAR*>(password), sizeof setup.wszPolicyManagerPassword);
        });
    }
    return !storedUser.IsUnreadable() && lResult != CPasswordScrambler::UNREADY;
}

}   // namespace

bool CopyStoredText(StoredValue value, char* szText, SIZE_T cbField) {   // which may fill its value
    const SecretData stored = TakeStored(std::move(value));
    if (stored.empty()) return false;
    const SIZE_T cbText = strnlen(reinterpret_cast<const char*>(stored.data()), std::min(stored.size(), cbField - 1));
    std::memcpy(szText, stored.data(), cbText);
    szText[cbText] = 0;
    return true;
}

bool CopyStoredPassword(StoredValue value, char* szText, SIZE_T cbField) {
    return UnscrambleStored(std::move(value), szText, cbField) >= 0;
}

bool LayOwnLoginOver(CPrinterData& printer) {
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    if (!pSetup) return true;
    bool bRead = true;
    if (pSetup->bUserLogin && !pSetup->bLoginList && !pSetup->bAskLogin) bRead &= LayLoginOver(printer);
    if (pSetup->bPolicyManagerInstalled) bRead &= LayServerLoginOver(printer);
    if (!pSetup->JobFlags.bJobAccounting || pSetup->bAccountList || pSetup->JobFlags.bAskAccountCode) return bRead;
    const StoredValue code = printer.ReadUserValue(OWN_CODE);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { CopyStoredText(code, setup.szAccountCode, sizeof setup.szAccountCode); });
    return bRead && !code.IsUnreadable();
}
