// The rendering side that feature sets draw on. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "platform/base.h"

// Fixes the memory layout of the records and function tables through which a feature set draws.
// Control starts at CApiFeatureSetOwner, which hands out the device, the draw target and the
// drawing context, and creates bitmaps, brushes, paths and clips. A caller sets such objects up,
// puts their addresses and the geometry into a record, and passes that record to a draw method of
// CApiRenderDevice or CApiRenderTarget. The addresses in a record are plain pointers that own
// nothing, so the objects have to stay alive for the call.
struct BITMAPINFOHEADER;

// Reached through the const pointer from GetTransform, so a feature set reads it and doesn't
// change it.
struct PACKED RENDER_TRANSFORM {
    DWORD dwFlags;   // 1 scale and offset, 2 offset only, 4 quarter turn
    // Look at dwFlags before using this: with value 2 just the offsets count, and the scale takes
    // no part.
    float fScale;
    // These 8 bytes keep xOffset at byte 16; without them both offsets would be read from the
    // wrong place.
    DWORD adwUnused[2];
    LONG xOffset, yOffset;
};

// Carries a brush, a clip and a path together with a rectangle. The four pointers fill bytes 0 to
// 31, rc follows at 32 and the mixes start at 48. The same record fits DrawRecord of the device
// and of the target.
struct PACKED RENDER_DRAW_RECORD {
    // The drawing context has the same type as an ordinary bitmap, so the compiler can't tell the
    // two apart if they are mixed up.
    CApiRenderBitmap* pContext;
    CApiRenderBrush* pBrush;
    CApiRenderClip* pClip;
    CApiRenderPath* pPath;
    RECT rc;
    // The struct has no default values: a local record declared without an initialiser holds
    // leftover bytes here. Starting from an empty initialiser, = {}, clears this field and the
    // rest.
    DWORD dwMix1, dwMix2, dwOptions, dwZero;
};

// Draws one bitmap into a context. Beside the source it names a clip, the size of the bitmap and a
// separate position and size for the result, so the two sizes are independent fields.
struct PACKED RENDER_BITMAP_RECORD {
    CApiRenderBitmap* pBitmap;
    // Source and destination share one type; swapping these two pointers compiles without a
    // warning.
    CApiRenderBitmap* pContext;
    // Holds bytes 16 to 31, so that pClip starts at 32. The abZero arrays are part of the layout
    // and need clearing by whoever fills the record.
    BYTE abZero1[16];
    CApiRenderClip* pClip;
    BYTE abZero2[8];
    DWORD cxBitmap, cyBitmap;
    // Signed, unlike cxBitmap and cyBitmap. Comparing the two kinds directly turns a negative
    // value into a huge one: -1 becomes 4294967295.
    LONG x, y, cx, cy;
    BYTE abZero3[20];
    // Starts at byte 92, after 72 bytes up to the end of cy and 20 of abZero3. The pair ends at
    // 100, and abZero4 fills the record up to 120.
    DWORD dwValue1, dwValue2;
    BYTE abZero4[20];
};

// Has a context and a size but no pointer to a source bitmap, brush, clip or path. As in
// RENDER_BITMAP_RECORD, pContext lies at byte 8 and cxBitmap at 48, yet the fields after them
// differ, so one record can't stand in for the other.
struct PACKED RENDER_PAGE_RECORD {
    // Has the same type as the result of GetPageValue. It is 64 bits wide; a narrower field would
    // move pContext away from byte 8.
    ULONGLONG ullPageValue;
    CApiRenderBitmap* pContext;
    BYTE abZero1[32];
    DWORD cxBitmap, cyBitmap;
    BYTE abZero2[16];
    // In GDI this code is SRCCOPY, which copies the source over the destination unchanged. It lies
    // at byte 72.
    DWORD dwRop;   // 0x00CC0020
    BYTE abZero3[12];
};

// The sums hold with 8-byte pointers: a draw record is 4 * 8 + 16 + 4 * 4 = 64. A build with
// 4-byte pointers would get 48 and stop here. Sizes alone are compared, so after exchanging two
// fields of equal size the offsets have to be checked by hand.
static_assert(sizeof(RENDER_TRANSFORM) == 24 && sizeof(RENDER_DRAW_RECORD) == 64 && sizeof(RENDER_BITMAP_RECORD) == 120 &&
              sizeof(RENDER_PAGE_RECORD) == 88);

