#include "tabprint/settings/CWMSettings.h"
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "printerdata/FontSubstitution.h"
#include "printerdata/JointValues.h"
#include "settings/ColorRules.h"
#include "tabprint/settings/TextDefaults.h"

namespace {

constexpr char COUNT[] = "ZqWMarkCount", DATA[] = "ZqWMarkData";
constexpr WORD CONFIDENTIAL = 1910, DRAFT = 1911, COPY = 1913, INTERNAL = 1914;   // texts

enum ColorName : WORD {   // texts
    BLACK = 1870,
    LIGHT_GRAY = 1871,
    RED = 1872,
    YELLOW = 1873,
    GREEN = 1874,
    CYAN = 1875,
    BLUE = 1876,
    MAGENTA = 1877,
    OTHER_BLACK = 1878,
    FIRST_GRAY = 1900,   // a tenth of black; each of the following has a tenth more
    LAST_GRAY = 1909     // black
};

struct Color {
    WORD wNameID;
    DWORD crColor;
};
constexpr Color COLORS[] = {{BLACK, 0x000000},          {LIGHT_GRAY, 0xC8C8C8},     {RED, 0x0000FF},
                            {YELLOW, 0x00FFFF},         {GREEN, 0x00FF00},          {CYAN, 0xFFFF00},
                            {BLUE, 0xFF0000},           {MAGENTA, 0xFF00FF},        {OTHER_BLACK, 0x000000},
                            {FIRST_GRAY, 0xE6E6E6},     {FIRST_GRAY + 1, 0xCCCCCC}, {FIRST_GRAY + 2, 0xB3B3B3},
                            {FIRST_GRAY + 3, 0x999999}, {FIRST_GRAY + 4, 0x808080}, {FIRST_GRAY + 5, 0x666666},
                            {FIRST_GRAY + 6, 0x4D4D4D}, {FIRST_GRAY + 7, 0x333333}, {FIRST_GRAY + 8, 0x1A1A1A},
                            {LAST_GRAY, 0x000000}};
constexpr Color GetColor(WORD wNameID) { return *std::ranges::find(COLORS, wNameID, &Color::wNameID); }
constexpr Color OF_COLOR_MODELS = GetColor(LIGHT_GRAY), MIDDLE_GRAY = GetColor(FIRST_GRAY + 2), DARK_GRAY = GetColor(FIRST_GRAY + 6);
constexpr Color GetDefaultColor(bool bColor) { return bColor ? OF_COLOR_MODELS : DARK_GRAY; }

constexpr bool IsInPalette(DWORD dwNameID) { return dwNameID >= BLACK && dwNameID <= OTHER_BLACK; }
constexpr bool IsInGrayPalette(DWORD dwNameID) { return dwNameID >= FIRST_GRAY && dwNameID <= LAST_GRAY; }
constexpr bool IsHue(DWORD dwNameID) { return dwNameID >= RED && dwNameID <= MAGENTA; }

template<class Character>
void SetText(void* pField, SIZE_T cchField, const std::basic_string<Character>& text) {   // fields lie at any address
    std::memset(pField, 0, cchField * sizeof(Character));
    std::memcpy(pField, text.data(), std::min(text.size(), cchField - 1) * sizeof(Character));
}
#define SET_TEXT(field, text) SetText(&(field), std::size(decltype(field){}), text)

std::u16string GetName(const WMARK_RECORD& record) { return STORED_TEXT(record.wszName); }

// Other drivers have shorter or longer ones. Programs may leave a wrong number beside today's: these are taken as they are.
SIZE_T GetRecordSize(SIZE_T cbData, DWORD dwCount) {
    const SIZE_T cbRecord = cbData / dwCount;
    const bool bOther = cbData % sizeof(WMARK_RECORD) && cbData % dwCount == 0 && cbRecord >= sizeof WMARK_RECORD::wszName;
    return bOther ? cbRecord : sizeof(WMARK_RECORD);
}

std::vector<WMARK_RECORD> TakeRecords(std::span<const BYTE> data, DWORD dwCount) {
    if (!dwCount) return {};
    const SIZE_T cbRecord = GetRecordSize(data.size(), dwCount);
    std::vector<WMARK_RECORD> records(data.size() / cbRecord);
    for (SIZE_T n = 0; n < records.size(); ++n) std::memcpy(&records[n], &data[n * cbRecord], std::min(cbRecord, sizeof(WMARK_RECORD)));
    return records;
}

std::optional<std::vector<WMARK_RECORD>> ReadRecords(const ValueStore& store) {   // nothing when they can't be read
    const JointValuesReader values(store);
    const std::optional<DWORD> count = values.Read(COUNT).Get<DWORD>();
    const std::optional<std::vector<BYTE>> data = values.Read(DATA).Take();
    if (!count || !data) return {};
    return TakeRecords(*data, *count);
}

bool WriteRecords(const ValueStore& store, const std::vector<WMARK_RECORD>& records) {
    const DWORD dwCount = static_cast<DWORD>(records.size());
    const std::string names[] = {DATA, COUNT};
    const NewValue values[] = {{names[1], REG_DWORD, AsBytes(dwCount)}, {names[0], REG_BINARY, AsBytes(records)}};
    return ReplaceJointValues(store, names, std::span(values).first(records.empty() ? 1 : 2));
}

}   // namespace

