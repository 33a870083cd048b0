#include "printerdata/OwnLogin.h"
#include <algorithm>
#include <cstring>
#include "common/CPasswordScrambler.h"
#include "common/Secrets.h"
#include "modeldata/ModelTests.h"

namespace {

SecretData TakeStored(StoredValue value) { return TakeSecret(std::move(value).Take().value_or(StoredValue::Bytes())); }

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
    const bool bLogin = pSetup->bUserLogin && !pSetup->bLoginList && !pSetup->bAskLogin;
    const bool bCode = pSetup->JobFlags.bJobAccounting && !pSetup->bAccountList && !pSetup->JobFlags.bAskAccountCode;
    const LOGIN_FIELDS fields = GetLoginFields(printer.GetModelHeader());
    if (bLogin && fields.ID.cbText) {
        const StoredValue id = printer.ReadUserValue(OWN_LOGIN_ID), password = printer.ReadUserValue(OWN_PASSWORD);
        printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
            CopyStoredText(id, fields.ID.In(&setup), fields.ID.cbText);
            CopyStoredPassword(password, fields.Password.In(&setup), fields.Password.cbText);
        });
    }
    if (!bCode) return;
    const StoredValue code = printer.ReadUserValue(OWN_CODE);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { CopyStoredText(code, setup.szAccountCode, sizeof setup.szAccountCode); });
}
