#include "options/StagedSettings.h"
#include <strings.h>
#include <algorithm>
#include "common/DebugLog.h"

StagedSettings::~StagedSettings() {
    while (!m_values.empty()) Drop(m_values.begin());
}

std::vector<StagedSettings::RegDataItem>::iterator StagedSettings::Find(const char* szValueName) {
    return std::ranges::find_if(m_values, [=](const RegDataItem& value) { return strcasecmp(value.name.c_str(), szValueName) == 0; });
}

void StagedSettings::Drop(std::vector<RegDataItem>::iterator pValue) {
    WipeMemory(pValue->data.data(), pValue->data.size());   // passwords are among them
    m_values.erase(pValue);
}

StoredValue StagedSettings::ReadRegData(const char* szValueName) {
    const auto pValue = Find(szValueName);
    if (pValue == m_values.end()) return m_printerData.ReadPrinterValue(szValueName);
    return pValue->bDeleted ? StoredValue::Absent() : StoredValue(pValue->data, pValue->dwType);
}

void StagedSettings::WriteRegData(const char* szValueName, DWORD dwType, std::span<const BYTE> data) {
    std::vector<BYTE> copy(data.begin(), data.end());   // before a former value goes: it may be that one
    if (const auto pFormer = Find(szValueName); pFormer != m_values.end()) {
        if (!pFormer->bDeleted) dwType = pFormer->dwType;
        Drop(pFormer);
    }
    m_values.push_back({szValueName, dwType, std::move(copy), false});
}

void StagedSettings::DeleteRegData(const char* szValueName) {
    if (const auto pFormer = Find(szValueName); pFormer != m_values.end()) Drop(pFormer);
    m_values.push_back({szValueName, 0, {}, true});
}

template<class List>
bool StagedSettings::Save(std::optional<StagedList<List>>& list) {
    const bool bSaved = !list || !list->IsChanged() || list->Save(m_printerData);
    if (list && !list->IsChanged()) list.reset();
    return bSaved;
}

bool StagedSettings::Store(const RegDataItem& value) {
    const char* const szName = value.name.c_str();
    const StoredValue former = m_printerData.ReadPrinterValue(szName);
    if (former.IsUnreadable()) return false;
    if (value.bDeleted) return former.IsAbsent() || m_printerData.DeletePrinterRegData(szName);
    return m_printerData.SetPrinterRegData(szName, value.dwType, value.data.data(), static_cast<DWORD>(value.data.size()));
}

bool StagedSettings::CommitRegData() {
    const PrinterLock lock(m_printerData.GetFullPrinterName());
    if (!lock) return false;
    bool bSaved = true;
    std::ranges::stable_partition(m_values, &RegDataItem::bDeleted);
    for (SIZE_T n = 0; n < m_values.size();) {
        if (Store(m_values[n])) {
            Drop(m_values.begin() + static_cast<std::ptrdiff_t>(n));
            continue;
        }
        DebugLogPrint("StagedSettings::CommitRegData(): Error - %s could not be stored\n", m_values[n].name.c_str());
        bSaved = false;
        ++n;
    }
    bSaved &= Save(m_accounts);
    bSaved &= Save(m_logins);
    bSaved &= Save(m_boxes);
    return bSaved;
}