// ---- loading ------------------------------------------------------------------------------------------------------------------

BOOL CWMSettings::LoadWatermarks() {
    RemoveAll();
    m_bLoaded = true;
    const auto records = ReadRecords(ValueStore(m_printer, true));
    m_bUserUnread = !records;
    if (!LoadShared()) return FALSE;
    if (records && !Load(*records, TRUE)) return FALSE;
    ReplaceMissingFaces();
    LocalizeColors();
    AdjustColorsToOutput();
    return TRUE;
}

bool CWMSettings::LoadShared() {
    const auto records = ReadRecords(ValueStore(m_printer, false));
    m_bSharedUnread = !records;
    if (records && !records->empty()) return Load(*records, FALSE);
    const std::vector<WMARK_RECORD> predefined = BuildPredefinedWatermarks();
    if (!Load(predefined, FALSE)) return false;
    if (m_bNoSave || m_bSharedUnread || predefined.empty()) return true;
    constexpr DWORD IN_CURRENT_ORDER = 1;
    m_bSharedChanged = true;
    if (SaveShared()) m_printer.SetPrinterRegData("ZqPredefWMarkReverse", REG_DWORD, &IN_CURRENT_ORDER, sizeof IN_CURRENT_ORDER);
    m_bSharedChanged = false;   // by nobody: who can't store them gets the same ones again
    return true;
}

bool CWMSettings::Load(std::span<const WMARK_RECORD> records, BYTE bUser) {
    for (const WMARK_RECORD& stored : records) {
        WMARK_RECORD record = stored;
        if (record.bAngleFromPaper == 1) {
            const std::optional<LONG> lAngle = GetDiagonalAngle(m_printer);
            if (!lAngle) return false;
            record.lAngle = *lAngle;
            record.bAngleFromPaper = 0;
        }
        if (!bUser) record.bState = 0;
        if (bUser && FindWatermark(GetName(record).c_str()))
            m_hidden.push_back(stored);
        else
            m_watermarks.push_back({record, bUser, stored});
    }
    return true;
}

std::vector<WMARK_RECORD> CWMSettings::BuildPredefinedWatermarks() {
    const std::optional<LONG> lAngle = GetDiagonalAngle(m_printer);
    if (!lAngle) return {};
    const Language language = GetTextLanguage(m_printer);
    const bool bJapanese = language == LANG_JAPANESE, bColorModel = IsColorModel(Settings(&m_printer, m_printer.GetDevModeW()));
    const struct {
        WORD wTextID;
        const WCHAR* szSuffix;
        DWORD dwFontSize, dwMode;
        Color color;   // of models that print black only
    } TEXTS[] = {{CONFIDENTIAL, bJapanese ? u"" : u" 1", 120, 0, DARK_GRAY},
                 {bJapanese ? INTERNAL : CONFIDENTIAL, bJapanese ? u"" : u" 2", 100, 2, DARK_GRAY},
                 {DRAFT, u"", 150, 4, DARK_GRAY},
                 {COPY, u"", 180, 4, MIDDLE_GRAY}};
    std::vector<WMARK_RECORD> records;
    for (const auto& text : TEXTS) {
        WMARK_RECORD& record = records.emplace_back();
        SET_TEXT(record.wszName, LoadString(text.wTextID) + text.szSuffix);
        SET_TEXT(record.wszText, LoadString(text.wTextID));
        SET_TEXT(record.szFaceName, GetDefaultFace(m_printer));
        const Color color = bColorModel ? OF_COLOR_MODELS : text.color;
        SetColor(record, color.crColor, color.wNameID);
        record.dwTextID = text.wTextID;
        record.dwFontSize = text.dwFontSize;
        record.dwMode292 = text.dwMode;
        record.dwMode296 = 2;
        record.lAngle = *lAngle;
        record.bReserved320 = record.bReserved334 = record.bReserved335 = 1;
        record.dwReserved324 = 1;
        record.crColor2 = color.crColor;
        for (SIZE_T n = 0; n < std::size(record.acrCustom); ++n) record.acrCustom[n] = 0xFFFFFF;
    }
    return records;
}

