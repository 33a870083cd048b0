#include "common/Cluster.h"
#include <memory>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/ModuleHandle.h"
#include "common/Programs.h"

namespace {

using Cluster = struct ClusterTag*;
using ClusterList = struct ClusterListTag*;
using ClusterResource = struct ClusterResourceTag*;

constexpr DWORD LIST_RESOURCES = 4;
constexpr DWORD GET_RESOURCE_TYPE = 0x0100002D;
constexpr DWORD GET_RESOURCE_ID = 0x01000039;
constexpr DWORD NAME_LENGTH = 260;

// Only computers that can belong to a cluster have the library.
class ClusterLibrary {
public:
    ClusterLibrary() : m_hModule(IsWindows2003OrLater() ? LoadLibraryW((GetSystemFolder() + u"ClusApi.dll").c_str()) : nullptr) {
        m_complete = Find(OpenCluster, "OpenCluster") && Find(CloseCluster, "CloseCluster") && Find(OpenList, "ClusterOpenEnum") &&
                     Find(ReadList, "ClusterEnum") && Find(CloseList, "ClusterCloseEnum") && Find(OpenResource, "OpenClusterResource") &&
                     Find(AskResource, "ClusterResourceControl") && Find(CloseResource, "CloseClusterResource");
    }
    bool IsComplete() const { return m_complete; }

    Cluster (*OpenCluster)(const WCHAR* szName);
    BOOL (*CloseCluster)(Cluster);
    ClusterList (*OpenList)(Cluster, DWORD dwKind);
    DWORD (*ReadList)(ClusterList, DWORD dwIndex, DWORD* pdwKind, WCHAR* szName, DWORD* pcchName);
    DWORD (*CloseList)(ClusterList);
    ClusterResource (*OpenResource)(Cluster, const WCHAR* szName);
    DWORD (*AskResource)(ClusterResource, void* hNode, DWORD dwCode, void* pIn, DWORD cbIn, void* pOut, DWORD cbOut, DWORD* pcbOut);
    BOOL (*CloseResource)(ClusterResource);

private:
    template<class Function>
    bool Find(Function& pfnFunction, const char* szName) {
        pfnFunction = FindExport<Function>(m_hModule, szName);
        return pfnFunction != nullptr;
    }

    ModuleHandle m_hModule;
    bool m_complete;
};

template<class Handle, class Close>
auto Hold(Handle handle, Close close) {
    return std::unique_ptr<std::remove_pointer_t<Handle>, Close>(handle, close);
}

}   // namespace

ClusterState GetClusterState() {
    const ClusterLibrary library;
    if (!library.IsComplete()) return ClusterState::None;
    if (const Cluster cluster = library.OpenCluster(nullptr)) {
        DebugLogPrint("It is a cluster server\n");
        library.CloseCluster(cluster);
        return ClusterState::Member;
    }
    if (GetLastError() != ERROR_ACCESS_DENIED) return ClusterState::None;
    DebugLogPrint("GetClusterState() - might still be a cluster server but user has no access\n");
    return ClusterState::AccessDenied;
}

std::u16string FindClusterSpooler(const WCHAR* szDriverPath) {
    const ClusterLibrary library;
    if (!library.IsComplete()) return {};
    const auto cluster = Hold(library.OpenCluster(nullptr), library.CloseCluster);
    if (!cluster) return {};
    const auto list = Hold(library.OpenList(cluster.get(), LIST_RESOURCES), library.CloseList);
    if (!list) return {};

    for (DWORD dwIndex = 0;; ++dwIndex) {
        WCHAR szName[NAME_LENGTH] = {}, szType[NAME_LENGTH] = {}, szID[NAME_LENGTH] = {};
        DWORD dwKind = 0, cchName = NAME_LENGTH, cbAnswer = 0;
        if (library.ReadList(list.get(), dwIndex, &dwKind, szName, &cchName) != ERROR_SUCCESS) return {};
        const auto resource = Hold(library.OpenResource(cluster.get(), szName), library.CloseResource);
        const auto ask = [&](DWORD dwCode, WCHAR* szAnswer) {   // one character less, so that every answer has an end
            return library.AskResource(resource.get(), nullptr, dwCode, nullptr, 0, szAnswer, (NAME_LENGTH - 1) * sizeof(WCHAR),
                                       &cbAnswer) == ERROR_SUCCESS;
        };
        if (!resource || !ask(GET_RESOURCE_TYPE, szType) || _wcsicmp(szType, u"Print Spooler") != 0) continue;
        if (!ask(GET_RESOURCE_ID, szID)) {
            DebugLogPrint("Print Spooler resource ID could not be retrieved");
            return {};
        }
        if (!*szID || !wcsstr(szDriverPath, szID)) continue;
        DebugLogPrint("CLUS1: FindClusterSpooler(), Print Spooler resource ID: %s", szID);
        return szID;
    }
}
