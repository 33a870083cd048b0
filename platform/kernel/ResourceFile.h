// The compiled resources beside a module: "<module file name>.res".
#pragma once
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <variant>
#include <vector>
#include "platform/base.h"
#include "platform/kernel/Paths.h"

namespace platform {

struct Resource {
    LANGID language;
    DWORD cbData;
    const BYTE* pData;   // on a 4-byte boundary; lives as long as the resource file
};

class ResourceFile {
public:
    using Id = std::variant<WORD, std::u16string>;   // texts are folded

    explicit ResourceFile(std::string file) : m_file(std::move(file)) {}

    // In the user's language, else without language, else the first one. Null when there is none.
    const Resource* Find(const Id& type, const Id& name);

private:
    void Read();
    std::size_t ReadEntry(std::size_t start);   // where it ends; 0 when it is damaged

    std::string m_file;
    std::once_flag m_read;   // at the first question: many modules are never asked
    std::vector<BYTE> m_content;
    std::map<std::pair<Id, Id>, std::vector<Resource>> m_resources;
};

std::string ResourceFileOf(const FileLocation& module);   // whether it exists or not

}   // namespace platform
