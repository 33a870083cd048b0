#include "sheet/ShowUI.h"
#include <memory>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/ModuleState.h"
#include "printerdata/HostChecks.h"
#include "printerdata/LentDevMode.h"
#include "printerdata/PaperPreferences.h"
#include "printerdata/PdlSetting.h"
#include "reports/SettingsReport.h"
#include "settings/JobRules.h"
#include "sheet/ColorData.h"
#include "sheet/DocumentModes.h"
#include "sheet/PageTemplate.h"
#include "sheet/PropertyPageProc.h"
#include "sheet/SheetCallbacks.h"
#include "sheet/SheetContext.h"
#include "sheet/UniversalCheck.h"

namespace {

SheetContext* GetContext(const PROPSHEETUI_INFO& info) { return reinterpret_cast<SheetContext*>(info.UserData); }

// Not every caller tells how much room it has.
DWORD GetOutputSize(const DOCUMENTPROPERTYHEADER& header, CPrinterData& printerData) {
    return header.cbOut ? header.cbOut : printerData.GetDevModeSizeW();
}

// ---- opening -------------------------------------------------------------------------------------------------------------------------
enum class Preparation { Ready, Failed, Declined };

// Programs with documents of their own never get to it: they would end with them.
void EndWindowAround() {
    constexpr DWORD OPENING_TIME = 500;   // milliseconds; since Windows Vista a window that is still opening misses its end
    if (IsWindowsVistaOrLater()) Sleep(OPENING_TIME);
    PostQuitMessage(0);
}

// OK would store the defaults that stand in for settings that can't be read just now.
bool LoadWholeSettings(CPrinterData& printerData) {
    printerData.GetDevModeW();
    return !printerData.HasUnreadSettings();
}

Preparation PrepareDeviceSheet(SheetContext& context, const DEVICEPROPERTYHEADER& header) {
    CPrinterData& printerData = context.printerData;
    const BYTE bPermitted = !(header.Flags & DPS_NOPERMISSION);
    printerData.Setup(header.hPrinter, header.pszPrinterName, DRIVER_PLATFORM, bPermitted, bPermitted, nullptr);
    DebugLogPrint("ZqNtUI.dll: ShowUI(): pPrinterData->m_hPrinter = %08x\n", printerData.GetPrinterHandle());
    printerData.SetPrinterWideSettings(!printerData.IsThisClient());
    if (!LoadWholeSettings(printerData)) return Preparation::Failed;
    printerData.SetUIManager(&context.manager);
    if (!CheckUniversalPrinter(printerData, SheetKind::Device)) {
        if (IsHostSettingsProgram()) EndWindowAround();
        return Preparation::Declined;
    }
    return context.manager.CreateUI(DEVICE_SHEET) ? Preparation::Ready : Preparation::Failed;
}

// It can't go on when a sheet that it asked for doesn't open.
bool IsHostNewAcrobatReader() {
    constexpr DWORD FIRST_NEW_VERSION = 10;
    WCHAR szPath[MAX_PATH] = {};
    GetHostProgramPath(szPath, MAX_PATH);
    if (IsHostSplWow64() && CPrinterData::GetActiveWindowProcessPath(szPath, MAX_PATH)) _wcslwr(szPath);
    return IsProgramAmong(szPath, {u"acrord32.exe"}) && GetFileMajorVersion(szPath) >= FIRST_NEW_VERSION;
}

// After the user wasn't let through.
bool MustOpenNevertheless(SheetContext& context) {
    if (IsHostExplorer()) PostQuitMessage(0);
    const bool bOpen = IsHostNewAcrobatReader();
    if (bOpen) context.manager.SetAutoConfigDone(TRUE);
    return bOpen;
}

// False: the user couldn't sign in at the print-management server, and may not see the settings.
bool ObeyPolicies(SheetContext& context) {
    const std::lock_guard lock(g_csShowUI);
    context.printerData.IsTPHServerPort();   // remembered for the client
    return context.policies.LayOver(context.printerData) || MustOpenNevertheless(context);
}

Preparation PrepareDocumentSheet(SheetContext& context, const DOCUMENTPROPERTYHEADER& header) {
    CPrinterData& printerData = context.printerData;
    context.bApplicationCall = header.fMode && !(header.fMode & DM_USER_DEFAULT);
    const BYTE bPermitted = context.bApplicationCall || !(header.fMode & DM_NOPERMISSION);
    printerData.Setup(header.hPrinter, header.pszPrinterName, DRIVER_PLATFORM, bPermitted, bPermitted, nullptr);
    if (!LoadWholeSettings(printerData)) return Preparation::Failed;
    printerData.SetUIManager(&context.manager);
    if (!context.bApplicationCall) UpdateColorDataSelection(printerData, header.pdmIn);
    printerData.UpdateCustomMediaName(FALSE, FALSE);
    if (!CheckUniversalPrinter(printerData, SheetKind::Document) && !MustOpenNevertheless(context)) return Preparation::Declined;
    if (header.fMode & DM_MODIFY && header.pdmIn)
        printerData.ProcessDevMode(header.pdmIn, header.pdmOut, GetOutputSize(header, printerData), header.fMode,
                                   (header.fMode & DM_COPY) != 0);
    if (DEVMODEW* const pDevMode = printerData.GetDevModeW()) RenewPdlSetting(printerData, *pDevMode);
    if (!ObeyPolicies(context)) return Preparation::Declined;
    return context.manager.CreateUI(DOCUMENT_SHEET) ? Preparation::Ready : Preparation::Failed;
}

void DescribePages(SheetContext& context, bool bDocumentSheet) {
    static WCHAR szItemName[] = u"Test Button";
    const WORD wTemplateID = ChoosePageTemplateID(context.printerData, bDocumentSheet);
    for (SheetPage& page : context.manager.GetPages()) {
        const SIZE_T nIndex = context.pages.size();
        BYTE bIsIconHandle = FALSE;
        DLGPAGE& dialog = context.pages.emplace_back();
        dialog.cbSize = sizeof dialog;
        dialog.DlgProc = PropertyPageProc;
        dialog.pTabName = page.szTitle;
        dialog.IconID = context.manager.GetPageIcon(static_cast<DWORD>(nIndex), context.manager.GetCreateFlags(), &bIsIconHandle);
        dialog.Flags = bIsIconHandle ? DPF_ICONID_AS_HICON : 0;
        dialog.DlgTemplateID = wTemplateID;
        OPTITEM& item = context.items.emplace_back();
        item.cbSize = sizeof item;
        item.DlgPageIdx = static_cast<BYTE>(nIndex);
        item.Flags = OPTIF_CHANGED;
        item.pName = szItemName;
    }
}

LONG_PTR AddPages(const PROPSHEETUI_INFO& info, SheetContext& context, bool bDocumentSheet, DWORD* pdwResult) {
    static WCHAR szCallerName[] = u"QVPS", szTitle[] = u"Velmora Drun Printing System";
    constexpr WORD VERSION = 0x0100;
    DescribePages(context, bDocumentSheet);
    COMPROPSHEETUI& sheet = context.sheet;
    sheet.cbSize = sizeof sheet;
    sheet.Flags = CPSUIF_UPDATE_PERMISSION | CPSUIF_ABOUT_CALLBACK;
    sheet.hInstCaller = g_hModule;
    sheet.pCallerName = szCallerName;
    sheet.UserData = reinterpret_cast<ULONG_PTR>(&context);
    sheet.pfnCallBack = bDocumentSheet ? DocumentPropertyCallback : DevicePropertyCallback;
    sheet.pOptItem = context.items.data();
    sheet.pDlgPage = context.pages.data();
    sheet.cOptItem = sheet.cDlgPage = static_cast<WORD>(context.pages.size());
    sheet.pOptItemName = szTitle;
    sheet.CallerVersion = sheet.OptItemVersion = VERSION;
    return info.pfnComPropSheet(info.hComPropSheet, CPSFUNC_ADD_PCOMPROPSHEETUIW, reinterpret_cast<LPARAM>(&sheet),
                                reinterpret_cast<LPARAM>(pdwResult));
}

// The first page is for quick printing. Who has switched that off starts behind it.
LPARAM ChooseStartPage(CPrinterData& printerData) {
    enum QuickPrintTab : DWORD { OPTIONAL = 1, FORCED = 2 };
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    if (!pSetup) return 0;
    const PRINTER_SETUP_JobFlags flags = pSetup->JobFlags;
    const PD_MAIN* pMain = printerData.GetMainPrivateData();
    const auto readNumber = [&](const char* szName, DWORD dwDefault) {
        return printerData.ReadPrinterValue(szName).Get(dwDefault).value_or(dwDefault);
    };
    const bool bForced = pMain && pMain->Qvpm.Force.bForceQuickPrint;
    const DWORD dwTab = bForced ? DWORD{FORCED} : readNumber("QzTabOptions", flags.nQuickPrintTab);
    const DWORD dwDefault = readNumber("QzQPDefault", flags.bQuickPrintDefault);
    printerData.LayOverPrinterSetup([](PRINTER_SETUP& setup) {
        if (setup.StateFlags.bStartPageOnce)
            setup.StateFlags.bStartPageOnce = FALSE;
        else
            setup.JobFlags.bStartPageOnce2 = FALSE;
    });
    return dwTab == OPTIONAL && !dwDefault ? 1 : 0;
}

// Whatever goes wrong before the sheet has its pages leaves nothing behind.
LONG OpenSheet(PROPSHEETUI_INFO& info, const DOCUMENTPROPERTYHEADER* pDocument, const DEVICEPROPERTYHEADER* pDevice) {
    if ((!pDocument && !pDevice) || !info.pfnComPropSheet) return 0;
    auto pContext = std::make_unique<SheetContext>(g_hModule);
    const Preparation preparation = pDocument ? PrepareDocumentSheet(*pContext, *pDocument) : PrepareDeviceSheet(*pContext, *pDevice);
    if (preparation != Preparation::Ready) return preparation == Preparation::Declined;   // nothing went wrong, but there are no pages
    CPrinterData& printerData = pContext->printerData;
    if (!printerData.WriteModelData() || !HasPrintAndPageSizePreferences(&printerData)) return 0;
    ReportSettings(printerData, printerData.GetMainPrivateData(), "Load Settings");

    DWORD dwResult = 0;
    const LONG_PTR nGroup = AddPages(info, *pContext, pDocument != nullptr, &dwResult);
    info.Result = dwResult;
    info.pfnComPropSheet(info.hComPropSheet, CPSFUNC_SET_HSTARTPAGE, nGroup, ChooseStartPage(printerData));
    pContext->NoteShownSetup();
    info.UserData = reinterpret_cast<ULONG_PTR>(pContext.release());
    return 1;
}

// ---- while it is open, and at its end ---------------------------------------------------------------------------------------------------
LONG DescribeSheet(PROPSHEETUI_INFO& info, PROPSHEETUI_INFO_HEADER& header) {
    header.Flags = PSUIHDRF_NOAPPLYNOW | PSUIHDRF_PROPTITLE;
    header.pTitle = nullptr;
    header.hWndParent = nullptr;
    header.hInst = g_hModule;
    header.IconID = 0;
    info.Result = 1;
    return 1;
}

// The sheet may stay open, and goes on with the settings that it shows.
bool WriteChosenSettings(SheetContext& context, const DOCUMENTPROPERTYHEADER& header) {
    CPrinterData& printerData = context.printerData;
    const SavedDevMode shown(printerData);
    context.policies.TakeOff(printerData);
    const BOOL bWritten = printerData.ProcessDevMode(nullptr, header.pdmOut, GetOutputSize(header, printerData), header.fMode, FALSE);
    shown.Restore(printerData);
    return bWritten;
}

bool GiveSettings(SheetContext& context, const DOCUMENTPROPERTYHEADER& header) {
    CPrinterData& printerData = context.printerData;
    if (header.fMode & DM_USER_DEFAULT && !(header.fMode & DM_NOPERMISSION)) {   // first: it stamps the language as the newest
        printerData.SetSaveAllowed(TRUE);
        printerData.SavePdlSetting(TRUE);
    }
    if (header.pdmOut && header.fMode & DM_COPY) {
        if (!WriteChosenSettings(context, header)) return false;
        const MD_BASE* pModel = printerData.GetModelHeader();
        const auto* pMain = FindBlock<PD_MAIN>(header.pdmOut);
        if (pMain && pModel && pModel->Flags1.ColorDevice) printerData.SetDevModeColor(header.pdmOut, pMain->Color.nColorMode);
    }
    if (header.pdmOut && header.fMode & DM_COPY) ReportSettings(printerData, FindBlock<PD_MAIN>(header.pdmOut), "Save Settings");
    return true;
}

LONG TakeResult(PROPSHEETUI_INFO& info, const DOCUMENTPROPERTYHEADER* pDocument, const SETRESULT_INFO* pResult) {
    const LRESULT lResult = pResult ? pResult->Result : CPSUI_CANCEL;
    SheetContext* const pContext = GetContext(info);
    if (pContext && lResult == CPSUI_OK) ForgetColorData(pContext->printerData);   // Cancel no longer takes back what has changed
    const bool bWanted = pDocument && lResult == CPSUI_OK && pDocument->fMode & (DM_UPDATE | DM_COPY);
    info.Result = CPSUI_CANCEL;   // unless the settings arrive
    if (!bWanted || !pContext || GiveSettings(*pContext, *pDocument)) info.Result = static_cast<ULONG_PTR>(lResult);
    return 1;
}

LONG CloseSheet(PROPSHEETUI_INFO& info) {
    const std::unique_ptr<SheetContext> pContext(GetContext(info));
    info.UserData = 0;
    if (pContext) {
        CPrinterData& printerData = pContext->printerData;
        DebugLogPrint("ZqNtUI.dll: ShowUI(): pPrinterData->m_hPrinter = %08x\n", printerData.GetPrinterHandle());
        const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
        const DWORD dwAutoDetect = pSetup && IsPolicyManagerUsed(*pSetup) && pSetup->bAutoDetectSiteServer == 1;
        printerData.SetPrinterRegData("IsAutoDetectSiteServer", REG_DWORD, &dwAutoDetect, sizeof dwAutoDetect);
    }
    return 1;
}

void TakeNoteOfModes(DOCUMENTPROPERTYHEADER& header) {
    LogDocumentModes("ShowUI()", header.fMode);
    if (header.fMode && IsHostExplorer()) header.fMode |= DM_USER_DEFAULT;
}

}   // namespace

