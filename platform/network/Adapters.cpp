/*
 * Keeps the network adapters that the host describes and reports them in the layouts of the IP
 * Helper functions. AddAdapter appends to one locked list; each query works on a copy of it,
 * builds its rows or entries and writes them if the caller's buffer is large enough. An adapter's
 * index is its place in the list, counted from 1, so the three answers can be matched with each
 * other. Callers usually ask twice: once for the size, then with a buffer.
 */
#include <algorithm>
#include <cstring>
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/errors.h"
#include "platform/host.h"
#include "platform/network.h"

namespace {

constexpr UINT MAC_LENGTH = sizeof host::Adapter::mac;

struct Adapters {
    std::mutex lock;
    std::vector<host::Adapter> list;
};

// Never deleted, so it can still be asked while static objects are destroyed.
Adapters& AllAdapters() {
    static Adapters& adapters = *new Adapters;
    return adapters;
}

void ForgetAdapters() {
    const std::lock_guard guard(AllAdapters().lock);
    AllAdapters().list.clear();
}

const platform::RegisterPart g_part({"network adapters", 40, nullptr, ForgetAdapters, nullptr});

std::vector<host::Adapter> GetAdapters() {
    const std::lock_guard guard(AllAdapters().lock);
    return AllAdapters().list;
}

// Mask and broadcast address stay zero; text that isn't an address gives INADDR_NONE.
MIB_IPADDRROW MakeRow(const std::string& address, DWORD dwIndex) {
    MIB_IPADDRROW row = {};
    row.dwAddr = winsock::inet_addr(address.c_str());
    row.dwIndex = dwIndex;
    return row;
}

template<class Field>
void CopyText(Field& field, const std::string& text) {
    // Writes no terminator: the field must be zeroed beforehand, and its last element is left
    // alone. Longer text is cut, to 15 characters in a field of 16.
    std::copy_n(text.data(), std::min(text.size(), std::size(field) - 1), field);
}

// True when there is room for the answer; the size becomes what is needed.
bool HasRoom(const void* pBuffer, DWORD* pcbBuffer, std::size_t cbNeeded) {
    // Compared before the size is overwritten with the need; a null buffer counts as no room.
    const bool hasRoom = pBuffer && *pcbBuffer >= cbNeeded;
    *pcbBuffer = static_cast<DWORD>(cbNeeded);
    return hasRoom;
}

template<class Table, class Row>
DWORD WriteTable(Table* pTable, DWORD* pcbTable, const std::vector<Row>& rows) {
    if (!pcbTable) return ERROR_INVALID_PARAMETER;
    const std::size_t cbRows = rows.size() * sizeof(Row);
    // The table type already contains one row, so an empty one still needs its full size. For
    // MIB_IPADDRTABLE that is 28 bytes with no row or one, and 4 + 2 * 24 = 52 with two.
    if (!HasRoom(pTable, pcbTable, std::max(sizeof(Table), offsetof(Table, table) + cbRows))) return ERROR_INSUFFICIENT_BUFFER;
    pTable->dwNumEntries = static_cast<DWORD>(rows.size());
    // An empty vector may have a null pointer as its data, which memcpy must not get.
    if (cbRows) std::memcpy(reinterpret_cast<BYTE*>(pTable) + offsetof(Table, table), rows.data(), cbRows);
    return ERROR_SUCCESS;
}

}   // namespace

void host::AddAdapter(const Adapter& adapter) {
    const std::lock_guard guard(AllAdapters().lock);
    AllAdapters().list.push_back(adapter);
}

DWORD GetIfTable(MIB_IFTABLE* pTable, DWORD* pcbTable, BOOL) {
    if (DWORD dwError = 0; platform::TakeFault(__func__, &dwError)) return dwError;
    std::vector<MIB_IFROW> rows;
    for (const host::Adapter& adapter : GetAdapters()) {
        MIB_IFROW& row = rows.emplace_back();
        // Taken after the row was added, so the first adapter gets 1.
        row.dwIndex = static_cast<DWORD>(rows.size());
        row.dwType = adapter.type;
        row.dwPhysAddrLen = MAC_LENGTH;
        std::ranges::copy(adapter.mac, row.bPhysAddr);
        CopyText(row.bDescr, adapter.description);
        // Counts the terminator: 5 for a text of 4 characters, at most 256 for one that was cut.
        row.dwDescrLen = static_cast<DWORD>(std::min(adapter.description.size() + 1, std::size(row.bDescr)));
    }
    return WriteTable(pTable, pcbTable, rows);
}

DWORD GetIpAddrTable(MIB_IPADDRTABLE* pTable, DWORD* pcbTable, BOOL) {
    if (DWORD dwError = 0; platform::TakeFault(__func__, &dwError)) return dwError;
    std::vector<MIB_IPADDRROW> rows = {MakeRow("127.0.0.1", 0)};
    DWORD dwIndex = 0;
    for (const host::Adapter& adapter : GetAdapters()) {
        // Counted even for an adapter without an address, which gets no row; otherwise later rows
        // would no longer match GetIfTable. Index 0 belongs to the loopback row.
        ++dwIndex;
        if (!adapter.address.empty()) rows.push_back(MakeRow(adapter.address, dwIndex));
    }
    return WriteTable(pTable, pcbTable, rows);
}

DWORD GetAdaptersInfo(IP_ADAPTER_INFO* pInfo, DWORD* pcbInfo) {
    if (DWORD dwError = 0; platform::TakeFault(__func__, &dwError)) return dwError;
    constexpr DWORD NO_DATA = 232;
    const std::vector<host::Adapter> adapters = GetAdapters();
    if (!pcbInfo) return ERROR_INVALID_PARAMETER;
    // Without adapters the caller's size is left untouched.
    if (adapters.empty()) return NO_DATA;
    if (!HasRoom(pInfo, pcbInfo, adapters.size() * sizeof *pInfo)) return ERROR_BUFFER_OVERFLOW;
    for (std::size_t n = 0; n < adapters.size(); ++n) {
        // Zeroes the whole entry, on which CopyText relies for its terminators.
        IP_ADAPTER_INFO& info = pInfo[n] = {};
        // The links point into the caller's buffer, so the list breaks if the buffer is moved or
        // copied elsewhere.
        info.Next = n + 1 < adapters.size() ? &pInfo[n + 1] : nullptr;
        info.Index = static_cast<DWORD>(n + 1);
        info.Type = adapters[n].type;
        info.AddressLength = MAC_LENGTH;
        std::ranges::copy(adapters[n].mac, info.Address);
        CopyText(info.Description, adapters[n].description);
        CopyText(info.IpAddressList.IpAddress, adapters[n].address.empty() ? "0.0.0.0" : adapters[n].address);
    }
    return ERROR_SUCCESS;
}
