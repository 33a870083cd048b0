// The printer's own fonts. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "platform/base.h"

// Gives read access to a table of fonts: most calls take a font number and return one value, or a
// pointer to data, for that font. GetFontCount gives the bound for those numbers, so ask it first.
// The blocks come back as const pointers without a length, so the caller has to know their layout.
class CApiDeviceFonts {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;        // 0
    virtual DWORD GetFontCount() = 0;                                   // 1
    virtual const BYTE* GetFontRecord(DWORD dwFont) = 0;                // 2
    virtual const BYTE* GetFontMetrics(DWORD dwFont) = 0;               // 3
    // The number in such a name is not the slot: GetFontBlock3 is slot 4 and GetFontBlock14 is
    // slot 10.
    virtual const BYTE* GetFontBlock3(DWORD dwFont) = 0;                // 4
    virtual const WCHAR* GetStyleName(DWORD dwFont) = 0;                // 5
    virtual const WCHAR* GetFaceName(DWORD dwFont) = 0;                 // 6
    virtual const BYTE* GetFontBlock9(DWORD dwFont) = 0;                // 7
    virtual const char* GetFontTag(DWORD dwFont) = 0;                   // 8
    virtual WORD GetFontWord22(DWORD dwFont) = 0;                       // 9
    virtual const BYTE* GetFontBlock14(DWORD dwFont) = 0;               // 10
    virtual const BYTE* GetFontBlock16(DWORD dwFont) = 0;               // 11
    virtual WORD GetFontWord34(DWORD dwFont) = 0;                       // 12
    virtual const BYTE* GetFontBlock18(DWORD dwFont) = 0;               // 13
    virtual WORD GetFontBlock19Length(DWORD dwFont) = 0;                // 14
    virtual WORD GetFontWord42(DWORD dwFont) = 0;                       // 15
    // Points to WORDs, so element 3 begins at byte 6; the other blocks are byte pointers.
    virtual const WORD* GetFontBlock20(DWORD dwFont) = 0;               // 16
    virtual const BYTE* GetFontSharedBlock(DWORD dwFont) = 0;           // 17
    virtual BYTE GetPitchAndFamily(DWORD dwFont) = 0;                   // 18
    virtual WORD GetMaxFontWord42() = 0;                                // 19
    virtual WORD GetMaxSharedValue() = 0;                               // 20
    virtual const BYTE* GetFileBlock() = 0;                             // 21
    virtual BOOL IsDeviceFontSupported(CApiPrinterData* pUnused) = 0;   // 22
protected:
    ~CApiDeviceFonts() = default;
};
