// A discovery module without a network: the devices and their answers stand in QvDiscover.txt beside it.
#include <algorithm>
#include <fstream>
#include <sstream>
#include <string>
#include "platform/kernel.h"

#define EXPORTED extern "C" __attribute__((visibility("default")))

namespace {

HMODULE g_hModule = nullptr;

std::string GetTablePath() {
    WCHAR szPath[MAX_PATH] = {};
    GetModuleFileNameW(g_hModule, szPath, MAX_PATH);
    const std::u16string path = szPath;
    return PlatformPath(path.substr(0, path.rfind(u'\\') + 1) + u"QvDiscover.txt");
}

std::string ReadAnswer(const std::string& text) {
    return text.starts_with('#') ? std::string(1, static_cast<char>(std::stoi(text.substr(1)))) : text;
}

std::string FindAnswer(const std::string& address, const std::string& objectId) {
    std::ifstream table(GetTablePath());
    for (std::string line; std::getline(table, line);) {
        std::istringstream fields(line);
        std::string host, id, answer;
        if (!(fields >> host >> id) || host != address) continue;
        std::getline(fields >> std::ws, answer);
        if (id == "delay") Sleep(static_cast<DWORD>(std::stoul(answer)));
        if (id == objectId) return ReadAnswer(answer);
    }
    return {};
}

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD, void*) {
    g_hModule = hModule;
    return TRUE;
}

EXPORTED void GetSnmpRequest(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT, INT, INT, const char*,
                             const char*) try {
    const std::string answer = FindAnswer(szHost, szObjectId);
    StringCchCopyA(szAnswer, cbAnswer, answer.c_str());
} catch (const std::exception&) { OutputDebugStringA("QvDiscover.txt has a line that can't be read\n"); }
