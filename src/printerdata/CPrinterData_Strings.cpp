#include <algorithm>
#include <cstring>
#include <limits>
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterTexts.h"

namespace {
constexpr char TABLE_TYPE[] = "Strings";
constexpr WCHAR TABLE_TYPE_W[] = u"Strings";
constexpr WORD PARTNER_TABLE_ID = 101, PARTNER_WIDE_TABLE_ID = 102;
constexpr LANGID ENGLISH = 9;
constexpr BYTE FIXED_LANGUAGES[] = {17, 18, 192, 193, 30, 42, 13};   // whose users see them whatever the printer's setup says

constexpr WORD STRING_TONER_SAVING = 21, STRING_TONER_LITE = 50;
constexpr WORD STRINGS_OF_ALL_BRANDS[] = {5925, 8951, 6487, 6425};   // though they are about toner
}

// ---- languages ------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::SelectStringLanguage(WORD wLanguageID) { return m_ResourceManager.SelectLanguage(wLanguageID); }
WORD CPrinterData::GetStringLanguage() { return m_ResourceManager.GetLanguage(); }
WORD CPrinterData::GetUILanguage() { return m_ResourceManager.GetUILanguage(); }
WORD CPrinterData::GetSystemDefaultLanguage() { return CResourceManager::GetSystemDefaultLanguage(); }
DWORD CPrinterData::GetResourceLangID() { return m_dwResourceLangID; }

LANGID CPrinterData::GetDialogLanguage() const {
    const bool bOverride = m_pPrinterSetup && m_pPrinterSetup->bLanguageOverride;
    return bOverride ? static_cast<LANGID>(m_pPrinterSetup->dwLanguageID) : m_ResourceManager.GetUILanguage();
}

LANGID CPrinterData::GetTextLanguage() const {
    const LANGID wUILanguage = m_ResourceManager.GetUILanguage();
    const bool bFixed = std::ranges::find(FIXED_LANGUAGES, static_cast<BYTE>(wUILanguage)) != std::end(FIXED_LANGUAGES);
    return bFixed ? wUILanguage : GetDialogLanguage();
}

// ---- the modules that hold the texts -----------------------------------------------------------------------------------------

HMODULE CPrinterData::GetResourceModule() { return m_hResourceModule; }

HMODULE CPrinterData::LoadResourceModule(const WCHAR* szPattern) {
    if (m_bClusterPrinter && !FindClusterDriverDirectory()) {
        DebugLogPrint(" *** CLUS1 CPrinterData::GetString(): Error! GetPrinterDriver() failed, error# %d\n", GetLastError());
        return nullptr;
    }
    WCHAR szName[MAX_PATH] = {}, szPath[2 * MAX_PATH];
    CApiModuleMgr* pModuleMgr = GetModuleMgr();
    if (pModuleMgr) pModuleMgr->GetDLLNameFromEnvRegistryW(szPattern, szName, MAX_PATH);
    FormatW(szPath, std::size(szPath), u"%s%s", m_szDriverDirectory, szName);
    char szPathA[2 * MAX_PATH];
    const bool bNamed = *szName && ConvertText(szPathA, sizeof szPathA, szPath, CP_ACP, Conversion::Forced);
    const HMODULE hModule = bNamed ? DLM_LoadDll(szPathA) : nullptr;
    if (*szName && !bNamed) NoteFailedRead();
    if (!hModule) DebugLogPrint(" *** CPrinterData::GetString() : Error loading the resource file: %s\n", szPath);
    return hModule;
}

BOOL CPrinterData::LoadStringTables(LANGID wLanguage) {
    if (const MD_BASE* pModel = GetModelHeader(); pModel && pModel->Flags1.OEM_ID) LoadOEMResource(0);
    m_hResourceModule = LoadResourceModule(u"QVRc60_%s.dll");
    if (!m_hResourceModule) return FALSE;
    m_ResourceManager.LoadSubStringTable(m_hResourceModule, CResourceManager::SUB_TABLE_ID, TABLE_TYPE);
    if (!m_ResourceManager.LoadStringTable(m_hResourceModule, CResourceManager::DEFAULT_TABLE_ID, TABLE_TYPE)) return FALSE;
    m_ResourceManager.SaveSection();

    const WORD wTableID = CResourceManager::GetLanguageTableID(wLanguage);
    const bool bOwnTable =
        wTableID != CResourceManager::DEFAULT_TABLE_ID && m_ResourceManager.LoadStringTable(m_hResourceModule, wTableID, TABLE_TYPE);
    m_wStringLanguage = static_cast<BYTE>(wLanguage);
    m_dwResourceLangID = bOwnTable ? wLanguage : ENGLISH;
    return TRUE;
}

