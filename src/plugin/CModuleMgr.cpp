#include "plugin/CModuleMgr.h"
#include <algorithm>
#include <cstring>
#include <limits>
#include "api/ApiObject.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "platform/registry.h"

namespace {
constexpr DWORD STAMP = 0x5A714D4D;   // "ZqMM", first character in the top byte
constexpr int USER_PLUGIN_INSTALLER = 1;
constexpr SIZE_T UNBOUNDED = std::numeric_limits<SIZE_T>::max();   // callers give room for the whole text
}

CModuleMgr::CModuleMgr(const WCHAR* szPrinterName, HANDLE hPrinter, BYTE bLimitedAccess, SharedDriverInfo pDriverInfo)
    : m_printerName(szPrinterName ? szPrinterName : u""),
      m_hPrinter(hPrinter),
      m_bLimitedAccess(bLimitedAccess),
      m_pDriverInfo(std::move(pDriverInfo)) {
    const CTraceScope trace("CModuleMgr::CModuleMgr 3");
    m_dwStamp = STAMP;
    m_dwVersion = 1;
}

CModuleMgr::~CModuleMgr() = default;

void* CModuleMgr::ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }

CApiUserPlugInInstaller_110* CModuleMgr::GetInterface(int nID) { return nID == USER_PLUGIN_INSTALLER ? &m_UserPlugInInstaller : nullptr; }

ULONGLONG CModuleMgr::GetFileVersion(const WCHAR* szPath) {
    const ULONGLONG ullVersion = GetFileVersion64(szPath);
    const DWORD dwError = ullVersion ? ERROR_SUCCESS : GetLastError();
    const bool bHasNone = dwError == ERROR_RESOURCE_DATA_NOT_FOUND || dwError == ERROR_RESOURCE_TYPE_NOT_FOUND;
    m_bFailed |= !ullVersion && !bHasNone;
    return ullVersion;
}

// ---- the printer ----------------------------------------------------------------------------------------------------
bool CModuleMgr::OpenQZPrinter() {
    const CTraceScope trace("CModuleMgr::OpenQZPrinter()");
    if (m_printerName.empty()) {
        DebugLogPrint(" *** CModuleMgr::OpenQZPrinter() - no printer name yet\n");
        return false;
    }
    if (m_hPrinter) return true;

    const auto open = [this](DWORD dwAccess) {
        PRINTER_DEFAULTSW defaults = {.pDatatype = nullptr, .pDevMode = nullptr, .DesiredAccess = dwAccess};
        return OpenPrinterW(m_printerName.data(), &m_hPrinter, &defaults);
    };
    if (!m_bLimitedAccess) {
        DebugLogPrintW(u"CModuleMgr::OpenQZPrinter()- OpenPrinterW PRINTER_ALL_ACCESS - %s\n", m_printerName.c_str());
        open(PRINTER_ALL_ACCESS);
    }
    if (!m_hPrinter) {
        DebugLogPrint("CModuleMgr::OpenQZPrinter()- OpenPrinterW - PRINTER_ACCESS_USE\n");
        open(PRINTER_ACCESS_USE);
    }
    if (!m_hPrinter) DebugLogPrint(" *** CModuleMgr::OpenQZPrinter(): Error# %d - Could not open the printer\n", GetLastError());
    m_hOwnPrinter.reset(m_hPrinter);
    return m_hPrinter != nullptr;
}

void CModuleMgr::CloseQZPrinter() {
    const CTraceScope trace("CModuleMgr::CloseQZPrinter()");
    DebugLogPrint("m_hPrinter - %d, m_bOwnHandle - %d, m_bLimitedAccess - %d\n", m_hPrinter, m_hOwnPrinter != nullptr, m_bLimitedAccess);
    if (!m_hOwnPrinter) return;
    m_hOwnPrinter.reset();
    m_hPrinter = nullptr;
}

void CModuleMgr::UsePrinter(HANDLE hPrinter) {
    m_hOwnPrinter.reset();
    m_hPrinter = hPrinter;
    m_bLimitedAccess = !hPrinter;
}