LONG ShowUI(PROPSHEETUI_INFO* pInfo, DOCUMENTPROPERTYHEADER* pDocument, DEVICEPROPERTYHEADER* pDevice, LPARAM lParam) try {
    const CTraceScope trace("ZqNtUI.dll: ShowUI()");
    if (!pInfo) return 0;
    if (pDocument) TakeNoteOfModes(*pDocument);
    switch (pInfo->Reason) {
        case PROPSHEETUI_REASON_INIT:
            DebugLogPrint("ZqNtUI.dll: ShowUI(): PROPSHEETUI_REASON_INIT\n");
            return OpenSheet(*pInfo, pDocument, pDevice);
        case PROPSHEETUI_REASON_GET_INFO_HEADER:
            DebugLogPrint("ZqNtUI.dll: ShowUI(): PROPSHEETUI_REASON_GET_INFO_HEADER\n");
            return DescribeSheet(*pInfo, *reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(lParam));
        case PROPSHEETUI_REASON_SET_RESULT:
            DebugLogPrint("ZqNtUI.dll: ShowUI(): PROPSHEETUI_REASON_SET_RESULT\n");
            return TakeResult(*pInfo, pDocument, reinterpret_cast<const SETRESULT_INFO*>(lParam));
        case PROPSHEETUI_REASON_DESTROY:
            DebugLogPrint("ZqNtUI.dll: ShowUI(): PROPSHEETUI_REASON_DESTROY\n");
            return CloseSheet(*pInfo);
        case PROPSHEETUI_REASON_GET_ICON:
            DebugLogPrint("ZqNtUI.dll: ShowUI(): PROPSHEETUI_REASON_GET_ICON\n");
            return 0;
        default:
            return 1;
    }
} catch (...) {
    DebugLogPrint(" *** ShowUI() Caught any exception! \n");
    return pInfo->Reason == PROPSHEETUI_REASON_INIT ? 0 : 1;
}
