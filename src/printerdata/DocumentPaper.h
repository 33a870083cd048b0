// The papers that the settings of a document name, measured in micrometres.
#pragma once
#include "api/StoredRecords.h"
#include "settings/Settings.h"

inline constexpr LONG CUSTOM_MARGIN = 4200;   // around papers that the model doesn't know

LONG ToMicrometres(DWORD dwLength, bool bMetric);   // from tenths of a millimetre, else from thousandths of an inch

struct PaperExtent {
    LONG lWidth = 0, lLength = 0;
    explicit operator bool() const { return lWidth > 0 && lLength > 0; }
};
PaperExtent GetExtent(const MD_PAPERSIZE& paper);
PaperExtent GetExtent(const CUSTOM_PAPER_ENTRY& paper);
bool IsCustomPaper(const Settings& settings);            // a free size or a stored custom paper
PaperExtent GetCustomExtent(const Settings& settings);   // empty when nobody knows it

const MD_PAPERSIZE* GetModelPaper(CApiPrinterData* pPrinterData, DWORD dwIndex);   // null: a custom paper
PaperExtent GetPrintableArea(const MD_PAPERSIZE& paper);
PaperExtent GetPrintSizeArea(const Settings& settings);   // the printable one of the paper that is printed on; empty: not known
bool IsReducedToA4(const Settings& settings);             // the paper is larger than the printer can or may use
