#include "modeldata/ModelList.h"
#include <algorithm>
#include <string_view>
#include "common/Files.h"

DWORD ReadModelListLine(HANDLE hFile, char* szLine, DWORD cbLine) {
    if (!hFile || !szLine || !cbLine) return 0;
    DWORD cbRead = 0;
    if (!ReadFile(hFile, szLine, cbLine - 1, &cbRead, nullptr)) return 0;
    const SIZE_T nEnd = std::string_view(szLine, cbRead).find('\n');
    const bool bEnded = nEnd != std::string_view::npos;
    if (!bEnded && cbRead == cbLine - 1) return 0;
    const DWORD cbText = bEnded ? static_cast<DWORD>(nEnd) + 1 : cbRead;   // editors may leave the last line open
    SetFilePointer(hFile, static_cast<LONG>(cbText) - static_cast<LONG>(cbRead), nullptr, FILE_CURRENT);
    szLine[cbText] = 0;
    return cbText;
}

std::vector<std::string> SplitModelListLine(const char* szLine) {
    std::vector<std::string> fields;
    std::string_view line = szLine;
    line = line.substr(0, line.find_last_not_of("\r\n") + 1);
    while (!line.empty()) {
        const std::string_view field = line.substr(0, line.find_first_of(",\n"));
        if (!field.empty()) fields.emplace_back(field);
        line.remove_prefix(std::min(field.size() + 1, line.size()));
    }
    return fields;
}

template<class Test>
static std::vector<std::string> FindModel(const WCHAR* szListPath, Test test) {
    const FileHandle list = OpenForReading(szListPath);
    char szLine[256];
    while (list && ReadModelListLine(list.Get(), szLine, sizeof szLine)) {
        std::vector<std::string> fields = SplitModelListLine(szLine);
        if (fields.size() >= 2 && fields[0] == "S" && test(fields[1])) return fields;
    }
    return {};
}

std::vector<std::string> FindListedModel(const WCHAR* szListPath, const char* szModelName) {
    return FindModel(szListPath, [=](const std::string& name) { return name == szModelName; });
}

std::vector<std::string> FindModelNamedIn(const WCHAR* szListPath, const char* szText) {
    return FindModel(szListPath, [=](const std::string& name) { return std::string_view(szText).find(name) != std::string_view::npos; });
}

bool IsModelListed(const WCHAR* szListPath, const char* szModelName) { return !FindListedModel(szListPath, szModelName).empty(); }
