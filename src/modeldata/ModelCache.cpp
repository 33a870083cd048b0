/*
 * Gets a model from its XML description or from a compiled file, and avoids compiling again by a
 * cache on two levels. LoadModel chooses the way; LoadDescribedModel asks ReadSharedCache, which
 * looks in g_knownModels and then in the cache file, and compiles when neither has the model. The
 * cache file counts only together with its seal, which IsMadeFrom compares with the block and the
 * description. WriteSealedCache writes both files and drops the known model. g_knownModels is
 * shared by the whole process and does its own locking.
 */
#include "modeldata/ModelCache.h"
#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <mutex>
#include <numeric>
#include <optional>
#include <string>
#include "common/Bytes.h"
#include "common/Clock.h"
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/Paths.h"
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelBlock.h"
#include "platform/shell.h"

namespace {
using Block = std::vector<BYTE>;

inline const HANDLE DEFAULT_USER = INVALID_HANDLE_VALUE;   // whose folder every user and service shares

// Empty when the system has no such folder. Who only reads there finds out by himself whether it exists yet.
std::u16string GetCacheFolder(int nFlag = CSIDL_FLAG_DONT_VERIFY) {
    WCHAR szFolder[MAX_PATH];
    if (FAILED(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA | nFlag, DEFAULT_USER, 0, szFolder))) return {};
    return szFolder + std::u16string(u"\\Velmora");
}

// A path that ends in Ab.v2.xml gives AB.V2.bin, as only the last dot starts the extension.
// Descriptions of one name in different folders share a cache file, so the name alone doesn't tell
// what a cache was made from.
std::u16string GetCacheName(std::u16string_view description) {
    description = GetFileName(description);
    std::u16string name(description.substr(0, description.rfind(u'.')));
    _wcsupr(name.data());
    return name + u".bin";
}

std::u16string GetCachePath(const WCHAR* szDescription) {
    const std::u16string folder = GetCacheFolder();
    return folder.empty() ? folder : folder + u'\\' + GetCacheName(szDescription);
}

bool IsGoodBlock(std::span<const BYTE> block) {
    const ModelBlock records({const_cast<BYTE*>(block.data()), block.size()});
    return records.IsWhole() && records.Find(MD_KIND_BASE, 0);
}

// Which bytes a file had. Every process adds them up once for each model, so four words at a time are taken in.
struct Checksum {
    ULONGLONG cbFile, ullSum;
    bool operator==(const Checksum&) const = default;
};

// Takes 32 bytes a round, each word into a sum of its own, and folds the four sums in order at the
// end. Of 70 bytes, 64 go in whole and the last 6 are filled up with 26 zeros; cbFile keeps such a
// file apart from one that really ends in those zeros.
Checksum MakeChecksum(std::span<const BYTE> bytes) {
    constexpr ULONGLONG FACTOR = 0x9E3779B97F4A7C15;
    const auto mix = [](ULONGLONG ullSum, ULONGLONG ullWord) {   // no two words give the same
        // This holds while FACTOR is odd: for a given sum the XOR, the multiplication modulo 2^64
        // and the shifted XOR can each be undone.
        ullSum = (ullSum ^ ullWord) * FACTOR;
        return ullSum ^ ullSum >> 32;
    };
    using Words = std::array<ULONGLONG, 4>;
    Words sums{1, 2, 3, 4};
    const auto add = [&](const BYTE* pWords) {
        Words words;
        std::memcpy(words.data(), pWords, sizeof words);
        for (SIZE_T n = 0; n < sums.size(); ++n) sums[n] = mix(sums[n], words[n]);
    };
    const SIZE_T cbWhole = bytes.size() - bytes.size() % sizeof(Words);
    for (SIZE_T nStart = 0; nStart < cbWhole; nStart += sizeof(Words)) add(bytes.data() + nStart);
    std::array<BYTE, sizeof(Words)> last{};
    std::ranges::copy(bytes.subspan(cbWhole), last.begin());
    if (cbWhole < bytes.size()) add(last.data());
    return {bytes.size(), std::accumulate(sums.begin() + 1, sums.end(), sums[0], mix)};
}

