#include "tabprint/settings/CSPKGSettings.h"
#include <algorithm>
#include <cstring>
#include "api/CApiModuleMgr.h"
#include "common/TextConvert.h"
#include "tabprint/settings/TextDefaults.h"

namespace {

constexpr WORD TEXT = 8018, ITEM = 8218, BLACK = 1870;   // texts
constexpr DWORD FIELD_SWITCH13 = 13, FIELD_SWITCH20 = 20, FIELD_OVERPRINT = 21;

template<SIZE_T cchField>
void SetText(WCHAR (&szField)[cchField], const std::u16string& text) {
    std::ranges::fill(szField, u'\0');
    std::copy_n(text.data(), std::min(text.size(), cchField - 1), szField);
}

}   // namespace

CSPKGSettings& CSPKGSettings::operator=(const CSPKGSettings& other) {
    if (this == &other) return *this;
    m_dwKind = other.m_dwKind;
    if (m_dwKind == TEXT_RECORD) m_text = other.m_text;
    if (m_dwKind == ITEM_RECORD) m_items = other.m_items;
    SetPrinterData(other.m_pPrinter);
    return *this;
}

void CSPKGSettings::SetPrinterData(CApiPrinterData* pPrinter) {
    m_pPrinter = pPrinter;
    m_pStrings.reset();
}

// ---- fields -----------------------------------------------------------------------------------------------------------------------

CSPKGSettings::Field CSPKGSettings::FindField(DWORD dwFieldID) {
#define FIELD(member) \
    { &(member), sizeof(member) }
    const Field FIELDS[] = {
        // by id
        FIELD(m_text.wszTexts[0]),
        FIELD(m_text.wszTexts[1]),
        FIELD(m_text.wszTexts[2]),
        FIELD(m_text.wszTexts[3]),
        FIELD(m_text.adwValues4[0]),
        FIELD(m_text.adwValues4[1]),
        FIELD(m_text.adwValues4[2]),
        FIELD(m_text.szFaceName),
        FIELD(m_text.crColor),
        FIELD(m_text.dwColorNameID),
        FIELD(m_text.wszColorName),
        FIELD(m_text.dwFontSize),
        FIELD(m_text.dwValue12),
        FIELD(m_text.bSwitch13),
        FIELD(m_text.lAngle),
        FIELD(m_text.bSwitch15),
        FIELD(m_text.dwValue16),
        FIELD(m_text.dwValue17),
        FIELD(m_text.dwValue18),
        FIELD(m_text.dwContrast),
        FIELD(m_text.bSwitch20),
        FIELD(m_text.bOverprint),
        {},
        FIELD(m_text.dwValue23),
        FIELD(m_text.abData24),
        FIELD(m_text.dwValue25),
        FIELD(m_dwKind),
    };
#undef FIELD
    return dwFieldID < std::size(FIELDS) ? FIELDS[dwFieldID] : Field();
}

bool CSPKGSettings::PrintsOver() const {
    const MD_BASE* const pModel = m_pPrinter ? m_pPrinter->GetModelHeader() : nullptr;
    return pModel && pModel->Flags7.DefaultOverprintSW;
}

void CSPKGSettings::SetValue(DWORD dwFieldID, const void* pValue) {
    const Field field = FindField(dwFieldID);
    if (!field.pValue || !pValue) return;
    std::memcpy(field.pValue, pValue, field.cbValue);
    GetValue(dwFieldID);   // some don't keep every value
}

void* CSPKGSettings::GetValue(DWORD dwFieldID) {
    if (dwFieldID == FIELD_SWITCH13) m_text.bSwitch13 = 1;
    if ((dwFieldID == FIELD_SWITCH20 || dwFieldID == FIELD_OVERPRINT) && PrintsOver()) m_text.bSwitch20 = 1;
    return FindField(dwFieldID).pValue;
}

void CSPKGSettings::SetItemText(DWORD dwItem, const WCHAR* szText) {
    if (dwItem < std::size(m_items.wszTexts) && szText) SetText(m_items.wszTexts[dwItem], szText);
}

