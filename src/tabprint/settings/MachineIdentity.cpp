#include "tabprint/settings/MachineIdentity.h"
#include <algorithm>
#include <vector>
#include "api/StoredRecords.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/HostInfo.h"
#include "common/ModuleHandle.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"
#include "platform/network.h"

namespace {

// A table that tells how large it is when it is asked with too little room. Its memory begins like any object's.
template<class Ask>
std::vector<ULONGLONG> ReadTable(DWORD cbFirst, Ask ask) {
    constexpr int MOST_TRIES = 3;   // it may grow between the calls
    std::vector<ULONGLONG> table;
    DWORD cbTable = cbFirst;
    for (int nTry = 0; nTry < MOST_TRIES; ++nTry) {
        table.assign((SIZE_T{cbTable} + sizeof(ULONGLONG) - 1) / sizeof(ULONGLONG), 0);
        const DWORD dwResult = ask(table.data(), &cbTable);
        if (dwResult == ERROR_SUCCESS) return table;
        if (dwResult != ERROR_INSUFFICIENT_BUFFER && dwResult != ERROR_BUFFER_OVERFLOW) break;
    }
    return {};
}

std::vector<ULONGLONG> ReadAdapters() {
    return ReadTable(sizeof(IP_ADAPTER_INFO),
                     [](void* pTable, DWORD* pcbTable) { return GetAdaptersInfo(static_cast<IP_ADAPTER_INFO*>(pTable), pcbTable); });
}

bool IsNetworkCard(DWORD dwType, const std::string& description) {
    return dwType == IF_TYPE_ETHERNET_CSMACD && !description.starts_with("PPP Adapter") && !description.starts_with("WAN Miniport");
}

std::string FindCardAmongInterfaces() {
    const std::vector<ULONGLONG> memory = ReadTable(
        sizeof(MIB_IFTABLE), [](void* pTable, DWORD* pcbTable) { return GetIfTable(static_cast<MIB_IFTABLE*>(pTable), pcbTable, FALSE); });
    if (memory.empty()) return "";
    const auto& table = *reinterpret_cast<const MIB_IFTABLE*>(memory.data());
    const MIB_IFROW* const pRows = table.table;
    for (const MIB_IFROW* pRow = pRows; pRow != pRows + table.dwNumEntries; ++pRow) {
        const std::string description = StoredText<char>(pRow->bDescr, std::size(pRow->bDescr));
        if (pRow->dwPhysAddrLen != 6 || !IsNetworkCard(pRow->dwType, description)) continue;
        DebugLogPrint("FindCardAmongInterfaces(): SUCCESS - %s\n", description.c_str());
        return machine::FormatMACAddress({pRow->bPhysAddr, 6});
    }
    return "";
}

std::string FindCardAmongAdapters() {
    const std::vector<ULONGLONG> memory = ReadAdapters();
    const auto* pAdapter = memory.empty() ? nullptr : reinterpret_cast<const IP_ADAPTER_INFO*>(memory.data());
    for (; pAdapter; pAdapter = pAdapter->Next) {
        const std::string description = STORED_TEXT(pAdapter->Description);
        if (pAdapter->AddressLength != 6 || !IsNetworkCard(pAdapter->Type, description)) continue;
        DebugLogPrint("FindCardAmongAdapters(): SUCCESS - %s\n", description.c_str());
        return machine::FormatMACAddress({pAdapter->Address, 6});
    }
    return "";
}

std::string FindAddressInUse() {
    const std::vector<ULONGLONG> memory = ReadTable(sizeof(MIB_IPADDRTABLE), [](void* pTable, DWORD* pcbTable) {
        return GetIpAddrTable(static_cast<MIB_IPADDRTABLE*>(pTable), pcbTable, FALSE);
    });
    if (memory.empty()) return "";
    const auto& table = *reinterpret_cast<const MIB_IPADDRTABLE*>(memory.data());
    const MIB_IPADDRROW* const pRows = table.table;
    for (const MIB_IPADDRROW* pRow = pRows; pRow != pRows + table.dwNumEntries; ++pRow) {
        if (pRow->dwAddr == 0 || pRow->dwAddr == winsock::inet_addr("127.0.0.1")) continue;
        const BYTE* const pBytes = reinterpret_cast<const BYTE*>(&pRow->dwAddr);
        char szAddress[16];
        FormatA(szAddress, std::size(szAddress), "%d.%d.%d.%d", pBytes[0], pBytes[1], pBytes[2], pBytes[3]);
        return szAddress;
    }
    return "";
}

std::string FindAddressOfCards() {   // the last one's
    const std::vector<ULONGLONG> memory = ReadAdapters();
    std::string address;
    const auto* pAdapter = memory.empty() ? nullptr : reinterpret_cast<const IP_ADAPTER_INFO*>(memory.data());
    for (; pAdapter; pAdapter = pAdapter->Next)
        if (pAdapter->Type == IF_TYPE_ETHERNET_CSMACD) address = pAdapter->IpAddressList.IpAddress;
    return address == "0.0.0.0" ? "" : address;
}

std::u16string FindNewAddress(CApiPrinterData& printer) {
    using PFN_GETIPV6ADDRSTR = BOOL (*)(WCHAR*);
    const std::u16string path = std::u16string(printer.GetDriverDirectory()) + u"QVPLSWIP.DLL";
    if (path.size() >= MAX_PATH) return u"";
    const ModuleHandle module(LoadLibraryW(path.c_str()));
    const auto pfnGetAddress = FindExport<PFN_GETIPV6ADDRSTR>(module, "GetIPv6AddrStr");
    WCHAR szAddress[MAX_PATH] = {};
    return pfnGetAddress && pfnGetAddress(szAddress) ? szAddress : u"";
}

std::u16string GetLocaleText(DWORD dwType) {
    WCHAR szText[400] = {};
    GetLocaleInfoW(LOCALE_USER_DEFAULT, dwType, szText, std::size(szText));
    return szText;
}

}   // namespace

