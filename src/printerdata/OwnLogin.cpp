#include "printerdata/OwnLogin.h"
#include <algorithm>
#include <cstring>
#include "common/CPasswordScrambler.h"
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"

namespace {

SecretData TakeStored(StoredValue value) { return TakeSecret(std::move(value).Take().value_or(StoredValue::Bytes())); }

void LayLoginOver(CPrinterData& printer) {
    const LOGIN_FIELDS fields = GetLoginFields(printer.GetModelHeader());
    if (!fields.ID.cbText) return;
    const StoredValue id = printer.ReadUserValue(OWN_LOGIN_ID), password = printer.ReadUserValue(OWN_PASSWORD);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
        CopyStoredText(id, fields.ID.In(&setup), fields.ID.cbText);
        CopyStoredPassword(password, fields.Password.In(&setup), fields.Password.cbText);
    });
}

void LayServerLoginOver(CPrinterData& printer) {
    WCHAR szUser[std::size(PRINTER_SETUP{}.wszPolicyManagerUser)] = {};
    DWORD cbUser = sizeof szUser - sizeof(WCHAR);   // stored without its end
    if (printer.GetDeleteRegistryData(OWN_SERVER_USER, szUser, &cbUser, FALSE))
        printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { std::memcpy(&setup.wszPolicyManagerUser, szUser, sizeof szUser); });

    constexpr SIZE_T PASSWORD_LENGTH = std::size(PRINTER_SETUP{}.wszPolicyManagerPassword);
    BYTE abImage[4 * PASSWORD_LENGTH];
    DWORD cbImage = sizeof abImage;
    SecretText<char, sizeof abImage> narrow;
    SecretText<WCHAR, PASSWORD_LENGTH> password;
    if (!printer.GetDeleteRegistryData(OWN_SERVER_PASSWORD, abImage, &cbImage, FALSE) ||
        CPasswordScrambler().UnscramblePassword(narrow, std::span(abImage, cbImage)) < 0)
        return;
    ConvertText(password, PASSWORD_LENGTH, narrow, CP_ACP, Conversion::Forced);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
        std::memcpy(&setup.wszPolicyManagerPassword, static_cast<const WCHAR*>(password), sizeof setup.wszPolicyManagerPassword);
    });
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
    const SecretData stored = TakeStored(std::move(value));
    return stored.size() <= cbField && CPasswordScrambler::HasData(stored) && CPasswordScrambler().UnscramblePassword(szText, stored) >= 0;
}

void LayOwnLoginOver(CPrinterData& printer) {
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    if (!pSetup) return;
    if (pSetup->bUserLogin && !pSetup->bLoginList && !pSetup->bAskLogin) LayLoginOver(printer);
    if (pSetup->bPolicyManagerInstalled) LayServerLoginOver(printer);
    if (!pSetup->JobFlags.bJobAccounting || pSetup->bAccountList || pSetup->JobFlags.bAskAccountCode) return;
    const StoredValue code = printer.ReadUserValue(OWN_CODE);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { CopyStoredText(code, setup.szAccountCode, sizeof setup.szAccountCode); });
}