BOOL CWMSettings::AddPredefinedWatermarks() {
    const std::vector<WMARK_RECORD> records = BuildPredefinedWatermarks();
    for (const WMARK_RECORD& record : records)
        if (!AddWatermark(record, FALSE)) return FALSE;
    if (!m_bNoSave && !records.empty()) SaveWatermarks();
    return !records.empty();
}

// ---- what this user sees ------------------------------------------------------------------------------------------------------

void CWMSettings::ReplaceMissingFaces() {
    const std::set<std::u16string> installed = ListSystemFonts();
    const std::string defaultFace = GetDefaultFace(m_printer);
    for (Watermark& watermark : m_watermarks) {
        if (watermark.bUser) continue;
        const std::string face = STORED_TEXT(watermark.record.szFaceName);
        DebugLogPrint("Fontname is [%s]\n", face.c_str());
        if (!installed.contains(FromAnsi(face))) SET_TEXT(watermark.record.szFaceName, defaultFace);
    }
}

void CWMSettings::SetColor(WMARK_RECORD& record, DWORD crColor, WORD wNameID) {
    record.crColor = crColor;
    record.dwColorNameID = wNameID;
    SET_TEXT(record.wszColorName, LoadString(wNameID));
}

void CWMSettings::LocalizeColors() {
    const bool bColor = PrintsInColor({&m_printer, m_printer.GetDevModeW()});
    const Color defaultColor = GetDefaultColor(bColor);
    for (Watermark& watermark : m_watermarks) {
        WMARK_RECORD& record = watermark.record;
        const Color* const pColor = std::ranges::find(COLORS, DWORD{record.crColor}, &Color::crColor);
        if (!bColor && (pColor == std::end(COLORS) || IsHue(pColor->wNameID))) SetColor(record, defaultColor.crColor, defaultColor.wNameID);
        if (const std::u16string name = LoadString(static_cast<WORD>(record.dwColorNameID)); !name.empty()) {
            SET_TEXT(record.wszColorName, name);
            continue;
        }
        const std::u16string stored = STORED_TEXT(record.wszColorName);
        const Color* const pNamed = std::ranges::find_if(COLORS, [&](const Color& color) { return LoadString(color.wNameID) == stored; });
        if (pNamed == std::end(COLORS))
            SetColor(record, defaultColor.crColor, defaultColor.wNameID);
        else
            record.dwColorNameID = pNamed->wNameID;
    }
}

void CWMSettings::AdjustColorsToOutput() {
    const Settings settings(&m_printer, m_printer.GetDevModeW());
    if (!IsColorModel(settings)) return;
    const bool bColor = PrintsInColor(settings);
    const Color color = GetDefaultColor(bColor);
    for (Watermark& watermark : m_watermarks) {
        const DWORD dwNameID = watermark.record.dwColorNameID;
        if (bColor ? IsInGrayPalette(dwNameID) : IsInPalette(dwNameID)) SetColor(watermark.record, color.crColor, color.wNameID);
    }
}

// ---- the list -------------------------------------------------------------------------------------------------------------------

CWMSettings::Position CWMSettings::Find(const WCHAR* szName) {
    if (!szName || !*szName) return m_watermarks.end();
    return std::ranges::find_if(m_watermarks, [&](const Watermark& each) { return !_wcsicmp(GetName(each.record).c_str(), szName); });
}

const CWMSettings::Watermark* CWMSettings::AddWatermark(const WMARK_RECORD& record, BYTE bUser) {
    if (!m_bLoaded) return nullptr;
    m_bSharedChanged |= !bUser;
    return &m_watermarks.emplace_back(Watermark{record, bUser, record});
}