namespace machine {

std::u16string GetComputerName() {
    WCHAR szName[MAX_PATH] = {};
    DWORD cchName = std::size(szName);
    if (GetComputerNameW(szName, &cchName)) return szName;
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\ComputerName\\ActiveComputerName", KEY_READ);
    DWORD cbName = sizeof szName - sizeof(WCHAR);
    szName[0] = 0;
    if (hKey) RegQueryValueExW(hKey.get(), u"ComputerName", nullptr, nullptr, reinterpret_cast<BYTE*>(szName), &cbName);
    return szName;
}

std::u16string GetUserName() { return GetPrintingUser(); }

std::u16string GetIPAddress(CApiPrinterData* pPrinter) {
    if (const std::string address = FindAddressInUse(); !address.empty()) return WidenByValue(address);
    if (const std::string address = FindAddressOfCards(); !address.empty()) return WidenByValue(address);
    return pPrinter ? FindNewAddress(*pPrinter) : u"";
}

std::u16string GetMACAddress() {
    using Find = std::string (*)();
    Find order[] = {FindCardAmongAdapters, FindCardAmongInterfaces};
    if (!IsWindowsVistaOrLater()) std::ranges::reverse(order);
    for (const Find find : order)
        if (const std::string address = find(); !address.empty()) return WidenByValue(address);
    return u"";
}

std::u16string GetDateFormat() { return GetLocaleText(LOCALE_SSHORTDATE); }
std::u16string GetTimeFormat() { return GetLocaleText(LOCALE_STIMEFORMAT); }
std::u16string GetDateTimeFormat() { return GetDateFormat() + u" " + GetTimeFormat(); }

std::string ByteToHex(BYTE value) {
    char szDigits[3];
    FormatA(szDigits, std::size(szDigits), "%02X", value);
    return szDigits;
}

std::string FormatMACAddress(std::span<const BYTE> address) {
    if (address.size() != 6) return "";
    std::string text;
    for (const BYTE byte : address) text += (text.empty() ? "" : "-") + ByteToHex(byte);
    return text;
}

}   // namespace machine
