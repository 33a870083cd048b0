#include "lists/JobLogin.h"
#include <algorithm>
#include <cstring>
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"

namespace {

// As UTF-8 with its terminator. Empty when there is no room in the field for it.
class Image {
public:
    Image(std::u16string_view text, SIZE_T cbField) : m_bytes(cbField) {
        if (!cbField) return;
        const SecretString copy{std::u16string(text)};
        m_bFits = text.empty() || ConvertText(reinterpret_cast<char*>(m_bytes.data()), cbField, copy.Get().c_str(), CP_UTF8);
    }
    bool Fits() const { return m_bFits; }
    void Write(PRINTER_SETUP& setup, const LOGIN_FIELD& field) const {
        std::ranges::copy(m_bytes, reinterpret_cast<BYTE*>(&setup) + field.dwOffset);
    }

private:
    SecretData m_bytes;
    bool m_bFits = false;
};

std::u16string ReadField(const PRINTER_SETUP& setup, const LOGIN_FIELD& field) {
    const char* const pField = reinterpret_cast<const char*>(&setup) + field.dwOffset;
    SecretText<char, sizeof(PRINTER_SETUP::szLongLoginPassword) + 1> utf8;
    std::copy_n(pField, strnlen(pField, field.cbText), static_cast<char*>(utf8));
    SecretText<WCHAR, sizeof(PRINTER_SETUP::szLongLoginPassword) + 1> wide;
    ConvertText(wide, wide.GetCapacity(), utf8, CP_UTF8);
    return static_cast<const WCHAR*>(wide);
}

}   // namespace

LoginFit CheckJobLogin(const MD_BASE* pModel, std::u16string_view id, std::u16string_view password) {
    const LOGIN_FIELDS fields = GetLoginFields(pModel);
    if (!Image(id, fields.ID.cbText).Fits()) return LoginFit::LongID;
    return Image(password, fields.Password.cbText).Fits() ? LoginFit::Good : LoginFit::LongPassword;
}

bool SetJobLogin(PRINTER_SETUP& setup, const MD_BASE* pModel, std::u16string_view id, std::u16string_view password) {
    const LOGIN_FIELDS fields = GetLoginFields(pModel);
    const Image idImage(id, fields.ID.cbText), passwordImage(password, fields.Password.cbText);
    if (!idImage.Fits() || !passwordImage.Fits()) return false;
    idImage.Write(setup, fields.ID);
    passwordImage.Write(setup, fields.Password);
    return true;
}

bool UseJobLogin(CPrinterData& printer, std::u16string_view id, std::u16string_view password) {
    bool bSet = false;
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { bSet = SetJobLogin(setup, printer.GetModelHeader(), id, password); });
    return bSet;
}

void UseAccountCode(CPrinterData& printer, const std::u16string& code, UINT uCodePage) {
    decltype(PRINTER_SETUP::szAccountCode) szCode = {};
    ConvertText(szCode, sizeof szCode, code.c_str(), uCodePage);
    printer.LayOverPrinterSetup([&](PRINTER_SETUP& setup) { std::memcpy(setup.szAccountCode, szCode, sizeof szCode); });
}

JobLogin GetJobLogin(const PRINTER_SETUP& setup, const MD_BASE* pModel) {
    const LOGIN_FIELDS fields = GetLoginFields(pModel);
    if (!fields.ID.cbText) return {};
    return {ReadField(setup, fields.ID), SecretString(ReadField(setup, fields.Password))};
}

LoginLimits GetLoginLimits(const MD_BASE* pModel) {
    constexpr SIZE_T LONGEST_NAME = 64;
    const LOGIN_FIELDS fields = GetLoginFields(pModel);
    if (!fields.ID.cbText) return {};
    const SIZE_T cchField = fields.ID.cbText - 1, cchPassword = fields.Password.cbText - 1;
    if (pModel && pModel->UserLoginDomains) return {std::min<SIZE_T>(pModel->UserLoginDomains, cchField), cchPassword};
    return {std::min(cchField, LONGEST_NAME), cchPassword};
}
