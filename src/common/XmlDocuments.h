// Documents of the desktop system's XML reader.
#pragma once
#include <string>
#include <string_view>
#include "common/ComPtr.h"

// An empty one, which is read before the call that loads it returns.
HRESULT CreateXmlDocument(ComPtr<IXMLDOMDocument2>* pDocument);

// S_OK, or why there is nothing in the document; S_FALSE: it isn't XML.
HRESULT LoadXmlFile(IXMLDOMDocument* pDocument, std::u16string_view path);
HRESULT LoadXmlText(const BStr& text, ComPtr<IXMLDOMDocument2>* pDocument);   // makes the document, and only of a text that can be read

std::u16string GetXmlError(IXMLDOMDocument* pDocument);   // empty when none is known