std::optional<Checksum> ReadChecksum(const WCHAR* szPath) {
    Block file;
    return ReadFileBytes(szPath, &file) ? std::optional(MakeChecksum(file)) : std::nullopt;
}

// As long as it stays the same, so does the file: whoever writes to it, even with an old date, changes the second time.
struct FileState {
    LONGLONG llWritten, llChanged;
    bool operator==(const FileState&) const = default;
};

// None where files don't keep the second time, nor for one that has just changed: what is written to it next may get the same times.
std::optional<FileState> GetFileState(const WCHAR* szPath) {
    // This is 50 ms in units of 100 ns. A change 30 ms ago is 300,000 units old and gives no
    // state. Neither does a time in the future, as the difference is negative.
    constexpr LONGLONG LONGEST_TICK = 50 * 10'000;
    FILE_BASIC_INFO facts;
    if (!GetFileFacts(szPath, &facts)) return {};
    const LONGLONG llNow = static_cast<LONGLONG>(GetSystemTicks());
    if (!facts.ChangeTime || llNow - facts.ChangeTime < LONGEST_TICK) return {};
    return FileState{facts.LastWriteTime, facts.ChangeTime};
}

// Lies beside the cache, whose own form other programs know, and tells what it was made from.
struct Seal {
    // Stored as raw bytes: the members are eight-byte numbers throughout, so no padding gets into
    // the file. ReadSeal tests nothing but the size, so a field with a new meaning at the same
    // size would make old seals be misread.
    Checksum description, block, path;   // of several descriptions with one name, the path tells whose state it is
    FileState described;
};
std::u16string GetSealPath(const std::u16string& cachePath) { return cachePath + u".seal"; }

bool WriteSeal(const std::u16string& cachePath, const Seal& seal) {
    return ReplaceFileBytes(GetSealPath(cachePath).c_str(), {AsBytes(seal)});
}

std::optional<Seal> ReadSeal(const std::u16string& cachePath) {
    Block stored;
    Seal seal;
    if (!ReadFileBytes(GetSealPath(cachePath).c_str(), &stored) || stored.size() != sizeof seal) return {};
    std::memcpy(&seal, stored.data(), sizeof seal);
    return seal;
}

Checksum MakePathChecksum(std::u16string_view path) {
    return MakeChecksum({reinterpret_cast<const BYTE*>(path.data()), path.size() * sizeof(WCHAR)});
}

// The description itself is read only when it may have changed since the last time.
bool IsMadeFrom(const WCHAR* szDescription, const std::optional<FileState>& described, std::span<const BYTE> block,
                const std::u16string& cachePath) {
    std::optional<Seal> seal = ReadSeal(cachePath);
    // Cache and seal are written one after the other, so the seal has to show that it belongs to
    // this very block.
    if (!seal || seal->block != MakeChecksum(block)) return false;
    const Checksum path = MakePathChecksum(szDescription);
    // The quick way. It isn't taken for a seal fresh from WriteSealedCache, whose times are 0,
    // because GetFileState gives no state with a change time of 0. The first reader therefore
    // compares the contents and fills the state in.
    if (described && seal->described == *described && seal->path == path) return true;
    // A description that can't be read has no checksum and so differs from the sealed one.
    if (ReadChecksum(szDescription) != seal->description) return false;
    if (!described) return true;
    seal->path = path;
    seal->described = *described;
    WriteSeal(cachePath, *seal);   // who may not write it reads the description each time
    return true;
}

// The models that this process has read, for the printers that it meets next.
class KnownModels {
public:
    struct Model {
        std::u16string description;
        FileState described;
        SharedModel pModel;
    };