const WCHAR* CSPKGSettings::GetItemText(DWORD dwItem) const {
    return dwItem < std::size(m_items.wszTexts) ? m_items.wszTexts[dwItem] : nullptr;
}

// ---- what they are at first ---------------------------------------------------------------------------------------------------------

void CSPKGSettings::SetTextDefaults(CApiPrinterData& printer) {
    constexpr DWORD MIDDLE_CONTRAST = 4, MOST_CONTRASTS = 9;
    if (m_pPrinter != &printer) SetPrinterData(&printer);
    m_text = {};
    SetText(m_text.wszTexts[0], LoadString(TEXT));
    SetText(m_text.wszTexts[1], LoadString(TEXT));
    SetText(m_text.wszColorName, LoadString(BLACK));
    const std::string face = GetDefaultFace(
        GetTextLanguage(printer), [this](WORD wID) { return ToAnsi(LoadString(wID)); }, "ARIAL");
    std::copy_n(face.data(), std::min(face.size(), std::size(m_text.szFaceName) - 1), m_text.szFaceName);
    m_text.adwValues4[0] = 1;
    m_text.dwColorNameID = BLACK;
    m_text.dwFontSize = 72;
    m_text.lAngle = GetDiagonalAngle(printer).value_or(0);
    m_text.bSwitch13 = 1;
    m_text.dwValue17 = 14;
    m_text.dwValue18 = m_text.dwValue23 = 1;
    const MD_BASE* const pModel = printer.GetModelHeader();
    const DWORD dwContrast = pModel ? DWORD{pModel->SWMKTextContrast} : 0;
    m_text.dwContrast = dwContrast >= 1 && dwContrast <= MOST_CONTRASTS ? dwContrast - 1 : MIDDLE_CONTRAST;
    m_text.bOverprint = PrintsOver();
}

void CSPKGSettings::SetItemDefaults() {
    m_items = {.wszTexts = {},
               .adwCodes = {4, 5, 2, 3},
               .crColor = 0,
               .dwColorNameID = BLACK,
               .wszColorName = {},
               .awValues = {0, 3},
               .bSwitch = 0};
    SetText(m_items.wszTexts[0], LoadString(ITEM));
    SetText(m_items.wszColorName, LoadString(BLACK));
}

// ---- texts --------------------------------------------------------------------------------------------------------------------------

std::unique_ptr<CSPKGSettings::Strings> CSPKGSettings::OpenStrings() const {
    CApiModuleMgr* const pModuleMgr = m_pPrinter ? m_pPrinter->GetModuleMgr() : nullptr;
    const WCHAR* const szName = pModuleMgr ? pModuleMgr->GetModNameW(u"QVSP60_%s.dll") : nullptr;
    if (!szName || !*szName) return nullptr;
    auto pStrings = std::make_unique<Strings>();
    pStrings->module.reset(LoadLibraryW((std::u16string(m_pPrinter->GetDriverDirectory()) + szName).c_str()));
    const PRINTER_SETUP* const pSetup = m_pPrinter->ViewPrinterSetup();
    const LANGID wWanted = pSetup && pSetup->bLanguageOverride ? static_cast<LANGID>(pSetup->dwLanguageID) : m_pPrinter->GetUILanguage();
    for (const LANGID wLanguage : {wWanted, LANGID{LANG_ENGLISH}})
        if (pStrings->module &&
            pStrings->table.LoadStringTable(pStrings->module.get(), CResourceManager::GetLanguageTableID(wLanguage), "Strings") &&
            pStrings->table.SelectLanguage(wLanguage))
            return pStrings;
    return nullptr;
}

std::u16string CSPKGSettings::LoadString(WORD wStringID) {
    if (!m_pStrings) m_pStrings = OpenStrings();
    WCHAR szText[260] = {};
    if (m_pStrings) m_pStrings->table.GetString(wStringID, szText, std::size(szText));
    return szText;
}