// The starting point for a feature set. A virtual call finds its function by position: with 8-byte
// entries slot n lies 8 * n bytes into the table, so GetDevice in slot 15 is at byte 120. The pure
// methods have to be overridden before an implementation can be created, while the Reserved ones
// may be left alone.
class CApiFeatureSetOwner {
public:
    // Placeholders keep the later methods in their slots, and the number in the name makes each
    // one distinct, since a class can't declare the same signature twice. To give such a slot a
    // real method, replace the line where it stands. An override elsewhere that still uses the old
    // name would then no longer fill the slot.
    virtual DWORD Reserved0() { return 0; }                           // 0
    // The length is passed apart from the data and counted in bytes, so the data may contain zero
    // bytes and needs no terminator.
    virtual DWORD WriteRaw(const void* pData, DWORD cbData) = 0;      // 1
    virtual const DWORD* GetDeviceRecord() = 0;                       // 2
    virtual DWORD Reserved3() { return 0; }                           // 3
    virtual DWORD Reserved4() { return 0; }                           // 4
    virtual const WCHAR* GetOwnerText() = 0;                          // 5
    virtual DWORD Reserved6() { return 0; }                           // 6
    virtual DWORD Reserved7() { return 0; }                           // 7
    virtual DWORD Reserved8() { return 0; }                           // 8
    virtual DWORD Reserved9() { return 0; }                           // 9
    // The result points to const data and comes without a size; RENDER_TRANSFORM with its 24 bytes
    // is what both sides have to agree on.
    virtual const RENDER_TRANSFORM* GetTransform() = 0;               // 10
    virtual DWORD Reserved11() { return 0; }                          // 11
    virtual DWORD Reserved12() { return 0; }                          // 12
    virtual DWORD Reserved13() { return 0; }                          // 13
    virtual DWORD Reserved14() { return 0; }                          // 14
    virtual CApiRenderDevice* GetDevice() = 0;                        // 15
    virtual CApiRenderTarget* GetDrawTarget() = 0;                    // 16
    virtual CApiPrinterData* GetPrinterData() = 0;                    // 17
    virtual DWORD Reserved18() { return 0; }                          // 18
    virtual DWORD Reserved19() { return 0; }                          // 19
    virtual DWORD Reserved20() { return 0; }                          // 20
    virtual ULONGLONG GetPageValue() = 0;                             // 21
    virtual DWORD Reserved22() { return 0; }                          // 22
    // The result has the type that the pContext fields and SetBrushContext take.
    virtual CApiRenderBitmap* GetDrawContext() = 0;                   // 23
    virtual DWORD Reserved24() { return 0; }                          // 24
    virtual DWORD Reserved25() { return 0; }                          // 25
    virtual DWORD Reserved26() { return 0; }                          // 26
    virtual DWORD Reserved27() { return 0; }                          // 27
    virtual DWORD Reserved28() { return 0; }                          // 28
    // The create methods return raw pointers. Their classes have ScalarDeletingDestructor in slot
    // 0, so an ApiPtr can hold the result and have the module that made it destroy it; a plain
    // delete doesn't compile.
    virtual CApiRenderBitmap* CreateBitmap(void* pNull) = 0;          // 29
    virtual CApiRenderBrush* CreateBrush(void* pNull) = 0;            // 30
    virtual DWORD Reserved31() { return 0; }                          // 31
    virtual CApiRenderPath* CreatePath(void* pNull) = 0;              // 32
    virtual DWORD Reserved33() { return 0; }                          // 33
    virtual CApiRenderClip* CreateClip(void* pNull) = 0;              // 34
    virtual DWORD Reserved35() { return 0; }                          // 35
    virtual DWORD Reserved36() { return 0; }                          // 36
    virtual DWORD Reserved37() { return 0; }                          // 37
    virtual DWORD Reserved38() { return 0; }                          // 38
    virtual void DevModeChanged() = 0;                                // 39
    // No buffer size is passed, so the callee can't check it: the caller has to provide enough
    // room for the data that dwDataID selects.
    virtual DWORD GetStoredData(DWORD dwDataID, void* pBuffer) = 0;   // 40
protected:
    // Being protected, it stops a delete through this interface at compile time. Being
    // non-virtual, it adds no entry to the table. There is no ScalarDeletingDestructor either, so
    // ApiPtr can't destroy an owner: a feature set just borrows it.
    ~CApiFeatureSetOwner() = default;
};