BOOL CPrinterData::LoadOEMResource(DWORD) {
    const HMODULE hModule = LoadResourceModule(u"QVEM60_%s.dll");
    if (!hModule) return FALSE;
    m_ResourceManager.LoadExtStringTable(hModule, PARTNER_TABLE_ID, TABLE_TYPE);
    m_ResourceManager.LoadExtStringTableW(hModule, MakeIntResourceW(PARTNER_WIDE_TABLE_ID), TABLE_TYPE_W);
    return m_ResourceManager.SelectExtLanguage(GetUILanguage()) || m_ResourceManager.SelectExtLanguage(ENGLISH);
}

// ---- texts -------------------------------------------------------------------------------------------------------------------

LONG CPrinterData::GetString(WORD wStringID, WCHAR* szText, DWORD cchText, BYTE* pbTextForm, BYTE bEnglish, BYTE) {
    if (!szText || !cchText) return 0;
    szText[0] = 0;
    if (m_dwFlags & FLAG_NO_STRINGS) return -1;
    const LANGID wLanguage = GetTextLanguage();
    if (!m_ResourceManager.HasStringTable() && !LoadStringTables(wLanguage)) {
        m_dwFlags |= FLAG_NO_STRINGS;   // asking for the module again and again would slow everything down
        return 0;
    }
    const LONG cchBuffer = static_cast<LONG>(std::min<DWORD>(cchText, std::numeric_limits<LONG>::max()));
    if (!bEnglish) {
        const LONG cch = GetPartnerString(&wStringID, szText, cchBuffer, pbTextForm);
        if (cch >= 0) return cch;
    }
    if (wStringID == SUB_TABLE_TEXT) return m_ResourceManager.GetSubText(wStringID, szText, cchBuffer);

    if (bEnglish || !m_ResourceManager.SelectLanguage(wLanguage)) return GetEnglishString(wStringID, szText, cchBuffer, pbTextForm);
    const LONG cch = m_ResourceManager.GetString(wStringID, szText, cchBuffer, pbTextForm);
    if (cch < 1) GetEnglishString(wStringID, szText, cchBuffer, pbTextForm);   // callers may want to know that it isn't translated
    return cch;
}

// Partner brands have texts of their own. Where they call toner saving by another name, so do the texts about it.
LONG CPrinterData::GetPartnerString(WORD* pwStringID, WCHAR* szText, LONG cchText, BYTE* pbTextForm) {
    const MD_BASE* pModel = GetModelHeader();
    if (!pModel || !pModel->Flags1.OEM_ID) return -1;
    if (pModel->Flags6.OEM_Toner_lite) {
        if (*pwStringID == STRING_TONER_SAVING) *pwStringID = STRING_TONER_LITE;
        if (std::ranges::find(STRINGS_OF_ALL_BRANDS, *pwStringID) != std::end(STRINGS_OF_ALL_BRANDS)) return -1;
    }
    return m_ResourceManager.GetExtString(*pwStringID, szText, cchText, pbTextForm);
}

LONG CPrinterData::GetEnglishString(WORD wStringID, WCHAR* szText, LONG cchText, BYTE* pbTextForm) {
    m_ResourceManager.RestoreSection();
    const LONG cch =
        m_ResourceManager.SelectLanguage(ENGLISH) ? m_ResourceManager.GetString(wStringID, szText, cchText, pbTextForm) : LONG{-1};
    m_ResourceManager.ResetSection();
    m_ResourceManager.SelectLanguage(m_wStringLanguage);
    return cch;
}
