/*
 * Sets up the object, takes it down and hands out its plain members. The constructor finds what
 * needs no printer: the code page, the cluster state and the printing program; names and the
 * printer handle stay empty until the object is bound. The text getters return pointers into the
 * object, valid only as long as it lives.
 */
#include "printerdata/CPrinterData.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/HostChecks.h"

CPrinterData::CPrinterData() {
    const CTraceScope trace("CPrinterData::CPrinterData()");
    // An exception ends the remaining steps but not the construction; what wasn't reached keeps
    // its initial value.
    try {
        m_dwCodePage = GetTextCodePage();
        m_bClusterPrinter = static_cast<BYTE>(IsOsW2k3ClusterServer());
        DetectProgram();
    } catch (...) { DebugLogPrint(" *** CPrinterData() Caught any exception! \n"); }
}

CPrinterData::~CPrinterData() {
    const CTraceScope trace("CPrinterData::~CPrinterData()", "m_hPrinter = %08x", m_hPrinter);
    m_bLoadingControlSets = true;   // modules may still ask for anything while their objects go, but not call each other
    // Done here, while all members still exist: left to the implicit destruction, the control sets
    // would go after m_pModuleMgr, m_pDeviceFonts and m_pCommonData, which are declared later.
    m_ControlSets.RemoveAll();
}

void CPrinterData::DetectProgram() {
    GetPrintingProgramPath(m_szAppPath, MAX_PATH);

    m_bExcel = IsProgramAmong(m_szAppPath, {u"excel.exe"});
    // For excel.exe the specific path stays empty although m_szAppPath is set; a program outside
    // this list, such as notepad.exe, has its path in both.
    if (!IsProgramAmong(m_szAppPath, {u"acrord32.exe", u"excel.exe", u"powerpnt.exe"}))
        StringCchCopyW(m_szSpecificAppPath, MAX_PATH, m_szAppPath);
}

BOOL CPrinterData::IsReadOnly() { return (m_dwFlags & FLAG_READ_ONLY) != 0; }
BOOL CPrinterData::IsSaveAllowed() { return (m_dwFlags & FLAG_ALLOW_SAVE) != 0; }
void CPrinterData::SetSaveAllowed(BYTE bAllowSave) {
    // Clears the bit before setting it and leaves the other flags alone: 0x130 with bAllowSave 0
    // becomes 0x110, and with 1 stays 0x130.
    m_dwFlags = (m_dwFlags & ~FLAG_ALLOW_SAVE) | (bAllowSave ? DWORD{FLAG_ALLOW_SAVE} : 0);
}
const WCHAR* CPrinterData::GetDriverDirectory() { return m_szDriverDirectory; }
const WCHAR* CPrinterData::GetDriverName() { return m_szDriverName; }
HANDLE CPrinterData::GetPrinterHandle() { return m_hPrinter; }
const WCHAR* CPrinterData::GetFullPrinterName() { return m_szFullPrinterName; }
// Falls back to the full name while the friendly one is empty; never null, but an empty string
// when both are.
const WCHAR* CPrinterData::GetLockName() const { return *m_szFriendlyPrinterName ? m_szFriendlyPrinterName : m_szFullPrinterName; }
const WCHAR* CPrinterData::GetFriendlyPrinterName() { return m_szFriendlyPrinterName; }
const WCHAR* CPrinterData::GetServerPrinterName() { return m_szServerPrinterName; }
DWORD CPrinterData::GetPlatform() { return m_dwPlatform; }
BOOL CPrinterData::IsDevModeChanged() { return (m_dwFlags & FLAG_DEVMODE_CHANGED) != 0; }
void* CPrinterData::GetAttachedObject() { return m_pAttachedObject; }
PRINTER_SETUP* CPrinterData::GetSavedPrinterSetup() { return m_pSavedPrinterSetup.get(); }
void CPrinterData::SetUIManager(CApiUIManager* pUIManager) { m_pUIManager = pUIManager; }
CApiUIManager* CPrinterData::GetUIManager() { return m_pUIManager; }
BYTE CPrinterData::IsClusterPrinter() { return m_bClusterPrinter; }
const WCHAR* CPrinterData::GetClusterResourceID() { return m_szClusterResourceID; }
void CPrinterData::SetPrinterWideSettings(BYTE bOn) { m_bPrinterWideSettings = bOn; }
BYTE CPrinterData::IsPrinterWideSettings() { return m_bPrinterWideSettings; }

BOOL CPrinterData::CreateScreenDC() {
    // Made on the first call and reused; after a failure the handle stays empty and the next call
    // tries again.
    if (!m_hScreenDC) m_hScreenDC.reset(CreateCompatibleDC(nullptr));
    return m_hScreenDC != nullptr;
}

void CPrinterData::SetUniversalDriver(BYTE bOn) { m_bUniversalDriver = bOn; }
BYTE CPrinterData::IsUniversalDriver() { return m_bUniversalDriver; }
BYTE CPrinterData::IsDocumentPropertiesMode() { return m_bDocumentPropertiesMode; }
void CPrinterData::SetDocumentPropertiesMode(BYTE bOn) { m_bDocumentPropertiesMode = bOn; }
void CPrinterData::SetModuleFlag(BYTE bFlag) { m_bModuleFlag = bFlag; }
BYTE CPrinterData::GetModuleFlag() { return m_bModuleFlag; }
const WCHAR* CPrinterData::GetCurrentUniversalModelName() { return m_szUniversalModelName; }
BYTE CPrinterData::IsAppProfileDevModeUsed() { return m_bAppProfileDevMode; }
const WCHAR* CPrinterData::GetAppPath() { return m_szAppPath; }
BYTE CPrinterData::IsExcel() { return m_bExcel; }
const WCHAR* CPrinterData::GetSpecificAppPath() { return m_szSpecificAppPath; }

WORD CPrinterData::GetFirstMemorySize() {
    const std::span<const MD_WORD> sizes = GetSizes(AsRecord<MD_MEMORY>(GetMemoryRecord()));
    return sizes.empty() ? 0 : sizes[0].Value;
}

BYTE CPrinterData::IsDeviceVerified() { return m_bDeviceVerified; }
void CPrinterData::SetDeviceVerified(BYTE bVerified) { m_bDeviceVerified = bVerified; }
const char* CPrinterData::GetTPHPortName() { return m_szTPHPortName; }
// A name over 259 characters is cut to leave room for the terminator; a null pointer isn't
// allowed.
void CPrinterData::SetTPHPortName(const char* szPortName) { StringCchCopyA(m_szTPHPortName, sizeof m_szTPHPortName, szPortName); }
