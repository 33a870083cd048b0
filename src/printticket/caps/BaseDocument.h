// The part of the capabilities that is the same for all models: a file that lies with the driver.
#pragma once
#include <string>
#include "common/ComPtr.h"

class CApiPrinterData;

std::u16string GetPrintCapabilitiesFileName(CApiPrinterData* pPrinterData);   // empty: there is no such file
HRESULT LoadBaseDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* pDocument);
