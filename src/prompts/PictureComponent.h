// The maker's component that draws printers. It can be missing, incomplete or switched off on this computer.
#pragma once
#include "common/ModuleHandle.h"
#include "printerdata/CPrinterData.h"

class PictureComponent {
public:
    explicit PictureComponent(CPrinterData& printer);
    bool IsUsable() const { return m_bUsable; }   // only then may it be called

    // Its functions. The view is always its only one: null.
    void (*SetDataPath)(void* pView, const char* szFolder);
    void (*SetPicture)(void* pView, WORD wClass, WORD wGroup, DWORD dwInstalled, WORD wColour);
    void (*SetColor)(void* pView, DWORD dwIndex, COLORREF crColor);
    void (*SetOption)(void* pView, DWORD dwOption);
    void (*ShowLeftSide)(void* pView);
    void (*SetDistance)(void* pView, float fDistance);
    void (*SetHighlight)(void* pView, DWORD dwFormerParts, DWORD dwParts);
    void (*SetAlert)(HWND hwndDialog, WORD wAlert);
    void (*SetMotionID)(void* pView, DWORD dwMotionID);
    void (*SetCameraID)(void* pView, DWORD dwCameraID);
    void (*GetBitmapStream)(DWORD cx, DWORD cy, BYTE* pFile, DWORD* pcbFile);   // without room: only the size

private:
    bool Bind3DEntryPoints();

    const ModuleHandle m_hModule;
    bool m_bUsable = false;
};
