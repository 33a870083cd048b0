// Turns the bytes of a document into a tree. The document may come from anywhere: nothing outside of it is read, it can't
// define entities or default values, and its size and depth are bounded.
#pragma once
#include "platform/com/XmlTree.h"

class XmlLoader {
public:
    XmlDocPtr LoadFile(std::u16string_view path);
    XmlDocPtr LoadStream(IStream* pStream);
    XmlDocPtr LoadText(BSTR text);

    const std::string& Reason() const { return m_reason; }   // why there is no document

private:
    template<class Read>
    XmlDocPtr LoadChunks(Read read);
    XmlDocPtr Parse(std::string_view bytes, bool bUtf8);
    XmlDocPtr Refuse(std::string_view reason);

    std::string m_reason;
};
