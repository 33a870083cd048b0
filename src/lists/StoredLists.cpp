#include "lists/StoredLists.h"
#include <ranges>

StoredListWriter& StoredListWriter::Write(const std::string& name, DWORD dwType, std::span<const BYTE> data) {
    if (!m_bGood) return *this;
    if (data.empty()) {
        m_emptied.push_back(name);
        return *this;
    }
    StoredValue former = m_printerData.ReadPrinterValue(name.c_str());
    m_bUnread = former.IsUnreadable();
    m_bGood = !m_bUnread && m_printerData.SetPrinterRegData(name.c_str(), dwType, data.data(), static_cast<DWORD>(data.size()));
    if (m_bGood) {
        m_written.push_back({name, former.GetType(), {}});
        if (!former.IsAbsent()) m_written.back().data = TakeSecret(*std::move(former).Take());
        return *this;
    }
    for (const Former& value : std::views::reverse(m_written))
        if (!Restore(value)) break;   // as far as it was written, the list can be read
    return *this;
}

bool StoredListWriter::Restore(const Former& value) {
    const char* const szName = value.name.c_str();
    if (!value.data) return m_printerData.DeletePrinterRegData(szName);
    return m_printerData.SetPrinterRegData(szName, value.dwType, value.data->data(), static_cast<DWORD>(value.data->size()));
}

bool StoredListWriter::Finish(std::initializer_list<const char*> superseded) {
    if (!m_bGood) return false;
    if (m_printerData.IsPrinterConnection()) return true;
    m_emptied.insert(m_emptied.end(), superseded.begin(), superseded.end());
    for (const std::string& name : m_emptied) m_printerData.DeletePrinterRegData(name.c_str());
    return true;
}