const CWMSettings::Watermark* CWMSettings::UpdateWatermark(const WCHAR* szName, const WMARK_RECORD& record, BYTE bUser) {
    const Position found = Find(szName);
    if (found == m_watermarks.end()) return nullptr;
    m_bSharedChanged |= !bUser || !found->bUser;
    *found = {record, bUser, record};
    return &*found;
}

BOOL CWMSettings::Delete(Position position) {
    if (position == m_watermarks.end()) return FALSE;
    m_bSharedChanged |= !position->bUser;
    m_watermarks.erase(position);
    return TRUE;
}

BOOL CWMSettings::DeleteWatermark(const WCHAR* szName) { return Delete(Find(szName)); }

BOOL CWMSettings::DeleteWatermarkAt(DWORD dwPosition) {
    return dwPosition < m_watermarks.size() && Delete(std::next(m_watermarks.begin(), dwPosition));
}

const CWMSettings::Watermark* CWMSettings::FindWatermark(const WCHAR* szName) const {
    const Position found = const_cast<CWMSettings*>(this)->Find(szName);
    return found == m_watermarks.end() ? nullptr : &*found;
}

const CWMSettings::Watermark* CWMSettings::GetWatermarkAt(DWORD dwPosition) const {
    return dwPosition < m_watermarks.size() ? &*std::next(m_watermarks.begin(), dwPosition) : nullptr;
}

const WMARK_RECORD* CWMSettings::GetWatermark(const WCHAR* szName) const {
    const Watermark* const pFound = FindWatermark(szName);
    return pFound ? &pFound->record : nullptr;
}

BYTE CWMSettings::IsUserWatermark(const WCHAR* szName) const {
    const Watermark* const pFound = FindWatermark(szName);
    return pFound ? pFound->bUser : 0;
}

// What programs of all countries call the predefined ones, which are named in the language of whoever opened the list first.
const WMARK_RECORD* CWMSettings::FindByEnglishName(const WCHAR* szName) const {
    const auto getEnglishName = [this](const WMARK_RECORD& record) -> std::u16string {
        const std::u16string name = GetName(record), text = STORED_TEXT(record.wszText);
        if (!record.dwTextID || text.empty() || !name.starts_with(text)) return {};
        WCHAR szEnglish[std::size(WMARK_RECORD{}.wszText)] = {};
        m_printer.GetString(static_cast<WORD>(record.dwTextID), szEnglish, std::size(szEnglish), nullptr, TRUE, FALSE);
        return szEnglish + name.substr(text.size());
    };
    const auto found =
        std::ranges::find_if(m_watermarks, [&](const Watermark& each) { return !_wcsicmp(getEnglishName(each.record).c_str(), szName); });
    return found == m_watermarks.end() || !*szName ? nullptr : &found->record;
}

std::vector<const WMARK_RECORD*> CWMSettings::GetWatermarkList() const {
    std::vector<const WMARK_RECORD*> records;
    for (const Watermark& watermark : m_watermarks) records.push_back(&watermark.record);
    return records;
}

void CWMSettings::RemoveAll() {
    m_watermarks.clear();
    m_hidden.clear();
    m_bLoaded = m_bSharedChanged = m_bSharedUnread = m_bUserUnread = false;
}

// ---- saving -------------------------------------------------------------------------------------------------------------------

BOOL CWMSettings::SaveWatermarks() {
    const BOOL bUserSaved = SaveUserWatermarks();
    return SaveShared() && bUserSaved;
}

std::vector<WMARK_RECORD> CWMSettings::GatherStored(BYTE bUser) const {
    std::vector<WMARK_RECORD> records;
    for (const Watermark& watermark : m_watermarks)
        if (!watermark.bUser == !bUser) records.push_back(watermark.stored);
    return records;
}

BOOL CWMSettings::SaveUserWatermarks() {
    std::vector<WMARK_RECORD> records = GatherStored(TRUE);
    records.insert(records.end(), m_hidden.begin(), m_hidden.end());
    if (m_bUserUnread) return records.empty();
    if (records.empty() && m_printer.ReadUserValue(COUNT).IsAbsent()) return TRUE;
    return WriteRecords(ValueStore(m_printer, true), records);
}

BOOL CWMSettings::SaveShared() {
    if (!m_bSharedChanged) return TRUE;
    if (m_bSharedUnread || m_printer.IsThisClient()) return FALSE;   // they belong to the server
    if (!WriteRecords(ValueStore(m_printer, false), GatherStored(FALSE))) return FALSE;
    m_bSharedChanged = false;
    return TRUE;
}
