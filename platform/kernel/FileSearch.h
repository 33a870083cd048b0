// The files that a pattern finds, taken down when the search begins.
#pragma once
#include <sys/stat.h>
#include <vector>
#include "platform/kernel/Handles.h"

namespace platform {

struct FoundFile {
    std::u16string name;
    struct stat status;
};

DWORD AttributesOf(const struct stat& status);

class FileSearch : public KernelObject {
public:
    explicit FileSearch(std::u16string_view pattern);   // "*" and "?" count in the last component

    const FoundFile* Next();   // null with the last error set when there is none left
    std::string Describe() const override { return "search " + Utf8FromUtf16(m_pattern); }

private:
    std::u16string m_pattern;
    std::vector<FoundFile> m_files;
    std::size_t m_next = 0;
    DWORD m_dwEndError = ERROR_FILE_NOT_FOUND;
};

}   // namespace platform
