// The lists among a printer's capabilities. Each answers its number of entries, and writes as many where there is a buffer.
// Pairs of lists, ids and names above all, go in the same order.
#pragma once
#include "platform/driver.h"
#include "printerdata/CPrinterData.h"

inline constexpr WORD DC_QZ_OUTBINS = 1001;         // this driver's own question
inline constexpr WORD FIRST_MEDIA_SOURCE = 10000;   // + a media type: the source id of the tray that holds it

struct PAPER_NAME {
    WCHAR szText[64];
};
struct BIN_NAME {
    WCHAR szText[24];
};
struct PDL_NAME {
    WCHAR szText[32];
};

template<class Name>
void WriteName(Name& name, const WCHAR* szText) {   // cut to fit
    name = {};
    StringCchCopyW(name.szText, std::size(name.szText), szText);
}

// PaperLists.cpp
DWORD DCPapers(CPrinterData& printerData, WORD* pwPaperIDs);
DWORD DCPaperNames(CPrinterData& printerData, PAPER_NAME* pNames);
DWORD DCPaperSize(CPrinterData& printerData, POINT* pSizes);         // tenths of a millimetre
DWORD DCMediaReady(CPrinterData& printerData, PAPER_NAME* pNames);   // the papers that the current source takes, then empty entries

// SourceLists.cpp
DWORD DCBins(CPrinterData& printerData, WORD* pwSourceIDs);
DWORD DCBinNames(CPrinterData& printerData, BIN_NAME* pNames);

// OtherLists.cpp
DWORD DCEnumResolutions(CPrinterData& printerData, POINT* pResolutions);
DWORD DCPersonality(CPrinterData& printerData, PDL_NAME* pNames);
DWORD DCMediaTypeNames(CPrinterData& printerData, PAPER_NAME* pNames);
DWORD DCMediaTypes(CPrinterData& printerData, DWORD* pdwMediaTypeIDs);
DWORD DCOutBins(CPrinterData& printerData, WORD* pwOutputBinIDs);
