/*
 * Reads a document from a file, a stream or a string into memory, parses it with libxml2 and
 * reshapes the tree for callers. Files and streams are gathered by LoadChunks, and all three ways
 * end in Parse. While the parser runs, the callbacks note in a Faults object what the parser
 * itself would let pass, and Parse looks at it afterwards. A refusal goes through Refuse, which
 * keeps the reason and gives null; success clears the reason.
 */
#include "platform/com/XmlLoader.h"
#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/valid.h>
#include <fstream>
#include <utility>
#include "platform/com/XmlText.h"
#include "platform/kernel.h"

namespace {

// 64 MiB, which also keeps the size within the int that xmlCtxtReadMemory takes.
constexpr std::size_t MAX_DOCUMENT = 64 << 20;
constexpr std::size_t CHUNK = 64 << 10;

struct ContextFree {
    void operator()(xmlParserCtxt* pContext) const { xmlFreeParserCtxt(pContext); }
};
using Context = std::unique_ptr<xmlParserCtxt, ContextFree>;

// ---- what a document may not bring along ------------------------------------------------------------------------------
struct Faults {
    bool bForbidden = false;
    xmlError name{};   // of an element or attribute

    Faults() = default;
    // The xmlError owns its strings and the destructor frees them, so a copy would free them
    // twice.
    Faults(const Faults&) = delete;
    Faults& operator=(const Faults&) = delete;
    ~Faults() { xmlResetError(&name); }
};
Faults& FaultsOf(void* pContext) { return *static_cast<Faults*>(static_cast<xmlParserCtxt*>(pContext)->_private); }

// The flag is what Parse goes by, whatever tree or error the stopped parser leaves behind.
void Stop(void* pContext) {
    FaultsOf(pContext).bForbidden = true;
    xmlStopParser(static_cast<xmlParserCtxt*>(pContext));
}

void OnEntity(void* pContext, const xmlChar*, int, const xmlChar*, const xmlChar*, xmlChar*) { Stop(pContext); }

void OnReference(void* pContext, const xmlChar*) { Stop(pContext); }

// The handler owns pChoices and has to free it even if parsing goes on. A rule without a default
// value, such as #IMPLIED, is let through but not recorded.
void OnAttributeRule(void* pContext, const xmlChar*, const xmlChar*, int, int, const xmlChar* defaultValue, xmlEnumeration* pChoices) {
    xmlFreeEnumeration(pChoices);
    if (defaultValue) Stop(pContext);
}

// Namespaces are only compared, so any text may name one; the parser minds those that are no URI.
void OnError(void* pContext, auto* pError) {
    // libxml2 still hands out a tree after a namespace error such as an undeclared prefix, so the
    // error is copied here for Parse to find. A later one replaces it.
    if (pError->domain != XML_FROM_NAMESPACE || pError->level < XML_ERR_ERROR || pError->code == XML_WAR_NS_URI) return;
    xmlCopyError(pError, &FaultsOf(pContext).name);
}

Context NewContext(Faults* pFaults) {
    static const bool s_ready = (xmlInitParser(), true);
    Context context(s_ready ? xmlNewParserCtxt() : nullptr);
    if (!context) return nullptr;
    // Only a pointer is kept, so the Faults must outlive the context; in Parse it is declared
    // first and therefore destroyed last.
    context->_private = pFaults;
    context->sax->entityDecl = OnEntity;
    context->sax->reference = OnReference;
    context->sax->attributeDecl = OnAttributeRule;
    context->sax->serror = OnError;
    return context;
}

// ---- the tree as callers know it: no text of white space only, CDATA is text ------------------------------------------------
bool KeepsBlanks(const xmlNode* pElement, bool bInherited) {
    // The element's own xml:space decides for it and its descendants: "preserve" keeps blanks,
    // another value such as "default" ends an inherited "preserve".
    for (const xmlNode* pAttribute = Attributes(pElement); pAttribute; pAttribute = pAttribute->next) {
        if (View(pAttribute->name) != "space" || !pAttribute->ns || View(pAttribute->ns->prefix) != "xml") continue;
        return XmlValue(pAttribute) == "preserve";
    }
    return bInherited;
}

void Remove(xmlNode* pNode) {
    xmlUnlinkNode(pNode);
    xmlFreeNode(pNode);
}

// The parser bounds the depth.
void Tidy(xmlNode* pElement, bool bKeepBlanks) {
    bKeepBlanks = KeepsBlanks(pElement, bKeepBlanks);
    bool bDropped = false;
    for (xmlNode *pNode = pElement->children, *pNext; pNode; pNode = pNext) {
        // Taken now, because pNode may be freed below.
        pNext = pNode->next;
        if (!bKeepBlanks && pNode->type == XML_TEXT_NODE && xmlIsBlankNode(pNode)) {
            Remove(pNode);
            bDropped = true;
            continue;
        }
        // Dropped blanks leave a mark. In "<a> <b/> </a>" the first blank marks b with
        // XML_BLANK_BEFORE and the second, with no node after it, marks a with XML_BLANK_AT_END.
        if (bDropped) pNode->extra |= XML_BLANK_BEFORE;
        bDropped = false;
        if (pNode->type == XML_ELEMENT_NODE) Tidy(pNode, bKeepBlanks);
        if (pNode->type != XML_CDATA_SECTION_NODE) continue;
        // Comes after the blank test, so a CDATA section of white space only is kept. Text nodes
        // in libxml2 bear the shared name xmlStringText.
        pNode->type = XML_TEXT_NODE;
        pNode->name = xmlStringText;
    }
    if (bDropped) pElement->extra |= XML_BLANK_AT_END;
}

std::string Message(const xmlError* pError) {
    std::string message = pError && pError->message ? pError->message : "The document isn't well-formed.";
    // Parser messages end in a line break. If there is nothing but blanks, npos + 1 is 0 and the
    // whole text goes.
    message.erase(message.find_last_not_of(g_xmlBlanks) + 1);
    if (pError && pError->line > 0) message += " (line " + std::to_string(pError->line) + ")";
    return message;
}

}   // namespace