    // Null when the description has changed since.
    SharedModel Find(const WCHAR* szDescription, const std::optional<FileState>& described) {
        const std::lock_guard lock(m_cs);
        const auto found = std::ranges::find(m_models, szDescription, &Model::description);
        // An empty described equals no stored state, so a file whose state is unknown isn't
        // answered from here.
        return found != m_models.end() && described == found->described ? found->pModel : nullptr;
    }

    void Add(Model model) {
        // Comes before the lock, since Forget takes the same mutex and one thread can't lock it
        // twice.
        Forget(model.description);
        const std::lock_guard lock(m_cs);
        // Drops the model added first. Whoever still holds it keeps it alive through his own
        // pointer.
        if (m_models.size() == MOST_MODELS) m_models.erase(m_models.begin());
        m_models.push_back(std::move(model));
    }

    void Forget(std::u16string_view description) {
        const std::lock_guard lock(m_cs);
        std::erase_if(m_models, [&](const Model& known) { return known.description == description; });
    }

private:
    static constexpr SIZE_T MOST_MODELS = 12;
    std::mutex m_cs;
    std::vector<Model> m_models;
};
KnownModels g_knownModels;

Block Compile(const WCHAR* szDescription) {
    CXMLParser parser;
    BYTE* pBlock = nullptr;
    DWORD cbBlock = 0;
    // Zero from LoadXMLFile means success, while the other two calls return true for it.
    if (parser.LoadXMLFile(szDescription) != 0 || !parser.CompileModelData() || !parser.GetCompiledData(&pBlock, &cbBlock, nullptr))
        return {};
    // Takes over the block from the parser, so that it is freed even when the copy below throws.
    const std::unique_ptr<BYTE[]> owner(pBlock);
    return Block(pBlock, pBlock + cbBlock);
}

bool WriteSealedCache(const char* szClass, const WCHAR* szDescription, const std::optional<Checksum>& description,
                      std::span<const BYTE> block) {
    const CTraceScope trace((szClass + std::string("::WriteModelDataFile()")).c_str());
    // Done before anything can fail, so that the next reader goes back to the files.
    g_knownModels.Forget(szDescription);
    const std::u16string folder = GetCacheFolder(CSIDL_FLAG_CREATE);
    if (folder.empty() || !description) return false;
    if (!CreateDirectoryW(folder.c_str(), nullptr) && GetLastError() != ERROR_ALREADY_EXISTS)
        DebugLogPrint("%s::WriteModelDataFile() : Cannot create directory", szClass);
    const DWORD cbBlock = static_cast<DWORD>(block.size());
    const std::u16string path = GetCachePath(szDescription);
    // The cache goes first. Until the new seal is there, the old one doesn't match a changed block
    // and readers refuse the pair.
    if (ReplaceFileBytes(path.c_str(), {AsBytes(cbBlock), block}) && WriteSeal(path, {*description, MakeChecksum(block), {}, {}}))
        return true;
    DebugLogPrint("%s::WriteModelDataFile - Failed to write data to file : (%d)\n", szClass, GetLastError());
    return false;
}

SharedModel ReadSharedCache(const char* szClass, const WCHAR* szDescription) {
    const CTraceScope trace((szClass + std::string("::ReadModelDataFile()")).c_str());
    const std::optional<FileState> described = GetFileState(szDescription);   // before anything is read: it may change meanwhile
    if (SharedModel pKnown = g_knownModels.Find(szDescription, described)) return pKnown;
    const std::u16string path = GetCachePath(szDescription);
    Block file;
    if (path.empty()) return {};
    if (!ReadFileBytes(path.c_str(), &file)) {
        DebugLogPrint("%s::ReadModelDataFile(): Error #%d - File does not exist\n", szClass, GetLastError());
        return {};
    }
    DWORD cbBlock = 0;
    if (file.size() >= sizeof cbBlock) std::memcpy(&cbBlock, file.data(), sizeof cbBlock);
    // The file is a DWORD with the length and then exactly that many bytes. A file of less than 4
    // bytes leaves cbBlock at 0 and is refused before the subtraction could wrap.
    if (!cbBlock || cbBlock != file.size() - sizeof cbBlock) {
        DebugLogPrint("%s::ReadModelDataFile(): Error #%d - Could not get the file size [UU]\n", szClass, ERROR_INVALID_DATA);
        return {};
    }
    file.erase(file.begin(), file.begin() + sizeof cbBlock);
    if (!IsGoodBlock(file) || !IsMadeFrom(szDescription, described, file, path)) return {};
    const auto pModel = std::make_shared<const LoadedModel>(std::move(file));
    if (described) g_knownModels.Add({szDescription, *described, pModel});
    return pModel;
}

