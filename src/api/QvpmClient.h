// The client of the print-management product. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "platform/base.h"

class QvpmClient {
public:
    virtual void Delete(DWORD dwOne) = 0;                                     // 0
    virtual DWORD Reserved1() { return 0; }                                   // 1
    virtual DWORD Reserved2() { return 0; }                                   // 2
    virtual DWORD Reserved3() { return 0; }                                   // 3
    virtual DWORD Reserved4() { return 0; }                                   // 4
    virtual BYTE GetValue(DWORD dwCode, void* pValue, DWORD* pcbValue) = 0;   // 5
    virtual void SetValue(DWORD dwCode, const void* pValue) = 0;              // 6
    virtual DWORD Reserved7() { return 0; }                                   // 7
    virtual DWORD Reserved8() { return 0; }                                   // 8
    virtual BYTE Login(HWND hwndOwner, const WCHAR* szServer, const WCHAR* szPort, const WCHAR* szLoginID, const WCHAR* szPassword,
                       const WCHAR* szPolicyKey, BYTE bSetupByte, const char* szHelpFile, DWORD dwOffline) = 0;   // 9
    virtual void GetPolicy(DWORD dwCode, void* pAnswer, DWORD dwZero) = 0;                                        // 10
    virtual void Close() = 0;                                                                                     // 11
    virtual BYTE LoginWithoutCredentials(HWND hwndOwner, const WCHAR* szServer, const WCHAR* szPort, const WCHAR* szPolicyKey,
                                         BYTE bSetupByte, const char* szHelpFile, DWORD dwOffline) = 0;   // 12
protected:
    ~QvpmClient() = default;
};
