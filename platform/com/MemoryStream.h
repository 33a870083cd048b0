// A stream over bytes of its own.
#pragma once
#include <string>
#include "platform/com/ComObject.h"

class MemoryStream final : public ComObject<IStream, IID_IStream> {
public:
    explicit MemoryStream(std::string bytes) : m_bytes(std::move(bytes)) {}

    HRESULT Read(void* pBuffer, ULONG cbBuffer, ULONG* pcbRead) override {
        const std::size_t cbRead = m_bytes.copy(static_cast<char*>(pBuffer), cbBuffer, m_place);
        m_place += cbRead;
        if (pcbRead) *pcbRead = static_cast<ULONG>(cbRead);
        return cbRead < cbBuffer ? S_FALSE : S_OK;
    }

private:
    std::string m_bytes;
    std::size_t m_place = 0;
};
