// Settings and services for user plug-ins; each version adds to the one before. The slot order is shared with modules built apart: add,
// drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

// Gives plug-ins names, settings, paper data and options, in versions that each derive from the
// one before. The tables continue each other: _110 ends at slot 8, _122 adds 9, and _123 adds 10
// to 15. A plug-in that knows just _110 can thus use a newer object, but an older object must not
// be cast to a newer type.
class CApiPlugInUtil_110 {
public:
    virtual const char* GetPrinterNameA() = 0;                                    // 0
    virtual const char* GetDriverNameA() = 0;                                     // 1
    virtual DEVMODEW* GetDevMode() = 0;                                           // 2
    virtual void DevModeChanged() = 0;                                            // 3
    virtual const PlugInPaperInfo* GetSourcePaperInfo() = 0;                      // 4
    virtual const PlugInPaperInfo* GetDestPaperInfo() = 0;                        // 5
    virtual DWORD GetPlugInData(WORD wSubID, void** ppData, WORD* pcbData) = 0;   // 6
    // pValue carries neither type nor size: dwOptionID alone decides what lies behind it, so the
    // compiler can't notice a variable that is too small.
    virtual DWORD GetOption(DWORD dwOptionID, void* pValue) = 0;                  // 7
    virtual DWORD SetOption(DWORD dwOptionID, void* pValue) = 0;                  // 8
protected:
    ~CApiPlugInUtil_110() = default;
};

class CApiPlugInUtil_122 : public CApiPlugInUtil_110 {
public:
    virtual DWORD GetOptionLastError() = 0;   // 9
protected:
    ~CApiPlugInUtil_122() = default;
};

class CApiPlugInUtil_123 : public CApiPlugInUtil_122 {
public:
    virtual HDC CreatePrinterDC() = 0;                                              // 10
    virtual HDC ResetPrinterDC(HDC hdc) = 0;                                        // 11
    virtual const WCHAR* GetPrinterNameW() = 0;                                     // 12
    virtual const WCHAR* GetDriverNameW() = 0;                                      // 13
    // cbData is a WORD, so a block has at most 65535 bytes. A length of 70000 would arrive as
    // 4464, so check it before the call.
    virtual DWORD SetPlugInData(WORD wSubID, const void* pData, WORD cbData) = 0;   // 14
    virtual BYTE IsServerSideRendering() = 0;                                       // 15
protected:
    ~CApiPlugInUtil_123() = default;
};
