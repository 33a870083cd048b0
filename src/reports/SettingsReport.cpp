#include "reports/SettingsReport.h"
#include "reports/Analytics.h"

void ReportSettings(CPrinterData& printerData, const PD_MAIN* pMain, const char* szAction) {
    const MD_BASE* const pModel = printerData.GetModelHeader();
    const DEVMODEW* const pDevMode = printerData.GetDevModeW();
    if (!pMain || !pMain->bUsageReport1 || !pMain->bUsageReport2 || !pModel || !pDevMode) return;
    Analytics analytics;
    analytics.Setup(pModel->Flags1.OEM_ID, pModel->Flags2.OEM_Res_ID);
    analytics.SetSettings(pMain, *pDevMode);
    analytics.SendSettingsReport("Printing Preferences", szAction);
}
