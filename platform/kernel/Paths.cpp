#include "platform/kernel/Paths.h"
#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileMemory.h"
#include "platform/kernel/TextResults.h"

namespace platform {
namespace {

constexpr std::u16string_view SEPARATORS = u"\\/";
constexpr std::size_t MANY_COMPONENTS = 12;
constexpr std::u16string_view FORBIDDEN = u"<>:\"|?*";

bool IsSeparator(WCHAR ch) { return SEPARATORS.find(ch) != SEPARATORS.npos; }

bool IsDriveLetter(WCHAR ch) { return (ch >= u'A' && ch <= u'Z') || (ch >= u'a' && ch <= u'z'); }

bool HasRoot(std::u16string_view path) {
    if (path.size() < 2) return false;
    return path[1] == u':' ? IsDriveLetter(path[0]) : IsSeparator(path[0]) && IsSeparator(path[1]);
}

bool IsFileName(std::u16string_view name) {
    return std::none_of(name.begin(), name.end(), [](WCHAR ch) { return ch < u' ' || FORBIDDEN.find(ch) != FORBIDDEN.npos; });
}

bool FileExists(const std::string& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0;
}

// The names in a folder by their folded form. Of several that differ in case only, the first by name order counts, so that the
// answer is stable.
using FolderNames = std::map<std::u16string, std::string>;

FolderNames ReadFolder(const std::string& folder) {
    FolderNames names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        const auto [known, isNew] = names.emplace(FoldName(Utf16FromUtf8(name)), name);
        if (!isNew) known->second = std::min(known->second, name);
    }
    return names;
}

// Nothing: there is no such folder. Empty: it has no such file.
std::optional<std::string> FindWithoutCase(const std::string& folder, const std::u16string& name) {
    static auto& folders = *new FileMemory<FolderNames>;   // modules may still ask while the process ends
    const auto names = folders.Get(folder + "/.", ReadFolder);
    if (!names) return {};
    const auto found = names->find(FoldName(name));
    return found == names->end() ? std::string() : found->second;
}

std::string FileAsSpelled(const std::vector<std::u16string>& components) {
    std::u16string path;
    path.reserve(MAX_PATH);
    for (const std::u16string& component : components) (path += u'/') += component;
    return RootFolder() + Utf8FromUtf16(path);
}

std::u16string JoinComponents(const std::vector<std::u16string>& components) {
    const bool isNetwork = components[0].size() > 1;
    std::u16string text = isNetwork ? u"\\" : components[0] + u":";
    for (std::size_t i = 1; i < components.size(); ++i) (text += u'\\') += components[i];
    if (!isNetwork && components.size() == 1) text += u'\\';
    return text;
}

}

PathName::PathName(std::u16string_view path) {
    if (path.empty()) return;
    m_components.reserve(MANY_COMPONENTS);
    if (!(HasRoot(path) ? SetRoot(path) : SetRootFromProgram(IsSeparator(path[0])) && Append(path))) m_components.clear();
}

bool PathName::SetRoot(std::u16string_view path) {
    const bool isNetwork = IsSeparator(path[0]);
    m_components.emplace_back(isNetwork ? u"UNC" : std::u16string(1, towupper(path[0])));
    m_rootLength = isNetwork ? 3 : 1;   // server and share are as fixed as a drive
    return Append(path.substr(2)) && m_components.size() >= m_rootLength;
}

bool PathName::SetRootFromProgram(bool rootOnly) {
    const std::u16string program = host::Settings().programPath;
    if (!HasRoot(program) || !SetRoot(FolderOf(program))) return false;
    if (rootOnly) m_components.resize(m_rootLength);
    return true;
}

bool PathName::Append(std::u16string_view path) {
    while (!path.empty()) {
        const std::size_t length = std::min(path.find_first_of(SEPARATORS), path.size());
        const std::u16string_view component = path.substr(0, length);
        path.remove_prefix(std::min(length + 1, path.size()));
        if (component.empty() || component == u".") continue;
        if (component == u"..") {
            if (m_components.size() <= m_rootLength) return false;
            m_components.pop_back();
        } else {
            if (!IsFileName(component)) return false;
            m_components.emplace_back(component);
        }
    }
    return true;
}