SharedModel LoadDescribedModel(const char* szClass, const WCHAR* szDescription) {
    if (SharedModel pCached = ReadSharedCache(szClass, szDescription)) return pCached;
    const std::optional<Checksum> description = ReadChecksum(szDescription);   // before: it may be replaced while it is compiled
    SharedModel pModel = LoadedModel::Make(Compile(szDescription));
    // The result is ignored: the model serves even if the cache can't be written. The data include
    // a resolution that LoadedModel may have added, so it isn't added a second time on reading.
    if (pModel) WriteSealedCache(szClass, szDescription, description, pModel->GetData());
    return pModel;
}

Block CopyData(const SharedModel& pModel) { return pModel ? pModel->GetData() : Block(); }
}

bool IsModelDescription(const WCHAR* szPath) {
    std::u16string path(szPath);
    return wcsstr(_wcsupr(path.data()), u".XML") != nullptr;
}

std::vector<BYTE> ReadCompiledModel(const WCHAR* szPath) {
    constexpr SIZE_T HEADER_SIZE = 16, LANGUAGE_SIZE = 32;
    constexpr std::string_view LANGUAGE_MARK = "*Lang";
    Block file;
    if (!ReadFileBytes(szPath, &file)) return {};
    const bool bLanguage = std::string_view(reinterpret_cast<const char*>(file.data()), file.size()).starts_with(LANGUAGE_MARK);
    // Skips 16 bytes, or 48 when the file starts with the mark. A file with nothing behind them
    // gives an empty block, for which LoadedModel::Make returns null.
    const SIZE_T cbSkip = HEADER_SIZE + (bLanguage ? LANGUAGE_SIZE : 0);
    return file.size() > cbSkip ? Block(file.begin() + cbSkip, file.end()) : Block();
}

SharedModel LoadModel(const char* szClass, const WCHAR* szPath) {
    return IsModelDescription(szPath) ? LoadDescribedModel(szClass, szPath) : LoadedModel::Make(ReadCompiledModel(szPath));
}

std::vector<BYTE> LoadModelDescription(const char* szClass, const WCHAR* szDescription) {
    return CopyData(LoadDescribedModel(szClass, szDescription));
}

std::vector<BYTE> ReadModelCache(const char* szClass, const WCHAR* szDescription) {
    return CopyData(ReadSharedCache(szClass, szDescription));
}

bool WriteModelCache(const char* szClass, const WCHAR* szDescription, std::span<const BYTE> block) {
    return WriteSealedCache(szClass, szDescription, ReadChecksum(szDescription), block);
}

// The seal goes first: a cache left over without one isn't accepted by IsMadeFrom. A cache that
// wasn't there counts as deleted.
bool DeleteModelCache(const WCHAR* szDescription) {
    g_knownModels.Forget(szDescription);
    const std::u16string path = GetCachePath(szDescription);
    if (!path.empty()) DeleteFileW(GetSealPath(path).c_str());
    return path.empty() || DeleteFileW(path.c_str()) || GetLastError() == ERROR_FILE_NOT_FOUND || GetLastError() == ERROR_PATH_NOT_FOUND;
}
