// Where the system keeps things, and the environment that tells it to programs.
#include <optional>
#include "platform/base/CodePages.h"
#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Paths.h"
#include "platform/kernel/TextResults.h"

using namespace platform;

namespace {

constexpr std::u16string_view WINDOWS_FOLDER = u"C:\\Windows";
constexpr std::u16string_view TEMP_FOLDER = u"C:\\Windows\\Temp";

constexpr std::pair<std::u16string_view, std::u16string_view> SYSTEM_ENVIRONMENT[] = {
    {u"SystemRoot", WINDOWS_FOLDER}, {u"PUBLIC", u"C:\\Users\\Public"}, {u"ALLUSERSPROFILE", u"C:\\ProgramData"}, {u"TEMP", TEMP_FOLDER}};

// The host's own variables come first.
std::optional<std::u16string> FindVariable(std::u16string_view wanted) {
    for (const auto& [name, value] : host::Settings().environment) {
        if (IsSameName(name, wanted)) return value;
    }
    for (const auto& [name, value] : SYSTEM_ENVIRONMENT) {
        if (IsSameName(name, wanted)) return std::u16string(value);
    }
    return {};
}

}

UINT GetSystemDirectoryW(WCHAR* szPath, UINT cchPath) { return GiveText(SYSTEM_FOLDER, szPath, cchPath); }
UINT GetSystemDirectoryA(char* szPath, UINT cchPath) { return GiveText(ToAnsi(SYSTEM_FOLDER), szPath, cchPath); }
UINT GetWindowsDirectoryW(WCHAR* szPath, UINT cchPath) { return GiveText(WINDOWS_FOLDER, szPath, cchPath); }

DWORD GetEnvironmentVariableW(const WCHAR* szName, WCHAR* szValue, DWORD cchValue) {
    const auto value = FindVariable(szName);
    return value ? GiveText(*value, szValue, cchValue) : Fail(ERROR_ENVVAR_NOT_FOUND);
}

DWORD GetTempPathW(DWORD cchPath, WCHAR* szPath) {
    std::u16string folder = FindVariable(u"TEMP").value_or(u"");
    if (!folder.ends_with(u'\\')) folder += u'\\';
    return GiveText(folder, szPath, cchPath);
}
