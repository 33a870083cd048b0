#include "host/LoadedModule.h"
#include <filesystem>
#include <vector>
#include "host/PlatformText.h"

LoadedModule::LoadedModule(const std::u16string& path) : m_module(LoadLibraryW(path.c_str())) {
    const DWORD error = GetLastError();
    if (m_module) return;
    const bool exists = std::filesystem::exists(PlatformPath(path));
    throw PlatformError("Can't load " + ToUtf8(path), exists ? error : ERROR_FILE_NOT_FOUND);
}

std::string FileVersion(const std::u16string& path) {
    std::vector<BYTE> block(GetFileVersionInfoSizeW(path.c_str(), nullptr));
    void* value = nullptr;
    UINT size = 0;
    if (block.empty() || !GetFileVersionInfoW(path.c_str(), 0, static_cast<DWORD>(block.size()), block.data()) ||
        !VerQueryValueW(block.data(), u"\\", &value, &size))
        return "";
    const auto& info = *static_cast<const VS_FIXEDFILEINFO*>(value);
    char text[32];
    FormatA(text, sizeof text, "%d.%d.%d.%d", HIWORD(info.dwFileVersionMS), LOWORD(info.dwFileVersionMS), HIWORD(info.dwFileVersionLS),
            LOWORD(info.dwFileVersionLS));
    return text;
}
