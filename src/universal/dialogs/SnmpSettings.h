// The component in which the user sets how a printer's device is asked over the network. It is installed apart from the driver.
#pragma once
#include "platform/com.h"

class IQzSnmpSettings : public IUnknown {
public:
    // Its calls for scripts come first; the driver uses none of them.
    virtual HRESULT GetTypeInfoCount(UINT* pnCount) = 0;
    virtual HRESULT GetTypeInfo(UINT nInfo, DWORD dwLocale, IUnknown** ppInfo) = 0;
    virtual HRESULT GetIDsOfNames(REFIID riid, WCHAR** pszNames, UINT nNames, DWORD dwLocale, LONG* plIds) = 0;
    virtual HRESULT Invoke(LONG lId, REFIID riid, DWORD dwLocale, WORD wFlags, void* pParameters, VARIANT* pResult, void* pException,
                           UINT* pnArgument) = 0;
    virtual HRESULT Unused7() = 0;

    virtual HRESULT SetDriverName(BSTR name) = 0;
    virtual HRESULT ShowSettings() = 0;
    virtual HRESULT Unused10() = 0;
    virtual HRESULT SetLanguage(DWORD dwLanguageID) = 0;

protected:
    ~IQzSnmpSettings() = default;
};

inline constexpr GUID CLSID_SnmpSettings{0x3B1F7A3C, 0xB3DE, 0x4137, {0x8F, 0xBA, 0xB5, 0x20, 0x48, 0x1B, 0x44, 0x2A}};
inline constexpr GUID IID_IQzSnmpSettings{0x20D77846, 0x1DD4, 0x4092, {0x90, 0xDB, 0xAC, 0x78, 0x37, 0xEF, 0x0B, 0x69}};
