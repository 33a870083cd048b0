// A cluster with four resources. Computers called "OUTSIDE" belong to none, those called "CLOSED" let nobody see theirs.
#include <iterator>
#include <string>
#include "platform/kernel.h"

// The names have to stay unmangled and visible, so that they can be looked up in the loaded
// module.
#define EXPORTED extern "C" __attribute__((visibility("default")))

namespace {

struct Resource {
    const WCHAR *szName, *szType, *szID;   // without a type it can't be opened
};
// The disk shares its ID with the last queue, and the two spooler types differ in case, so neither
// the ID alone nor an exact comparison of types picks out the queues.
Resource g_resources[] = {
    {u"Disk", u"Physical Disk", u"2222"},
    {u"Broken", nullptr, nullptr},
    {u"Old queue", u"print spooler", u"1111"},
    {u"Queue", u"Print Spooler", u"2222"},
};
// Only its address matters: it is the handle of the cluster and of its enumerator.
int g_nCluster;

}   // namespace

// Ignores the name it is given and decides by the name of the simulated computer.
EXPORTED void* OpenCluster(const WCHAR*) {
    WCHAR szComputer[32] = {};
    DWORD cchComputer = std::size(szComputer);
    GetComputerNameW(szComputer, &cchComputer);
    const bool bClosed = szComputer == std::u16string(u"CLOSED"), bOutside = szComputer == std::u16string(u"OUTSIDE");
    if (bClosed || bOutside) SetLastError(bClosed ? ERROR_ACCESS_DENIED : ERROR_FILE_NOT_FOUND);
    return bClosed || bOutside ? nullptr : &g_nCluster;
}
EXPORTED BOOL CloseCluster(void* pCluster) { return pCluster == &g_nCluster; }

EXPORTED void* ClusterOpenEnum(void* pCluster, DWORD dwKind) { return dwKind == 4 ? pCluster : nullptr; }
// Takes the buffer's size in characters from pcchName but doesn't write the length back.
EXPORTED DWORD ClusterEnum(void*, DWORD dwIndex, DWORD*, WCHAR* szName, DWORD* pcchName) {
    if (dwIndex >= std::size(g_resources)) return ERROR_NO_MORE_ITEMS;
    StringCchCopyW(szName, *pcchName, g_resources[dwIndex].szName);
    return ERROR_SUCCESS;
}
EXPORTED DWORD ClusterCloseEnum(void*) { return ERROR_SUCCESS; }

EXPORTED void* OpenClusterResource(void*, const WCHAR* szName) {
    for (Resource& resource : g_resources)
        if (resource.szType && wcscmp(resource.szName, szName) == 0) return &resource;
    return nullptr;
}
EXPORTED BOOL CloseClusterResource(void* pResource) { return pResource != nullptr; }
// The size needed is set before the copy, so the caller learns it even with ERROR_MORE_DATA. It is
// in bytes and includes the terminator: the ID 2222 needs (4 + 1) * 2 = 10.
EXPORTED DWORD ClusterResourceControl(void* pResource, void*, DWORD dwCode, void*, DWORD, void* pOut, DWORD cbOut, DWORD* pcbOut) {
    const auto& resource = *static_cast<Resource*>(pResource);
    const WCHAR* szAnswer = dwCode == 0x0100002D ? resource.szType : dwCode == 0x01000039 ? resource.szID : nullptr;
    if (!szAnswer) return ERROR_INVALID_PARAMETER;
    *pcbOut = static_cast<DWORD>((wcslen(szAnswer) + 1) * sizeof(WCHAR));
    return SUCCEEDED(StringCchCopyW(static_cast<WCHAR*>(pOut), cbOut / sizeof(WCHAR), szAnswer)) ? ERROR_SUCCESS : ERROR_MORE_DATA;
}
