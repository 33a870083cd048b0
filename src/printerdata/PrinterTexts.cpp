#include "printerdata/PrinterTexts.h"
#include "common/AccessKeys.h"
#include "common/Languages.h"
#include "platform/windows.h"

std::u16string GetPrinterText(CApiPrinterData& printer, WORD wStringID) {
    constexpr DWORD LONGEST_TEXT = 400;
    WCHAR szText[LONGEST_TEXT] = {};
    printer.GetString(wStringID, szText, LONGEST_TEXT, nullptr, FALSE, FALSE);
    return szText;
}

std::u16string GetPlainPrinterText(CApiPrinterData& printer, WORD wStringID) {
    return RemoveAccessKeyMarker(GetPrinterText(printer, wStringID), printer.GetUILanguage());
}

UINT GetMessageReading(LANGID wLanguage) {
    const Language language = GetLanguage(wLanguage);
    return language == LANG_ARABIC || language == LANG_HEBREW ? MB_RTLREADING | MB_RIGHT : 0;
}
