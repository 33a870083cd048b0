// File versions: what the host says, else the version resource that goes with the file.
#include <cstring>
#include <map>
#include <mutex>
#include <optional>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileMemory.h"
#include "platform/kernel/Loader.h"

using namespace platform;

namespace {

constexpr DWORD SIGNATURE = 0xFEEF04BD;
constexpr WORD RT_VERSION = 16;

// The layout must match the bytes in the file: 6 for the three words, 32 for the key, 2 to reach a
// multiple of four, then 52 of fixed information, 92 in all.
struct VersionResource {   // as far as it is read
    WORD cbAll, cbValue, wType;
    WCHAR szKey[16];
    WORD wPadding;
    VS_FIXEDFILEINFO info;
};
static_assert(sizeof(VersionResource) == 92);

struct Overrides {
    std::mutex lock;
    std::map<std::u16string, VS_FIXEDFILEINFO> versions;   // by folded path
};

// Never deleted, so the lock and the map stay usable while other static objects are destroyed.
Overrides& HostVersions() {
    static Overrides& overrides = *new Overrides;
    return overrides;
}

// Drops only what the host has set; versions remembered from files stay in VersionFromResources.
void ForgetVersions() {
    std::lock_guard guard(HostVersions().lock);
    HostVersions().versions.clear();
}

const RegisterPart part({"file versions", 30, nullptr, ForgetVersions, nullptr});

std::optional<VS_FIXEDFILEINFO> VersionFromHost(const std::u16string& path) {
    std::lock_guard guard(HostVersions().lock);
    const auto found = HostVersions().versions.find(FoldName(path));
    if (found == HostVersions().versions.end()) return {};
    // A copy made under the lock, which a later ForgetVersions can't pull away.
    return found->second;
}

std::optional<VS_FIXEDFILEINFO> ReadVersion(const std::string& file) {
    ResourceFile resources(file);
    const Resource* resource = resources.Find(RT_VERSION, WORD{1});
    VersionResource version;
    // The size is checked before the copy, as a shorter resource would be read past its end.
    if (!resource || resource->cbData < sizeof(version)) return {};
    std::memcpy(&version, resource->pData, sizeof(version));
    if (version.info.dwSignature != SIGNATURE) return {};
    return version.info;
}

std::optional<VS_FIXEDFILEINFO> VersionFromResources(const FileLocation& module) {
    static auto& versions = *new FileMemory<std::optional<VS_FIXEDFILEINFO>>;   // modules may still ask while the process ends
    const auto version = versions.Get(ResourceFileOf(module), ReadVersion);
    // Absence has two layers here: Get may yield nothing, or a remembered answer that the file has
    // no version. Both become an empty result.
    return version ? *version : std::nullopt;
}

std::optional<VS_FIXEDFILEINFO> FindVersion(std::u16string_view file) {
    const FileLocation location = LocateModuleFile(file);
    // Asked before the file's existence matters, so the host can give a version to a file that
    // isn't there.
    auto version = VersionFromHost(location.name);
    if (!version) version = VersionFromResources(location);
    // A file that exists but has no version gets its own error; otherwise the reason why it wasn't
    // located is passed on.
    if (!version) SetLastError(location.Exists() ? ERROR_RESOURCE_DATA_NOT_FOUND : location.dwError);
    return version;
}

}

void host::SetFileVersion(const Text& path, WORD a, WORD b, WORD c, WORD d) {
    VS_FIXEDFILEINFO info{};
    info.dwSignature = SIGNATURE;
    info.dwStrucVersion = 0x10000;
    // The first number of each pair goes into the high word: 1, 2, 3, 4 gives 0x00010002 and
    // 0x00030004.
    info.dwFileVersionMS = info.dwProductVersionMS = MAKELONG(b, a);
    info.dwFileVersionLS = info.dwProductVersionLS = MAKELONG(d, c);
    // Located and folded just as FindVersion does it, so that different spellings of a path meet
    // under one key. A second call for the same file replaces the first.
    const std::u16string folded = FoldName(LocateModuleFile(path).name);
    std::lock_guard guard(HostVersions().lock);
    HostVersions().versions[folded] = info;
}

DWORD GetFileVersionInfoSizeW(const WCHAR* szFileName, DWORD* pdwZero) {
    if (pdwZero) *pdwZero = 0;
    return !FailsAsPlanned(__func__) && FindVersion(szFileName) ? sizeof(VS_FIXEDFILEINFO) : 0;
}

DWORD GetFileVersionInfoSizeA(const char* szFileName, DWORD* pdwZero) {
    return GetFileVersionInfoSizeW(FromAnsi(szFileName).c_str(), pdwZero);
}

// The block handed out is the bare VS_FIXEDFILEINFO, not the whole resource. VerQueryValueW relies
// on that when it looks for the signature in the first four bytes.
BOOL GetFileVersionInfoW(const WCHAR* szFileName, DWORD, DWORD cbData, void* pData) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto version = FindVersion(szFileName);
    if (!version) return FALSE;
    if (cbData < sizeof(*version)) return Fail(ERROR_INSUFFICIENT_BUFFER);
    std::memcpy(pData, &*version, sizeof(*version));
    return TRUE;
}

BOOL GetFileVersionInfoA(const char* szFileName, DWORD dwZero, DWORD cbData, void* pData) {
    // The converted name lives until the call returns. A planned failure is looked up under the
    // wide function's name, since the check is made there.
    return GetFileVersionInfoW(FromAnsi(szFileName).c_str(), dwZero, cbData, pData);
}

BOOL VerQueryValueW(const void* pBlock, const WCHAR* szSubBlock, void** ppValue, UINT* pcbValue) {
    DWORD dwSignature;
    std::memcpy(&dwSignature, pBlock, sizeof(dwSignature));
    // Only the root block can be asked for; strings and translations are reported as not found.
    // The value is the block itself, so it lasts as long as the caller's buffer and must not be
    // freed separately.
    if (wcscmp(szSubBlock, u"\\") != 0 || dwSignature != SIGNATURE) return Fail(ERROR_RESOURCE_DATA_NOT_FOUND);
    *ppValue = const_cast<void*>(pBlock);
    if (pcbValue) *pcbValue = sizeof(VS_FIXEDFILEINFO);
    return TRUE;
}

BOOL VerQueryValueA(const void* pBlock, const char* szSubBlock, void** ppValue, UINT* pcbValue) {
    return VerQueryValueW(pBlock, FromAnsi(szSubBlock).c_str(), ppValue, pcbValue);
}
