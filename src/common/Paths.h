// Parts of the system's file paths.
#pragma once
#include <string_view>
#include "platform/types.h"

template<class Character>
SIZE_T GetFolderLength(std::basic_string_view<Character> path) {   // last separator included; 0 for a bare file name
    constexpr Character SEPARATORS[] = {'\\', '/', 0};
    return path.find_last_of(SEPARATORS) + 1;
}

inline std::u16string_view GetFolder(std::u16string_view path) { return path.substr(0, GetFolderLength(path)); }
inline std::u16string_view GetFileName(std::u16string_view path) { return path.substr(GetFolderLength(path)); }

// Names that come from a printer's data must not lead out of the driver's folder.
inline bool IsBareFileName(std::u16string_view name) {
    return !name.empty() && name != u"." && name != u".." && name.find_first_of(u"\\/:") == name.npos;
}
