#include "platform/kernel/BuiltInModules.h"
#include <algorithm>
#include <mutex>
#include <set>
#include <string>
#include "platform/base/HostParts.h"
#include "platform/controls.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/network.h"
#include "platform/spooler.h"

namespace platform {
namespace {

const BuiltInModule::Export KERNEL32[] = {{"GetNativeSystemInfo", reinterpret_cast<void*>(GetNativeSystemInfo)}};

const BuiltInModule::Export NTDLL[] = {{"RtlIpv4StringToAddressW", reinterpret_cast<void*>(RtlIpv4StringToAddressW)},
                                       {"RtlIpv6StringToAddressW", reinterpret_cast<void*>(RtlIpv6StringToAddressW)},
                                       {"RtlIpv4AddressToStringW", reinterpret_cast<void*>(RtlIpv4AddressToStringW)},
                                       {"RtlIpv6AddressToStringW", reinterpret_cast<void*>(RtlIpv6AddressToStringW)}};
const BuiltInModule::Export ICMP[] = {{"IcmpCreateFile", reinterpret_cast<void*>(IcmpCreateFile)},
                                      {"IcmpSendEcho", reinterpret_cast<void*>(IcmpSendEcho)},
                                      {"IcmpCloseHandle", reinterpret_cast<void*>(IcmpCloseHandle)}};
const BuiltInModule::Export IPHLPAPI[] = {{"Icmp6CreateFile", reinterpret_cast<void*>(Icmp6CreateFile)},
                                          {"Icmp6SendEcho2", reinterpret_cast<void*>(Icmp6SendEcho2)},
                                          {"IcmpCloseHandle", reinterpret_cast<void*>(IcmpCloseHandle)}};

const BuiltInModule::Export COMCTL32[] = {{"DllGetVersion", reinterpret_cast<void*>(DllGetVersion)}};

const BuiltInModule::Export WINSPOOL[] = {{"XcvDataW", reinterpret_cast<void*>(XcvDataW)}};

const BuiltInModule MODULES[] = {{u"comctl32.dll", COMCTL32}, {u"kernel32.dll", KERNEL32}, {u"NtDll.Dll", NTDLL},
                                 {u"ICMP.DLL", ICMP},         {u"IPHLPAPI.DLL", IPHLPAPI}, {u"Winspool.drv", WINSPOOL}};

struct HiddenExports {
    std::mutex lock;
    std::set<std::pair<std::u16string, std::string>> names;   // an empty export name hides the module
};

HiddenExports& Hidden() {
    static HiddenExports& hidden = *new HiddenExports;
    return hidden;
}

void ShowAll() {
    std::lock_guard guard(Hidden().lock);
    Hidden().names.clear();
}

const RegisterPart part({"built-in modules", 30, nullptr, ShowAll, nullptr});

}

std::span<const BuiltInModule> GetBuiltInModules() { return MODULES; }

bool IsHidden(const BuiltInModule& module, std::string_view exportName) {
    std::lock_guard guard(Hidden().lock);
    return Hidden().names.contains({FoldName(module.fileName), std::string(exportName)});
}

FARPROC FindBuiltInExport(const BuiltInModule& module, std::string_view name) {
    const auto found = std::find_if(module.exports.begin(), module.exports.end(), [&](const auto& entry) { return entry.szName == name; });
    return found == module.exports.end() || IsHidden(module, name) ? nullptr : reinterpret_cast<FARPROC>(found->function);
}

}   // namespace platform

void host::HideExport(const Text& builtInModule, const std::string& name) {
    std::lock_guard guard(platform::Hidden().lock);
    platform::Hidden().names.emplace(FoldName(builtInModule), name);
}
