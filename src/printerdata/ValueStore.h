// One of the two places for values that users may set without rights on the printer: the printer's own data, for those who may
// change them, or the user's.
#pragma once
#include <initializer_list>
#include "common/PrinterLock.h"
#include "printerdata/CPrinterData.h"

class ValueStore {
public:
    static ValueStore ForWriting(CPrinterData& printerData) {
        return {printerData, !printerData.IsPrintServer() || printerData.IsThisClient()};
    }
    // The user's when it has any of these values. Who has none of his own gets the printer's.
    static ValueStore ForReading(CPrinterData& printerData, std::initializer_list<const char*> valueNames) {
        const ValueStore store = ForWriting(printerData);
        for (const char* szValueName : valueNames)
            if (!store.Read(szValueName).IsAbsent()) return store;
        return {printerData, false};
    }
    ValueStore(CPrinterData& printerData, bool bOfUser) : m_printerData(printerData), m_bOfUser(bOfUser) {}

    bool IsOfUser() const { return m_bOfUser; }
    StoredValue Read(const char* szValueName) const {
        return m_bOfUser ? m_printerData.ReadUserValue(szValueName) : m_printerData.ReadPrinterValue(szValueName);
    }
    BOOL Set(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) const {
        return m_bOfUser ? m_printerData.SetUserReg(szValueName, pData, dwType, cbData)
                         : m_printerData.SetPrinterRegData(szValueName, dwType, pData, cbData);
    }
    BOOL Delete(const char* szValueName) const {
        return m_bOfUser ? m_printerData.DeleteUserReg(szValueName) : m_printerData.DeletePrinterRegData(szValueName);
    }
    PrinterLock Lock() const { return PrinterLock(m_printerData.GetFullPrinterName()); }

private:
    CPrinterData& m_printerData;
    bool m_bOfUser;
};
