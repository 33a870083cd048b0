// The login that a job carries in the printer setup. Each model has its own fields for it.
#pragma once
#include <string_view>
#include "api/ModelRecords.h"
#include "api/PrinterSetup.h"
#include "common/Secrets.h"

class CPrinterData;

struct JobLogin {
    std::u16string id;
    SecretString password;
};

enum class LoginFit { Good, LongID, LongPassword };
LoginFit CheckJobLogin(const MD_BASE* pModel, std::u16string_view id, std::u16string_view password);

// Nothing is stored when a text doesn't fit: a cut login would be another one.
bool SetJobLogin(PRINTER_SETUP& setup, const MD_BASE* pModel, std::u16string_view id, std::u16string_view password);
bool UseJobLogin(CPrinterData& printer, std::u16string_view id, std::u16string_view password);   // the same for a job: it is never stored
void UseAccountCode(CPrinterData& printer, const std::u16string& code, UINT uCodePage);          // likewise
JobLogin GetJobLogin(const PRINTER_SETUP& setup, const MD_BASE* pModel);

// Most characters that a person may type, by what the fields hold.
struct LoginLimits {
    SIZE_T cchID, cchPassword;
};
LoginLimits GetLoginLimits(const MD_BASE* pModel);
