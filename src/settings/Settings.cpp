/*
 * Collects what rules about settings need from a printer and a device mode; without a printer the
 * model and its setup stay null.
 */
#include "settings/Settings.h"
#include "api/CApiPrinterData.h"

Settings::Settings(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode)
    : pPrinterData(pPrinterData),
      pDevMode(pDevMode),
      pMain(FindBlock<PD_MAIN>(pDevMode)),
      pFormat(FindBlock<PD_PRINTFORMAT>(pDevMode)),
      pWatermark(FindBlock<PD_WATERMARK>(pDevMode)),
      pModel(pPrinterData ? pPrinterData->GetModelHeader() : nullptr),
      pSetup(pPrinterData ? pPrinterData->ViewPrinterSetup() : nullptr) {}
