// The settings of a job with the printer that they are for: what every rule about settings takes.
#pragma once
#include <string>
#include "api/ModelRecords.h"
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"

class CApiPrinterData;
class JobAnswers;

// What is missing is null. Make it anew when the device mode was replaced.
struct Settings {
    Settings(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode);

    CApiPrinterData* pPrinterData;
    DEVMODEW* pDevMode;
    PD_MAIN* pMain;
    PD_PRINTFORMAT* pFormat;
    PD_WATERMARK* pWatermark;
    const MD_BASE* pModel;
    const PRINTER_SETUP* pSetup;
    PRINTER_SETUP* pSetupToChange = nullptr;   // the same; only for who sets options, devices or what tickets tell
    const JobAnswers* pAnswers = nullptr;      // of the job that they belong to, if it is known
    DEVMODEW* pShown = nullptr;                // as the sheet shows them, when a choice is made on earlier ones
};

using SettingCondition = bool (*)(const Settings&);

// One setting, whatever it is stored in: tickets, pages of the property sheet and options by number reach it the same way.
struct SettingField {
    SettingCondition exists;
    double (*get)(const Settings&) = nullptr;
    void (*set)(const Settings&, double) = nullptr;
};

// One whose text is neither a number nor one of a few words.
struct SettingText {
    std::u16string (*get)(const Settings&) = nullptr;
    bool (*set)(const Settings&, const std::u16string&) = nullptr;   // false: the text means nothing
};
