// Finds the network address of a device that the system has discovered.
#pragma once
#include <atomic>
#include <optional>
#include <string>
#include "common/ComPtr.h"
#include "platform/discovery.h"

// By the name of its port. Empty when no such device is known; nothing at all when the thread can't use COM.
std::optional<std::u16string> GetIPAddressFromWSDPort(const std::u16string& portName);

class CWSDDiscovery final : public IFunctionDiscoveryNotification {   // made for one search
public:
    CWSDDiscovery();   // with one reference, the maker's
    CWSDDiscovery(const CWSDDiscovery&) = delete;
    CWSDDiscovery& operator=(const CWSDDiscovery&) = delete;

    HRESULT Initialize();   // first, on a thread that uses COM

    // The first device of that name counts, if it has an address. It does so even when something about it can't be read.
    HRESULT FindIPAddress(const WCHAR* szCategory, std::u16string* pAddress, const std::u16string& deviceName);

    HRESULT QueryInterface(REFIID riid, void** ppObject) override;
    ULONG AddRef() override { return ++m_references; }
    ULONG Release() override;

    // A search must name somebody to be told of later changes; it is over before they come.
    HRESULT OnUpdate(INT, ULONGLONG, IFunctionInstance*) override { return S_OK; }
    HRESULT OnError(HRESULT, ULONGLONG, const WCHAR*) override { return S_OK; }
    HRESULT OnEvent(DWORD, ULONGLONG, const WCHAR*) override { return S_OK; }

private:
    ~CWSDDiscovery() = default;

    std::atomic<ULONG> m_references = 1;   // Function Discovery may hold and release it on threads of its own
    ComPtr<IFunctionDiscovery> m_pFunctionDiscovery;
};
