#include "lists/StoredLists.h"
#include <ranges>

StoredListWriter& StoredListWriter::Write(const std::string& name, DWORD dwType, const void* pData, SIZE_T cbData) {
    if (!m_bGood) return *this;
    Former former{name, dwType, TakeSecret(m_printerData.ReadPrinterRegData(name.c_str()))};
    m_bGood = m_printerData.SetPrinterRegData(name.c_str(), dwType, pData, static_cast<DWORD>(cbData));
    if (m_bGood) {
        m_written.push_back(std::move(former));
        return *this;
    }
    for (const Former& value : std::views::reverse(m_written))
        if (value.data.empty())
            m_printerData.DeletePrinterRegData(value.name.c_str());
        else
            m_printerData.SetPrinterRegData(value.name.c_str(), value.dwType, value.data.data(), static_cast<DWORD>(value.data.size()));
    return *this;
}

bool StoredListWriter::Finish(std::initializer_list<const char*> superseded) {
    if (!m_bGood) return false;
    if (!m_printerData.IsPrinterConnection())
        for (const char* szValueName : superseded) m_printerData.DeletePrinterRegData(szValueName);
    return true;
}
