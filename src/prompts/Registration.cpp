#include "prompts/Registration.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "printerdata/PrinterTexts.h"

void TellUser(CPrinterData& printerData, WORD wCaption, WORD wText) {
    MessageBoxW(nullptr, GetPlainPrinterText(printerData, wText).c_str(), GetPlainPrinterText(printerData, wCaption).c_str(),
                GetMessageReading(printerData.GetUILanguage()));
}

bool MayRegister(CPrinterData& printerData, WORD wCaption, WORD wText, DWORD dwAccess) {
    if (printerData.IsSaveAllowed()) {
        const PrinterHandle hPrinter = OpenPrinterByName(printerData.GetFriendlyPrinterName(), dwAccess);
        if (hPrinter || GetLastError() != ERROR_ACCESS_DENIED) return true;
    }
    TellUser(printerData, wCaption, wText);
    return false;
}

WORD GetUnknownUserText(const MD_BASE* pModel) {
    constexpr WORD OF_NAMES = 3472, OF_NUMBERS = 3425;
    return HasTextLogins(pModel) ? OF_NAMES : OF_NUMBERS;
}