// Takes page boundaries and all three kinds of draw record. Its draw methods have a leading DWORD
// that those of CApiRenderTarget lack, so a call can't be moved from one to the other without
// changing its arguments.
class CApiRenderDevice {
public:
    virtual DWORD Reserved0() { return 0; }                                                              // 0
    virtual DWORD Reserved1() { return 0; }                                                              // 1
    virtual DWORD Reserved2() { return 0; }                                                              // 2
    virtual DWORD Reserved3() { return 0; }                                                              // 3
    virtual DWORD Reserved4() { return 0; }                                                              // 4
    virtual DWORD Reserved5() { return 0; }                                                              // 5
    // Slots 6 and 7 share one signature, so exchanging them would still compile and link, but
    // would end a page where one should begin.
    virtual void BeginPage(DWORD dwOne, DWORD dwZero) = 0;                                               // 6
    virtual void EndPage(DWORD dwOne, DWORD dwZero) = 0;                                                 // 7
    virtual DWORD Reserved8() { return 0; }                                                              // 8
    virtual DWORD Reserved9() { return 0; }                                                              // 9
    // The draw methods return nothing, so a caller gets no sign of failure from the call itself.
    virtual void DrawBitmapRecord(DWORD dwOne, const RENDER_BITMAP_RECORD* pRecord, DWORD dwZero) = 0;   // 10
    virtual void DrawPageRecord(DWORD dwOne, const RENDER_PAGE_RECORD* pRecord) = 0;                     // 11
    virtual DWORD Reserved12() { return 0; }                                                             // 12
    virtual DWORD Reserved13() { return 0; }                                                             // 13
    virtual DWORD Reserved14() { return 0; }                                                             // 14
    virtual void DrawRecord(DWORD dwOne, const RENDER_DRAW_RECORD* pRecord) = 0;                         // 15
    virtual DWORD Reserved16() { return 0; }                                                             // 16
    virtual DWORD Reserved17() { return 0; }                                                             // 17
    virtual DWORD Reserved18() { return 0; }                                                             // 18
    virtual DWORD Reserved19() { return 0; }                                                             // 19
    virtual DWORD Reserved20() { return 0; }                                                             // 20
    virtual DWORD Reserved21() { return 0; }                                                             // 21
    virtual DWORD Reserved22() { return 0; }                                                             // 22
    virtual DWORD Reserved23() { return 0; }                                                             // 23
    virtual DWORD Reserved24() { return 0; }                                                             // 24
    virtual DWORD Reserved25() { return 0; }                                                             // 25
    virtual DWORD Reserved26() { return 0; }                                                             // 26
    virtual DWORD Reserved27() { return 0; }                                                             // 27
    virtual DWORD Reserved28() { return 0; }                                                             // 28
    virtual DWORD Reserved29() { return 0; }                                                             // 29
    virtual DWORD Reserved30() { return 0; }                                                             // 30
    virtual DWORD Reserved31() { return 0; }                                                             // 31
    virtual DWORD Reserved32() { return 0; }                                                             // 32
    virtual DWORD Reserved33() { return 0; }                                                             // 33
    virtual DWORD Reserved34() { return 0; }                                                             // 34
    // The 19 placeholders from slot 16 to 34 bring this to byte 35 * 8 = 280 of the table.
    virtual BYTE GetDeviceByte() = 0;                                                                    // 35
    // The result is a single byte and has to stay declared so: on x64 the upper bits of the return
    // register are undefined for a BYTE, and reading it as a DWORD could make a zero look like a
    // nonzero value.
    virtual BYTE IsDrawingEnabled() = 0;                                                                 // 36
    virtual void EndDrawing() = 0;                                                                       // 37
protected:
    ~CApiRenderDevice() = default;
};

