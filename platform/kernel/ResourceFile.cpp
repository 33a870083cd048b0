/*
 * Parses a compiled resource file into a map from type and name to translations, and answers
 * lookups from it. The first Find runs Read behind the once flag; Read walks the content with
 * ReadEntry, which takes fields and ids through the bounds-checked helpers. Entries point straight
 * into m_content, so neither it nor the translation lists may change once Find has handed out a
 * pointer.
 */
#include "platform/kernel/ResourceFile.h"
#include <algorithm>
#include <cstring>
#include <fstream>
#include <optional>
#include "platform/host.h"
#include "platform/kernel/Paths.h"

namespace platform {
namespace {

struct EntryStart {
    DWORD cbData, cbHeader;
};
struct EntryEnd {   // the last bytes of the header, behind type and name
    DWORD dwDataVersion;
    WORD wFlags, wLanguage;
    DWORD dwVersion, dwCharacteristics;
};
constexpr WORD NUMBER_FOLLOWS = 0xFFFF;

// Rounds up to a multiple of 4: 5 gives (5 + 3) & ~3 = 8, while 8 stays 8.
std::size_t Aligned(std::size_t position) { return (position + 3) & ~std::size_t{3}; }

template<class T>
std::optional<T> Take(const std::vector<BYTE>& content, std::size_t& position, std::size_t end) {
    // The first test must come first: with position behind end, the unsigned difference would wrap
    // to a huge number.
    if (position > end || end - position < sizeof(T)) return {};
    T value;
    std::memcpy(&value, content.data() + position, sizeof(T));
    position += sizeof(T);
    return value;
}

std::optional<ResourceFile::Id> TakeId(const std::vector<BYTE>& content, std::size_t& position, std::size_t end) {
    std::u16string text;
    while (const auto unit = Take<WORD>(content, position, end)) {
        // Only as the first unit does 0xFFFF announce a number, held in the next WORD; later it is
        // a character like others.
        if (text.empty() && *unit == NUMBER_FOLLOWS) return Take<WORD>(content, position, end);
        if (!*unit) return FoldName(text);
        text += static_cast<WCHAR>(*unit);
    }
    return {};
}

}

std::string ResourceFileOf(const FileLocation& module) { return module.file + ".res"; }

void ResourceFile::Read() {
    std::ifstream file(m_file, std::ios::binary | std::ios::ate);
    if (!file) return;
    m_content.resize(file.tellg());
    file.seekg(0).read(reinterpret_cast<char*>(m_content.data()), m_content.size());
    for (std::size_t position = 0; position < m_content.size();) {
        position = ReadEntry(position);
        if (!position) return;   // what came before the damage stays usable
    }
}

std::size_t ResourceFile::ReadEntry(std::size_t start) {
    std::size_t position = start;
    const auto sizes = Take<EntryStart>(m_content, position, m_content.size());
    if (!sizes || sizes->cbHeader > m_content.size() - start || sizes->cbHeader < sizeof(EntryStart) + sizeof(EntryEnd)) return 0;
    const std::size_t dataStart = Aligned(start + sizes->cbHeader);
    if (dataStart > m_content.size() || sizes->cbData > m_content.size() - dataStart) return 0;

    // Counted back from the header's end, so padding behind the name doesn't matter. It also is
    // the limit that type and name may not cross.
    std::size_t tail = start + sizes->cbHeader - sizeof(EntryEnd);
    const auto type = TakeId(m_content, position, tail), name = TakeId(m_content, position, tail);
    const auto end = Take<EntryEnd>(m_content, tail, m_content.size());
    if (!type || !name || !end) return 0;
    m_resources[{*type, *name}].push_back({end->wLanguage, sizes->cbData, m_content.data() + dataStart});
    return Aligned(dataStart + sizes->cbData);
}

const Resource* ResourceFile::Find(const Id& type, const Id& name) {
    std::call_once(m_read, &ResourceFile::Read, this);
    const auto found = m_resources.find({type, name});
    if (found == m_resources.end()) return nullptr;
    const std::vector<Resource>& translations = found->second;
    for (const LANGID language : {host::Settings().userLanguage, LANGID{0}}) {
        const auto match =
            std::find_if(translations.begin(), translations.end(), [&](const Resource& r) { return r.language == language; });
        if (match != translations.end()) return &*match;
    }
    // There is a first one: a key enters the map only together with its first translation.
    return &translations.front();
}

}   // namespace platform
