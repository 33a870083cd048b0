// Platform paths and the files behind them.
#pragma once
#include <sys/stat.h>
#include <string>
#include <string_view>
#include <vector>
#include "platform/base.h"

namespace platform {

// A path taken apart: "C:" or server and share come first, then the folders, then the file.
class PathName {
public:
    explicit PathName(std::u16string_view path);   // relative paths start at the program's folder

    bool IsValid() const { return !m_components.empty(); }
    bool IsRoot() const { return m_components.size() == m_rootLength; }
    const std::vector<std::u16string>& GetComponents() const { return m_components; }
    std::u16string GetText() const;

private:
    bool SetRoot(std::u16string_view path);
    bool SetRootFromProgram(bool rootOnly);
    bool Append(std::u16string_view path);   // false when the path is no path, or leads out of its root

    std::vector<std::u16string> m_components;
    std::size_t m_rootLength = 0;
};

struct FileLocation {
    std::string file;                // on this machine; components that don't exist keep the spelling asked for; empty for an invalid path
    std::u16string name;             // the platform path as the folders spell it
    DWORD dwError = ERROR_SUCCESS;   // ERROR_FILE_NOT_FOUND: only the last component is missing; ERROR_PATH_NOT_FOUND; ERROR_INVALID_NAME
    struct stat status = {};         // of a file or folder that exists

    bool Exists() const { return dwError == ERROR_SUCCESS; }
    bool MayBeCreated() const { return Exists() || dwError == ERROR_FILE_NOT_FOUND; }
};
FileLocation LocateFile(std::u16string_view path);
std::string SpellFile(std::u16string_view path);   // the file if all exists as it is spelled; nothing is looked up

inline constexpr std::u16string_view SYSTEM_FOLDER = u"C:\\Windows\\System32";
std::u16string SystemFile(std::u16string_view fileName);

std::u16string FoldedFileName(std::u16string_view name);   // a bare name stays one, anything else becomes a whole path
bool IsCalled(std::u16string_view foldedPath, std::u16string_view foldedName);   // a bare name means the file in any folder
bool HasFolder(std::u16string_view path);                                        // false for a bare file name
std::u16string_view FolderOf(std::u16string_view path);
std::u16string_view FileNameOf(std::u16string_view path);

}   // namespace platform
