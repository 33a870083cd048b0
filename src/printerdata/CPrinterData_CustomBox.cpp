#include <cstring>
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/ValueStore.h"

namespace {
struct Box {
    const char *szNumber, *szPassword;   // its values
};
constexpr Box USER_BOX{"CustomBoxNumber", "CustomBoxPassword"};
constexpr Box EXCEL_BOX{"ExcelCustomBoxNumber", "ExcelCustomBoxPassword"};   // what the spreadsheet program prints into
constexpr DWORD PASSWORD_SIZE = 17;

bool IsNamed(const char* szValueName, const char* szExpected) { return szValueName && !strcmp(szValueName, szExpected); }

bool LookFor(const ValueStore& store, const char* szValueName, const char* szLogName, BOOL bPrintServer) {
    DebugLogPrint("CPrinterData::GetCustomBoxInfo() %s - %s %s Reg\n", szLogName, bPrintServer ? "Server" : "Client",
                  store.IsOfUser() ? "User" : "Printer");
    const bool bStored = !store.Read(szValueName).IsAbsent();
    DebugLogPrint("CPrinterData::GetCustomBoxInfo() - %s=%d\n", szLogName, bStored);
    return bStored;
}

BOOL ReadNumber(const ValueStore& store, const char* szValueName, DWORD* pdwBoxNumber) {
    const std::optional<DWORD> number = store.Read(szValueName).Get<DWORD>();
    if (!number) return FALSE;
    *pdwBoxNumber = *number;
    DebugLogPrint("CPrinterData::GetCustomBoxInfo() - *pBoxNumber=%d\n", static_cast<WORD>(*pdwBoxNumber));
    return TRUE;
}

BOOL ReadPassword(const ValueStore& store, const char* szValueName, char* szPassword) {
    std::optional<std::vector<BYTE>> stored = store.Read(szValueName).Take();
    if (!stored) return FALSE;
    SecretData password = TakeSecret(std::move(*stored));
    password.push_back(0);   // the stored one may lack its end
    StringCchCopyA(szPassword, PASSWORD_SIZE, reinterpret_cast<const char*>(password.data()));
    return TRUE;
}

BOOL Write(const ValueStore& store, const char* szValueName, const char* szLogName, DWORD dwType, const void* pData, DWORD cbData) {
    if (store.Set(szValueName, dwType, pData, cbData)) return TRUE;
    DebugLogPrint("CPrinterData::SetCustomBoxInfo() - %s(%s) failed!\n", store.IsOfUser() ? "SetUserReg" : "SetPrinterRegData", szLogName);
    return FALSE;
}

BOOL WriteBox(const ValueStore& store, const Box& box, const char* szValueName, DWORD dwBoxNumber, const char* szPassword) {
    if (IsNamed(szValueName, box.szNumber))
        return Write(store, box.szNumber, "REG_CUSTOM_BOX_NUMBER", REG_DWORD, &dwBoxNumber, sizeof dwBoxNumber);
    if (!IsNamed(szValueName, box.szPassword)) return TRUE;
    SecretText<char, PASSWORD_SIZE> password;
    StringCchCopyA(password, PASSWORD_SIZE, szPassword ? szPassword : "");
    return Write(store, box.szPassword, "REG_CUSTOM_BOX_PASSWORD", REG_SZ, password, PASSWORD_SIZE);
}

void DeleteBox(const ValueStore& store, const Box& box) {
    store.Delete(box.szNumber);
    store.Delete(box.szPassword);
}
}

// ---- the user's box ---------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::GetCustomBoxInfo(const char* szValueName, DWORD* pdwBoxNumber, char* szPassword, BYTE bStoredOnly) {
    const CTraceScope trace("CPrinterData::GetCustomBoxInfo()");
    const bool bPassword = IsNamed(szValueName, USER_BOX.szPassword);
    if (!bPassword && !IsNamed(szValueName, USER_BOX.szNumber)) return FALSE;
    if (!bStoredOnly) {
        const PD_MAIN* pMain = GetMainPrivateData();
        if (!pMain) return FALSE;
        if (pMain->wUserBoxNumber) {   // the document has one of its own
            if (bPassword)
                StringCchCopyA(szPassword, PASSWORD_SIZE, pMain->szUserBoxPassword);
            else
                std::memcpy(pdwBoxNumber, &pMain->wUserBoxNumber, sizeof pMain->wUserBoxNumber);   // some callers have no more room
            return TRUE;
        }
    }
    const ValueStore numberStore = ValueStore::ForReading(*this, {USER_BOX.szNumber});
    if (!LookFor(numberStore, USER_BOX.szNumber, "dwBoxNumberData", IsPrintServer())) return FALSE;
    if (!bPassword) return ReadNumber(numberStore, USER_BOX.szNumber, pdwBoxNumber);
    const ValueStore passwordStore = ValueStore::ForReading(*this, {USER_BOX.szPassword});
    return !LookFor(passwordStore, USER_BOX.szPassword, "dwBoxPasswordData", IsPrintServer()) ||
           ReadPassword(passwordStore, USER_BOX.szPassword, szPassword);
}

BOOL CPrinterData::SetCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) {
    return WriteBox(ValueStore::ForWriting(*this), USER_BOX, szValueName, dwBoxNumber, szPassword);
}

BOOL CPrinterData::DeleteCustomBoxInfo() {
    DeleteBox(ValueStore::ForWriting(*this), USER_BOX);
    return TRUE;
}

// ---- the spreadsheet program's box: number and password always from the same place -----------------------------------------------------

BOOL CPrinterData::GetExcelCustomBoxInfo(const char* szNumberName, const char* szPasswordName, DWORD* pdwBoxNumber, char* szPassword) {
    const CTraceScope trace("CPrinterData::GetExcelCustomBoxInfo()");
    if (!IsNamed(szNumberName, EXCEL_BOX.szNumber) || !IsNamed(szPasswordName, EXCEL_BOX.szPassword)) return FALSE;
    const ValueStore store = ValueStore::ForReading(*this, {EXCEL_BOX.szNumber, EXCEL_BOX.szPassword});
    if (!LookFor(store, EXCEL_BOX.szNumber, "dwBoxNumberData", IsPrintServer())) return FALSE;
    if (!ReadNumber(store, EXCEL_BOX.szNumber, pdwBoxNumber)) return FALSE;
    return !LookFor(store, EXCEL_BOX.szPassword, "dwBoxPasswordData", IsPrintServer()) ||
           ReadPassword(store, EXCEL_BOX.szPassword, szPassword);
}

BOOL CPrinterData::SetExcelCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) {
    return WriteBox(ValueStore::ForWriting(*this), EXCEL_BOX, szValueName, dwBoxNumber, szPassword);
}

// Of a connection only the user's own box counts.
BOOL CPrinterData::HasExcelCustomBoxInfo() {
    const ValueStore store =
        IsPrintServer() ? ValueStore::ForReading(*this, {EXCEL_BOX.szNumber, EXCEL_BOX.szPassword}) : ValueStore(*this, true);
    return !store.Read(EXCEL_BOX.szNumber).IsAbsent() && !store.Read(EXCEL_BOX.szPassword).IsAbsent();
}

BOOL CPrinterData::DeleteExcelCustomBoxInfo() {
    DeleteBox(ValueStore::ForWriting(*this), EXCEL_BOX);
    return TRUE;
}