// A second way to draw the bitmap and draw records, with no method for page records or page
// boundaries. Equal method names don't mean equal slots: DrawBitmapRecord is 7 here and 10 in the
// device, DrawRecord is 11 here and 15 there.
class CApiRenderTarget {
public:
    virtual DWORD Reserved0() { return 0; }                                                 // 0
    virtual DWORD Reserved1() { return 0; }                                                 // 1
    virtual DWORD Reserved2() { return 0; }                                                 // 2
    virtual DWORD Reserved3() { return 0; }                                                 // 3
    virtual DWORD Reserved4() { return 0; }                                                 // 4
    virtual DWORD Reserved5() { return 0; }                                                 // 5
    virtual DWORD Reserved6() { return 0; }                                                 // 6
    virtual void DrawBitmapRecord(const RENDER_BITMAP_RECORD* pRecord, DWORD dwZero) = 0;   // 7
    virtual DWORD Reserved8() { return 0; }                                                 // 8
    virtual DWORD Reserved9() { return 0; }                                                 // 9
    virtual DWORD Reserved10() { return 0; }                                                // 10
    virtual void DrawRecord(const RENDER_DRAW_RECORD* pRecord) = 0;                         // 11
protected:
    ~CApiRenderTarget() = default;
};

// Serves both as a source of pixels and as the drawing context of the records. CreateBitmap of the
// owner makes one, and slot 0 destroys it.
class CApiRenderBitmap {
public:
    // Stands in for a C++ destructor, whose place in the table depends on the compiler. ApiDelete
    // passes 1; in a body built on DestroyApiObject, bit 0 then frees the memory too, while 0
    // would run the destructor and leave the memory allocated. After a call with 1 the pointer
    // must not be used again.
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;               // 0
    virtual void Clear() = 0;                                                  // 1
    virtual DWORD Reserved2() { return 0; }                                    // 2
    virtual DWORD Reserved3() { return 0; }                                    // 3
    virtual DWORD Reserved4() { return 0; }                                    // 4
    virtual DWORD Reserved5() { return 0; }                                    // 5
    // BITMAPINFOHEADER is just declared in this header, which is enough for a pointer; code that
    // reads its fields has to include the definition. The result isn't const, so a caller can also
    // change them.
    virtual BITMAPINFOHEADER* GetInfoHeader() = 0;                             // 6
    virtual DWORD Reserved7() { return 0; }                                    // 7
    // Comes as an untyped pointer without a length, so the extent has to be known from elsewhere
    // before reading or writing.
    virtual void* GetBits() = 0;                                               // 8
    virtual DWORD Reserved9() { return 0; }                                    // 9
    virtual DWORD Reserved10() { return 0; }                                   // 10
    virtual DWORD Reserved11() { return 0; }                                   // 11
    // Takes the source as const together with its length in bytes, unlike GetBits, which gives
    // direct access.
    virtual void SetBits(const void* pBits, DWORD cbBits, DWORD dwZero) = 0;   // 12
protected:
    ~CApiRenderBitmap() = default;
};