void CModuleMgr::SetPrinterHandle(HANDLE hPrinter) {
    if (!m_hPrinter) m_hPrinter = hPrinter;
}

StoredValue CModuleMgr::ReadPrinterValue(const char* szValueName) {
    std::u16string name = WidenName(szValueName);
    StoredValue value = StoredValue::Unreadable();
    if (!name.empty() && OpenQZPrinter())
        value = ReadWholeValue([&](DWORD* pdwType, BYTE* pData, DWORD* pcbData) {
            return static_cast<LONG>(GetPrinterDataW(m_hPrinter, name.data(), pdwType, pData, *pcbData, pcbData));
        });
    m_bUnread |= value.IsUnreadable();
    m_bFailed |= value.IsUnreadable();
    return value;
}

BOOL CModuleMgr::SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) {
    const CTraceScope trace("CModuleMgr::SetPrinterRegData()");
    DebugLogPrint("    szValueName - %s\n", szValueName);
    BYTE* const pBytes = static_cast<BYTE*>(const_cast<void*>(pData));
    if (OpenQZPrinter() && SetPrinterDataW(m_hPrinter, WidenName(szValueName).data(), dwType, pBytes, cbData) == ERROR_SUCCESS) return TRUE;
    m_bFailed |= !m_pNewRegistrations;   // this user may store nothing else either, now and later
    return FALSE;
}

// Switched on with the first registrations, wherever they are kept.
BOOL CModuleMgr::IsPluginSupport() { return m_pNewRegistrations || ReadPrinterValue("QzPluginSupport").Get<DWORD>().value_or(0) != 0; }

// ---- its driver and model -------------------------------------------------------------------------------------------
const DRIVER_INFO_3W* CModuleMgr::GetDriverInfo3W() {
    if (!m_pDriverInfo && OpenQZPrinter()) m_pDriverInfo = ReadDriverInfo(m_hPrinter);
    return m_pDriverInfo.get();
}

std::u16string CModuleMgr::GetDriverDirectory() {
    const DRIVER_INFO_3W* pInfo = GetDriverInfo3W();
    return pInfo ? std::u16string(GetFolder(pInfo->pDriverPath)) : std::u16string();
}

// The driver's own, whichever model a universal printer uses. Few ask for it, and many managers are made.
const MD_BASE* CModuleMgr::GetModelHeader() {
    const DRIVER_INFO_3W* pInfo = m_pModel ? nullptr : GetDriverInfo3W();
    if (pInfo) m_pModel = LoadModel("CModuleMgr", pInfo->pDataFile);
    return m_pModel ? m_pModel->GetHeader() : nullptr;
}

BOOL CModuleMgr::IsPDLSupported(WORD wPDLID) {
    const MD_BASE* pModel = GetModelHeader();
    if (!pModel) return FALSE;
    return wPDLID == PDL_MERROW || std::ranges::any_of(GetPDLList(pModel), [&](const MD_WORD& pdl) { return pdl.Value == wPDLID; });
}

// ---- texts ----------------------------------------------------------------------------------------------------------
char* CModuleMgr::CopyStringA(char* szDest, const char* szSource) { return std::strcpy(szDest, szSource); }
WCHAR* CModuleMgr::CopyStringW(WCHAR* szDest, const WCHAR* szSource) {
    return std::char_traits<WCHAR>::copy(szDest, szSource, wcslen(szSource) + 1);
}

template<class Dest, class Source>
static Dest* Convert(Dest* szDest, const Source* szSource, BYTE bConvert) {
    if (!ConvertText(szDest, UNBOUNDED, szSource, CP_ACP, bConvert ? Conversion::Forced : Conversion::ByCodePage) && szSource)
        DebugLogPrint("CModuleMgr::CopyString(): Error - Could not convert the string!\n");
    return szDest;
}
char* CModuleMgr::CopyStringAW(char* szDest, const WCHAR* szSource, BYTE bConvert) { return Convert(szDest, szSource, bConvert); }
WCHAR* CModuleMgr::CopyStringWA(WCHAR* szDest, const char* szSource, BYTE bConvert) { return Convert(szDest, szSource, bConvert); }
