// Why the last load of a document failed.
#pragma once
#include "platform/com/ComObject.h"
#include "platform/com/XmlText.h"

// The reason is fixed at construction. An empty one yields S_FALSE and a null string; any other
// goes out as a new BSTR.
class XmlParseError final : public ComObject<IXMLDOMParseError, IID_IXMLDOMParseError> {
public:
    explicit XmlParseError(std::string reason) : m_reason(std::move(reason)) {}
    HRESULT get_reason(BSTR* pReason) override {
        *pReason = nullptr;
        return m_reason.empty() ? S_FALSE : AnswerText(m_reason, pReason);
    }

private:
    std::string m_reason;
};
