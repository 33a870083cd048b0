// Drawing help for user plug-ins; each version adds to the one before. The slot order is shared with modules built apart: add, drop or move
// nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

// Lends a plug-in the means to transform records and points, draw and add pages, in versions that
// each derive from the one before. A pointer to the newest therefore also works as the oldest:
// _110 ends at slot 10, _111 adds 11, and _121 adds 12 and 13. GetPlugInUtil can return the _123
// type to an old plug-in for the same reason, as its first slots are those of the older types.
class CApiPlugInFSHelper_110 {
public:
    virtual CApiPlugInUtil_123* GetPlugInUtil() = 0;                                                      // 0
    virtual const char* GetOwnerTextA() = 0;                                                              // 1
    virtual void NotifyDevModeChanged() = 0;                                                              // 2
    virtual BYTE BeginExtraPage(BYTE bNoPrintSize, DWORD dwPaperSize) = 0;                                // 3
    virtual BYTE EndExtraPage() = 0;                                                                      // 4
    virtual DWORD* GetPageNumber() = 0;                                                                   // 5
    virtual void TransformRectRecord(const PlugInBitmapRecord* pSource, PlugInBitmapRecord* pDest) = 0;   // 6
    virtual void TransformTextRecord(const PlugInTextRecord* pSource, PlugInTextRecord* pDest) = 0;       // 7
    // Source comes first and destination second, the reverse of the string copies in
    // CApiModuleMgr. Both arrays need at least lCount points.
    virtual void TransformPoints(const POINT* pSource, POINT* pDest, LONG lCount) = 0;                    // 8
    virtual DWORD DrawTextAsPath(const PlugInTextRecord* pText) = 0;                                      // 9
    virtual DWORD DrawBitmap(const PlugInBitmapRecord* pBitmap) = 0;                                      // 10
protected:
    ~CApiPlugInFSHelper_110() = default;
};

class CApiPlugInFSHelper_111 : public CApiPlugInFSHelper_110 {
public:
    virtual BOOL QueryOwner(const void* pData, DWORD cbData) = 0;   // 11
protected:
    ~CApiPlugInFSHelper_111() = default;
};

class CApiPlugInFSHelper_121 : public CApiPlugInFSHelper_111 {
public:
    virtual DWORD GetDeviceValue(DWORD dwKind, DWORD* pdwValue) = 0;   // 12
    virtual DWORD Reserved13() { return 0; }                           // 13
protected:
    ~CApiPlugInFSHelper_121() = default;
};