std::u16string PathName::GetText() const { return IsValid() ? JoinComponents(m_components) : std::u16string(); }

std::string SpellFile(std::u16string_view path) {
    const PathName name(path);
    return name.IsValid() ? FileAsSpelled(name.GetComponents()) : std::string();
}

FileLocation LocateFile(std::u16string_view path) {
    const PathName name(path);
    if (!name.IsValid()) return {{}, {}, ERROR_INVALID_NAME};

    std::string asSpelled = FileAsSpelled(name.GetComponents());
    struct stat status;
    if (stat(asSpelled.c_str(), &status) == 0) return {std::move(asSpelled), name.GetText(), ERROR_SUCCESS, status};

    std::vector<std::u16string> components = name.GetComponents();
    // Mostly only the file is missing.
    std::string folder = asSpelled.substr(0, asSpelled.rfind('/'));
    std::optional<std::string> found = FindWithoutCase(folder, components.back());
    const bool folderFound = found.has_value();
    if (!folderFound) folder = RootFolder();
    for (std::size_t i = folderFound ? components.size() - 1 : 0; i < components.size(); ++i) {
        if (!folderFound) {
            found = Utf8FromUtf16(components[i]);
            if (!FileExists(folder + '/' + *found)) found = FindWithoutCase(folder, components[i]);
        }
        if (!found || found->empty()) {
            const bool onlyFileMissing = found && i + 1 == components.size() && !name.IsRoot();
            return {FileAsSpelled(components), JoinComponents(components), onlyFileMissing ? ERROR_FILE_NOT_FOUND : ERROR_PATH_NOT_FOUND};
        }
        components[i] = Utf16FromUtf8(*found);
        folder += '/' + *found;
    }
    if (stat(folder.c_str(), &status) != 0) return {folder, JoinComponents(components), ErrorFromErrno(errno)};
    return {folder, JoinComponents(components), ERROR_SUCCESS, status};
}

std::u16string SystemFile(std::u16string_view fileName) { return std::u16string(SYSTEM_FOLDER) + u'\\' + std::u16string(fileName); }

std::u16string FoldedFileName(std::u16string_view name) { return FoldName(HasFolder(name) ? LocateFile(name).name : std::u16string(name)); }

bool IsCalled(std::u16string_view foldedPath, std::u16string_view foldedName) {
    return foldedPath.ends_with(foldedName) && foldedName == (HasFolder(foldedName) ? foldedPath : FileNameOf(foldedPath));
}

bool HasFolder(std::u16string_view path) { return path.find_first_of(u"\\/:") != path.npos; }

std::u16string_view FolderOf(std::u16string_view path) {
    const std::size_t end = path.find_last_of(SEPARATORS);
    return end == path.npos ? std::u16string_view() : path.substr(0, end);
}

std::u16string_view FileNameOf(std::u16string_view path) { return path.substr(path.find_last_of(SEPARATORS) + 1); }

}   // namespace platform

std::string PlatformPath(std::u16string_view path) { return platform::LocateFile(path).file; }

DWORD GetFullPathNameW(const WCHAR* szPath, DWORD cchFull, WCHAR* szFull, WCHAR** pszFileName) {
    std::u16string full = platform::PathName(szPath).GetText();
    if (full.empty()) return platform::Fail(ERROR_INVALID_NAME);
    const bool namesFolder = platform::FileNameOf(szPath).empty();
    if (namesFolder && !full.ends_with(u'\\')) full += u'\\';
    const DWORD cch = platform::GiveText(full, szFull, cchFull);
    if (pszFileName && cch == full.size())
        *pszFileName = full.ends_with(u'\\') ? nullptr : szFull + full.size() - platform::FileNameOf(full).size();
    return cch;
}