XmlDocPtr XmlLoader::LoadFile(std::u16string_view path) {
    const std::string file = PlatformPath(path);
    std::ifstream stream(file, std::ios::binary);
    if (file.empty() || !stream) return Refuse("The file can't be opened.");
    return LoadChunks([&](char* pBuffer) {
        stream.read(pBuffer, CHUNK);
        // The last, short read sets the fail bit but not the bad bit, so its bytes still count;
        // the read after it gives 0.
        return stream.bad() ? std::streamsize{-1} : stream.gcount();
    });
}

XmlDocPtr XmlLoader::LoadStream(IStream* pStream) {
    return LoadChunks([&](char* pBuffer) {
        ULONG cbRead = 0;
        const HRESULT hr = pStream->Read(pBuffer, CHUNK, &cbRead);
        return FAILED(hr) || cbRead > CHUNK ? std::streamsize{-1} : std::streamsize{cbRead};
    });
}

XmlDocPtr XmlLoader::LoadText(BSTR text) { return Parse(Utf8FromUtf16({text ? text : u"", SysStringLen(text)}), true); }

// The reader fills up to CHUNK bytes and answers their number, 0 at the end and -1 on failure. A
// file of 100,000 bytes comes as 65,536, 34,464 and 0.
template<class Read>
XmlDocPtr XmlLoader::LoadChunks(Read read) {
    std::string bytes;
    for (std::size_t size = 0;; size = bytes.size()) {
        bytes.resize(size + CHUNK);
        const std::streamsize got = read(bytes.data() + size);
        if (got < 0) return Refuse("The document can't be read.");
        bytes.resize(size + got);
        if (got == 0) return Parse(bytes, false);
        if (bytes.size() > MAX_DOCUMENT) return Refuse("The document is too large.");
    }
}

XmlDocPtr XmlLoader::Parse(std::string_view bytes, bool bUtf8) {
    if (bytes.size() > MAX_DOCUMENT) return Refuse("The document is too large.");
    Faults faults;
    const Context context = NewContext(&faults);
    if (!context) return Refuse("There is not enough memory.");
    // LoadText has already converted its text to UTF-8, so an encoding named in the XML
    // declaration, such as UTF-16, must not be applied again.
    const int options = XML_PARSE_NONET | (bUtf8 ? XML_PARSE_IGNORE_ENC : 0);   // errors and warnings go to OnError
    XmlDocPtr document(xmlCtxtReadMemory(context.get(), bytes.data(), static_cast<int>(bytes.size()), nullptr, nullptr, options));
    // Asked first, so that a stopped parse gives its own reason instead of whatever the parser
    // noted last.
    if (faults.bForbidden) return Refuse("The document defines or uses entities or default values of its own.");
    if (!document) return Refuse(Message(xmlCtxtGetLastError(context.get())));
    if (faults.name.code != XML_ERR_OK) return Refuse(Message(&faults.name));

    if (xmlDtd* pDtd = xmlGetIntSubset(document.get())) Remove(reinterpret_cast<xmlNode*>(pDtd));
    if (document->ids)
        xmlFreeIDTable(static_cast<xmlIDTable*>(std::exchange(document->ids, nullptr)));   // would point to freed nodes later
    Tidy(xmlDocGetRootElement(document.get()), false);
    m_reason.clear();
    return document;
}

XmlDocPtr XmlLoader::Refuse(std::string_view reason) {
    m_reason = reason;
    return nullptr;
}
