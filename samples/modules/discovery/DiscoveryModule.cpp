// The maker's discovery module: asks the devices of the network by SNMP, and finds them.
#include <algorithm>
#include "CommunityQuery.h"
#include "QueryRun.h"
#include "ScriptedQuery.h"
#include "UserQuery.h"
#include "api/DiscoveryAnswer.h"
#include "platform/kernel.h"
#include "platform/network.h"
#include "platform/windows.h"

#define EXPORTED extern "C" __attribute__((visibility("default")))

namespace {

constexpr std::chrono::milliseconds LONGEST_QUERY(2000);
// With the limit above, a question repeated at this pace goes out at most twice, the first one at
// about 0 and 1000 ms, since SnmpQuery looks at its end before it sends again.
constexpr std::chrono::milliseconds RESEND_AFTER(1000);            // a small device that is asked much may still be busy with the first
constexpr std::chrono::milliseconds RESEND_IN_SEARCH_AFTER(400);   // which asks each device only one thing
constexpr char DEVICE_DESCRIPTION[] = ".1.3.6.1.2.1.25.3.2.1.3.1";

// Set by DllMain. With null, GetModuleFileNameW would give the path of the program, and the table
// would be looked for there instead of beside the module.
HMODULE g_hModule = nullptr;

// The cut keeps the last backslash. Without one, rfind gives npos, adding 1 wraps it to 0, and the
// bare file name is left.
std::string GetTablePath() {
    WCHAR szPath[MAX_PATH] = {};
    GetModuleFileNameW(g_hModule, szPath, MAX_PATH);
    const std::u16string path = szPath;
    return PlatformPath(path.substr(0, path.rfind(u'\\') + 1) + u"QvDiscover.txt");
}

// How a device with an agent is asked.
using MakeSnmpQuery = std::function<std::unique_ptr<Query>(const NETWORK_DEVICE&, const std::string& objectId, const SnmpPatience&)>;

MakeSnmpQuery ByCommunity(const std::string& community) {
    return [=](const NETWORK_DEVICE& device, const std::string& objectId, const SnmpPatience& patience) {
        return std::make_unique<CommunityQuery>(device.address, device.agent, objectId, patience, community);
    };
}

// The login is made for the first device that needs one.
MakeSnmpQuery ByUser(const SnmpUser& user) {
    return [=, pLogin = std::shared_ptr<const UserLogin>()](const NETWORK_DEVICE& device, const std::string& objectId,
                                                            const SnmpPatience& patience) mutable {
        // The pointer lives in the function object, so all queries made through it share one
        // login, while the next exported call starts without one. A search that meets only
        // scripted devices makes none.
        if (!pLogin) pLogin = std::make_shared<UserLogin>(user);
        return std::make_unique<UserQuery>(device.address, device.agent, objectId, patience, pLogin);
    };
}

// False: the device is silent.
bool Ask(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, const MakeSnmpQuery& makeQuery) {
    if (!*szHost) return false;   // "any" would be the first that is known
    const std::vector<NETWORK_DEVICE> devices = FindNetworkDevices(szHost);
    Queries queries;
    // Takes only the first device that has an agent, so a single query writes to szAnswer.
    for (const NETWORK_DEVICE& device : devices)
        if (!device.agent.empty() && queries.empty()) queries.push_back(makeQuery(device, szObjectId, {RESEND_AFTER, LONGEST_QUERY}));
    // The table is searched by address, so a known host is replaced by its address; an unknown one
    // is tried as it was given.
    const std::string address = devices.empty() ? szHost : devices[0].address;
    if (queries.empty()) queries.push_back(std::make_unique<ScriptedQuery>(GetTablePath(), address, szObjectId, LONGEST_QUERY));
    bool hasAnswered = false;
    // AskAll calls this only for a query with an answer, so the dereference holds. An empty answer
    // counts too: the device is there but hasn't got the object.
    AskAll(std::move(queries), [&](const Query& query) {
        StringCchCopyA(szAnswer, cbAnswer, query.GetAnswer()->c_str());
        hasAnswered = true;
    });
    return hasAnswered;
}

void Discover(HWND hwnd, UINT uMessage, INT nTimeout, INT nIPv6, const std::string& objectId, const MakeSnmpQuery& makeQuery) {
    // A timeout of -1 becomes 0, and one of 5000 becomes 2000.
    const auto timeout = std::clamp(std::chrono::milliseconds(nTimeout), std::chrono::milliseconds(0), LONGEST_QUERY);
    const std::string tablePath = GetTablePath();
    Queries queries;
    for (const NETWORK_DEVICE& device : FindNetworkDevices()) {
        // A colon is found only in IPv6 addresses, so one search covers one family: IPv6 if nIPv6
        // isn't 0, else IPv4.
        if ((device.address.find(':') != device.address.npos) != (nIPv6 != 0)) continue;
        if (device.agent.empty())
            queries.push_back(std::make_unique<ScriptedQuery>(tablePath, device.address, objectId, timeout));
        else
            queries.push_back(makeQuery(device, objectId, {RESEND_IN_SEARCH_AFTER, timeout}));
    }
    AskAll(std::move(queries), [=](const Query& query) {
        if (query.GetAnswer()->empty()) return;
        // Both pointers lead into the query, which AskAll destroys soon after this call.
        // SendMessageW returns only when the window has handled the message, so they hold that
        // long; a posted message would arrive with dangling ones.
        SendMessageW(hwnd, uMessage, reinterpret_cast<WPARAM>(query.GetAddress().c_str()),
                     reinterpret_cast<LPARAM>(query.GetAnswer()->c_str()));
    });
}

// Callers know no exceptions; for them the device is silent.
template<class Action>
void Guard(Action action) try {
    // When this throws, the caller's assignment to hasAnswered isn't reached, so it stays false
    // and the request is reported as silent.
    action();
} catch (const std::exception&) { OutputDebugStringA("The discovery module can't ask, or QvDiscover.txt has a line that can't be read\n"); }

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

EXPORTED INT GetSnmpRequest(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT, INT, INT,
                            const char* szReadCommunity, const char*) {
    bool hasAnswered = false;
    Guard([&] { hasAnswered = Ask(szHost, szObjectId, szAnswer, cbAnswer, ByCommunity(szReadCommunity)); });
    // 0 also covers a device that answered without having the object; szAnswer is then an empty
    // string.
    return hasAnswered ? 0 : DEVICE_IS_SILENT;
}

EXPORTED INT GetSnmpRequestV3(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT, INT, INT, const WCHAR* szUser,
                              BYTE bAuth, const WCHAR* szAuthPassword, BYTE bPrivacy, const WCHAR* szPrivacyPassword,
                              const WCHAR* szAuthProtocol, const WCHAR* szPrivacyProtocol) {
    bool hasAnswered = false;
    Guard([&] {
        hasAnswered =
            Ask(szHost, szObjectId, szAnswer, cbAnswer,
                ByUser({szUser, bAuth != 0, szAuthPassword, bPrivacy != 0, szPrivacyPassword, szAuthProtocol, szPrivacyProtocol}));
    });
    return hasAnswered ? 0 : DEVICE_IS_SILENT;
}

EXPORTED void DiscoverDevicesByOID(HWND hwnd, UINT uMessage, INT nTimeout, INT nIPv6, const WCHAR* szObjectId, void*,
                                   const WCHAR* szReadCommunity, const WCHAR*) {
    Guard([=] { Discover(hwnd, uMessage, nTimeout, nIPv6, Utf8FromUtf16(szObjectId), ByCommunity(Utf8FromUtf16(szReadCommunity))); });
}

EXPORTED void DiscoverSnmpV3(HWND hwnd, UINT uMessage, INT nTimeout, INT nIPv6, const WCHAR* szUser, BYTE bAuth,
                             const WCHAR* szAuthPassword, BYTE bPrivacy, const WCHAR* szPrivacyPassword, const WCHAR* szAuthProtocol,
                             const WCHAR* szPrivacyProtocol) {
    Guard([=] {
        // The caller gives no object id here, so a fixed one is asked for.
        Discover(hwnd, uMessage, nTimeout, nIPv6, DEVICE_DESCRIPTION,
                 ByUser({szUser, bAuth != 0, szAuthPassword, bPrivacy != 0, szPrivacyPassword, szAuthProtocol, szPrivacyProtocol}));
    });
}

// Ends every AskAll under way, so a single request in another thread also comes back as silent. A
// search begun afterwards isn't affected, as it notes the new count at its start.
EXPORTED void StopDiscoverSnmp() { EndAll(); }
EXPORTED BYTE IsIPv6Supported() { return TRUE; }
