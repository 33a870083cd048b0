// The vocabulary of Print Schema documents: namespaces, qualified names and kinds of elements.
#pragma once
#include <string>
#include "platform/text.h"

inline constexpr WCHAR PSF_URI[] = u"http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework";
inline constexpr WCHAR PSK_URI[] = u"http://schemas.microsoft.com/windows/2003/08/printing/printschemakeywords";
inline constexpr WCHAR XSI_URI[] = u"http://www.w3.org/2001/XMLSchema-instance";
inline constexpr WCHAR XSD_URI[] = u"http://www.w3.org/2001/XMLSchema";

// The driver's own namespace, at the schema host of the installation: the value "SchemaHost" of the driver's registry key.
// Stored tickets hold it, so a host in use never changes.
inline constexpr WCHAR DEFAULT_PRIVATE_URI[] = u"http://schemas.velmora.example/printers/DuRerevo/v_1_0_";   // in the base documents, too
extern WCHAR g_szPrivateUri[300];
inline constexpr const WCHAR* PRIVATE_URI = g_szPrivateUri;
void ReadSchemaHost();   // once for the life of the module; until then the default holds

// A name of a namespace. Names are compared by URI and local part; prefixes are a document's own affair.
struct XmlName {
    const WCHAR* szUri = nullptr;     // null or empty: no namespace
    const WCHAR* szLocal = nullptr;   // null: no name

    explicit operator bool() const { return szLocal && *szLocal; }
};
inline bool IsSameName(const XmlName& left, const XmlName& right) {
    const auto isSame = [](const WCHAR* szLeft, const WCHAR* szRight) {
        return szLeft == szRight || wcscmp(szLeft ? szLeft : u"", szRight ? szRight : u"") == 0;
    };
    return isSame(left.szLocal, right.szLocal) && isSame(left.szUri, right.szUri);
}
constexpr XmlName Psf(const WCHAR* szLocal) { return {PSF_URI, szLocal}; }        // framework: elements and their parts
constexpr XmlName Psk(const WCHAR* szLocal) { return {PSK_URI, szLocal}; }        // public keywords
constexpr XmlName Priv(const WCHAR* szLocal) { return {PRIVATE_URI, szLocal}; }   // this driver's own keywords
constexpr XmlName Xsd(const WCHAR* szLocal) { return {XSD_URI, szLocal}; }        // types of values

inline constexpr XmlName XSD_INTEGER = Xsd(u"integer");
inline constexpr XmlName XSD_DECIMAL = Xsd(u"decimal");
inline constexpr XmlName XSD_STRING = Xsd(u"string");
inline constexpr XmlName XSD_QNAME = Xsd(u"QName");

const WCHAR* FindSchemaUri(std::u16string_view uri);   // the constant above that reads so, or null

// A name as read from a document. Both parts are empty when there was none; a prefix that stands for nothing leaves the
// URI empty.
struct XmlNameText {
    std::u16string uri, local;
    const WCHAR* szKnownUri = nullptr;   // this vocabulary's own text of uri, if any: it compares at once

    operator XmlName() const { return {szKnownUri ? szKnownUri : uri.c_str(), local.c_str()}; }
    explicit operator bool() const { return !local.empty(); }
};
inline bool operator==(const XmlName& left, const XmlName& right) { return IsSameName(left, right); }

enum class ElementKind {
    Other,
    Feature,
    Option,
    ParameterDef,
    ParameterInit,
    ParameterRef,
    PrintCapabilities,
    PrintTicket,
    Property,
    ScoredProperty,
    Value,
};
ElementKind GetElementKind(std::u16string_view localName);
bool CheckChildKind(ElementKind parent, ElementKind child);   // by the framework's rules
