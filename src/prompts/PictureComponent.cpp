#include "prompts/PictureComponent.h"
#include <algorithm>
#include "api/CApiModuleMgr.h"
#include "common/SharedSettings.h"
#include "modeldata/ModelTests.h"

namespace {

constexpr DWORD PLAIN_BITMAPS = 2;   // of "Show3D"

bool IsShown() {
    const std::optional<DWORD> shown = ReadSharedSetting(u"Show3D");
    return shown ? *shown != 0 : ReadSharedSetting(u"Disable3D").value_or(0) != 1;
}

HMODULE Load(CPrinterData& printer) {
    constexpr DWORD OLDER_COMPONENT = 1;
    CApiModuleMgr* const pModuleMgr = printer.GetModuleMgr();
    if (!pModuleMgr || IsUniversalDriverName(printer.GetDriverName())) return nullptr;
    const bool bOlder = ReadSharedSetting(u"PW3D_DLL") == OLDER_COMPONENT;
    const WCHAR* const szName = pModuleMgr->GetModNameW(bOlder ? u"QV3D60_%s.dll" : u"QV3M60_%s.dll");
    return LoadLibraryW((std::u16string(printer.GetDriverDirectory()) + szName).c_str());
}

}   // namespace

PictureComponent::PictureComponent(CPrinterData& printer) : m_hModule(Load(printer)) {
    if (!m_hModule) return;
    if (const auto pfnCheck = FindExport<DWORD (*)(const WCHAR*)>(m_hModule, "PW3Da_CheckDisplayDriver"))
        pfnCheck(printer.GetDriverDirectory());
    m_bUsable = IsShown() && Bind3DEntryPoints();
}

// Versions that lack a function are too old, also when the function isn't called.
bool PictureComponent::Bind3DEntryPoints() {
    const auto find = [this](const char* szName, auto& pfn) {
        pfn = FindExport<std::remove_reference_t<decltype(pfn)>>(m_hModule, szName);
        return pfn != nullptr;
    };
    void (*pfnCreateBmp)(DWORD) = nullptr;
    const bool bComplete =
        std::ranges::all_of(
            std::initializer_list<const char*>{"PW3Da_Create", "PW3Da_SetMotionIDS", "PW3Da_GetMotionID", "PW3Da_GetCameraID"},
            [this](const char* szName) { return GetProcAddress(m_hModule.get(), szName) != nullptr; }) &&
        find("PW3Da_SetPicture", SetPicture) && find("PW3Da_SetHighlight", SetHighlight) && find("PW3Da_SetColor", SetColor) &&
        find("PW3Da_SetOption", SetOption) && find("PW3Da_ShowLeftSide", ShowLeftSide) && find("PW3Da_SetDistance", SetDistance) &&
        find("PW3Da_GetBitmapStream", GetBitmapStream) && find("PW3Da_CreateBmp", pfnCreateBmp) && find("PW3Da_SetDataPath", SetDataPath) &&
        find("PW3Da_SetAlert", SetAlert) && find("PW3Da_SetMotionID", SetMotionID) && find("PW3Da_SetCameraID", SetCameraID);
    if (bComplete) pfnCreateBmp(ReadSharedSetting(u"Show3D") == PLAIN_BITMAPS ? 1 : 2);
    return bComplete;
}