// Gives access to its colour and pattern as plain DWORD pointers. A caller changes them by writing
// through these pointers, while the context, the pattern's shape and a reset go through methods.
class CApiRenderBrush {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                   // 0
    virtual DWORD Reserved1() { return 0; }                                                        // 1
    // The pointer is writable and carries no count; the same goes for GetPatternColour and
    // GetPatternRows, so staying within the data is up to the caller.
    virtual DWORD* GetColourData() = 0;                                                            // 2
    virtual DWORD Reserved3() { return 0; }                                                        // 3
    virtual DWORD Reserved4() { return 0; }                                                        // 4
    virtual DWORD Reserved5() { return 0; }                                                        // 5
    virtual DWORD Reserved6() { return 0; }                                                        // 6
    virtual DWORD Reserved7() { return 0; }                                                        // 7
    virtual DWORD Reserved8() { return 0; }                                                        // 8
    virtual DWORD Reserved9() { return 0; }                                                        // 9
    virtual DWORD Reserved10() { return 0; }                                                       // 10
    virtual DWORD Reserved11() { return 0; }                                                       // 11
    virtual DWORD Reserved12() { return 0; }                                                       // 12
    virtual DWORD Reserved13() { return 0; }                                                       // 13
    // Takes the context as a bitmap pointer, the same type that goes into pContext of a record.
    virtual void SetBrushContext(CApiRenderBitmap* pDrawContext) = 0;                              // 14
    virtual DWORD Reserved15() { return 0; }                                                       // 15
    virtual DWORD* GetPatternColour() = 0;                                                         // 16
    virtual DWORD* GetPatternRows() = 0;                                                           // 17
    virtual DWORD Reserved18() { return 0; }                                                       // 18
    virtual DWORD Reserved19() { return 0; }                                                       // 19
    virtual DWORD Reserved20() { return 0; }                                                       // 20
    virtual DWORD Reserved21() { return 0; }                                                       // 21
    virtual DWORD Reserved22() { return 0; }                                                       // 22
    virtual DWORD Reserved23() { return 0; }                                                       // 23
    virtual DWORD Reserved24() { return 0; }                                                       // 24
    // Five DWORDs in a row: a wrong order, such as planes and bits exchanged, passes the compiler.
    // It receives the pattern's shape but no pixel data.
    virtual void SetPattern(DWORD cx, DWORD cy, DWORD dwPlanes, DWORD dwBits, DWORD dwZero) = 0;   // 25
    virtual DWORD Reserved26() { return 0; }                                                       // 26
    virtual DWORD Reserved27() { return 0; }                                                       // 27
    virtual DWORD Reserved28() { return 0; }                                                       // 28
    virtual void ResetBrush(DWORD dwZero) = 0;                                                     // 29
protected:
    ~CApiRenderBrush() = default;
};

// Holds the figures that pPath of a draw record refers to. Eight placeholders separate the
// destructor in slot 0 from the one working method in slot 9.
class CApiRenderPath {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                                     // 0
    virtual DWORD Reserved1() { return 0; }                                                                          // 1
    virtual DWORD Reserved2() { return 0; }                                                                          // 2
    virtual DWORD Reserved3() { return 0; }                                                                          // 3
    virtual DWORD Reserved4() { return 0; }                                                                          // 4
    virtual DWORD Reserved5() { return 0; }                                                                          // 5
    virtual DWORD Reserved6() { return 0; }                                                                          // 6
    virtual DWORD Reserved7() { return 0; }                                                                          // 7
    virtual DWORD Reserved8() { return 0; }                                                                          // 8
    // The length comes first and the data fourth, with two DWORDs between them, whereas SetBits
    // takes the data first. Copying an argument list from there would put the values in the wrong
    // places.
    virtual void SetPathData(DWORD cbData, DWORD dwZero1, DWORD dwZero2, const void* pFigures, DWORD dwZero3) = 0;   // 9
protected:
    ~CApiRenderPath() = default;
};

// Limits drawing by way of the pClip fields in the draw and bitmap records; a page record has no
// place for one.
class CApiRenderClip {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                     // 0
    virtual DWORD Reserved1() { return 0; }                                          // 1
    virtual DWORD Reserved2() { return 0; }                                          // 2
    virtual DWORD Reserved3() { return 0; }                                          // 3
    virtual DWORD Reserved4() { return 0; }                                          // 4
    virtual DWORD Reserved5() { return 0; }                                          // 5
    virtual DWORD Reserved6() { return 0; }                                          // 6
    virtual DWORD Reserved7() { return 0; }                                          // 7
    virtual DWORD Reserved8() { return 0; }                                          // 8
    virtual DWORD Reserved9() { return 0; }                                          // 9
    virtual DWORD Reserved10() { return 0; }                                         // 10
    virtual DWORD Reserved11() { return 0; }                                         // 11
    virtual DWORD Reserved12() { return 0; }                                         // 12
    virtual DWORD Reserved13() { return 0; }                                         // 13
    virtual DWORD Reserved14() { return 0; }                                         // 14
    // Slot 15 is at byte 120 of the table, behind the destructor and 14 placeholders. The
    // rectangle is passed by const pointer, so the call doesn't change the caller's copy.
    virtual void SetClipRect(const RECT* pRect, DWORD dwZero1, DWORD dwZero2) = 0;   // 15
protected:
    // As with bitmaps, brushes and paths, destruction has to go through slot 0. A public or
    // virtual destructor here would open a second way, which could free the memory in a module
    // that didn't allocate it.
    ~CApiRenderClip() = default;
};
