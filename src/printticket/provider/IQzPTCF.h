// The module as an in-process server of one class: its factory, and whether the module is still needed.
#pragma once
#include <atomic>
#include "platform/com.h"

inline constexpr GUID CLSID_QzPTProvider{0x46AC151B, 0x8490, 0x4531, {0x96, 0xCC, 0x55, 0xBF, 0x2B, 0xF1, 0x9E, 0x11}};

// One for each living provider and for each lock.
extern std::atomic<LONG> g_cServerUses;

class IQzPTCF final : public IClassFactory {
public:
    HRESULT QueryInterface(REFIID riid, void** ppObject) override;
    ULONG AddRef() override;
    ULONG Release() override;
    HRESULT CreateInstance(IUnknown* pOuter, REFIID riid, void** ppObject) override;
    HRESULT LockServer(BOOL bLock) override;

private:
    std::atomic<ULONG> m_cReferences = 1;
};
