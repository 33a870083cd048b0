#include "printticket/provider/TicketRows.h"
#include <unordered_map>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "settings/LayoutFields.h"
#include "settings/PagesPerSheet.h"

namespace {

using namespace setting;

// ---- conditions ----------------------------------------------------------------------------------------------------------
bool HasFreePageOrder(const Settings& settings) { return !settings.pModel || !settings.pModel->Flags1.FixedPageOrder; }
bool PrintsImagesItself(const Settings& settings) {
    constexpr DWORD BY_THE_SYSTEM = PdlSet(PDL_PCLXL, PDL_PCL5C, PDL_PCL5E, PDL_MERROW);
    return settings.pSetup && !IsInPdlSet(BY_THE_SYSTEM, settings.pSetup->bPdlID);
}

// ---- words ---------------------------------------------------------------------------------------------------------------
constexpr TicketKeyword ORIENTATIONS[] = {
    {DMORIENT_PORTRAIT, Psk(u"Portrait")},
    {DMORIENT_LANDSCAPE, Psk(u"Landscape")},
    {DMORIENT_PORTRAIT | TURNED, Psk(u"ReversePortrait")},
    {DMORIENT_LANDSCAPE | TURNED, Psk(u"ReverseLandscape")},
};
constexpr TicketKeyword COLLATIONS[] = {{1, Psk(u"Collated")}, {0, Psk(u"Uncollated")}};
constexpr TicketKeyword PAGE_ORDERS[] = {{0, Psk(u"Standard")}, {1, Psk(u"Reverse")}};
constexpr TicketKeyword MIRRORS[] = {{0, Psk(u"None")}, {1, Psk(u"MirrorImageHeight")}, {1, Psk(u"MirrorImageWidth")}};
constexpr TicketKeyword NEGATIVES[] = {{0, Psk(u"None")}, {1, Psk(u"Negative")}};
constexpr TicketKeyword BORDERS[] = {{0, Psk(u"None")}, {1, Priv(u"Line")}};
constexpr TicketKeyword PAGE_ORDERS_ON_SHEET[] = {
    {NUP_ORDER_AUTOMATIC, Priv(u"Auto")},
    {RIGHT_DOWN, Psk(u"RightBottom")},
    {0, Psk(u"RightBottom")},
    {LEFT_DOWN, Psk(u"LeftBottom")},
    {1, Psk(u"LeftBottom")},
    {DOWN_RIGHT, Psk(u"BottomRight")},
    {2, Psk(u"BottomRight")},
    {UP_RIGHT, Psk(u"TopRight")},
    {3, Psk(u"TopRight")},
    {DOWN_LEFT, Psk(u"BottomLeft")},
    {UP_LEFT, Psk(u"TopLeft")},
    {RIGHT_UP, Psk(u"RightTop")},
    {LEFT_UP, Psk(u"LeftTop")},
};

// ---- rows ------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"PageOrientation"), .words = ORIENTATIONS, .field = ORIENTATION},
    {.name = Psk(u"JobCollateAllDocuments"), .words = COLLATIONS, .field = COLLATE},
    {.name = Psk(u"JobPageOrder"),
     .words = PAGE_ORDERS,
     .field = MAIN_FIELD(PrintFlags.bReversePageOrder),
     .isRead = HasFreePageOrder,
     .bResets = true},
    {.name = Psk(u"PageMirrorImage"), .words = MIRRORS, .field = MAIN_FIELD(Image.bMirror), .isRead = PrintsImagesItself, .bResets = true},
    {.name = Psk(u"PageNegativeImage"),
     .words = NEGATIVES,
     .field = MAIN_FIELD(Image.bNegative),
     .isRead = PrintsImagesItself,
     .bResets = true},
    {.name = Psk(u"PresentationDirection"), .words = PAGE_ORDERS_ON_SHEET, .field = PAGE_ORDER_ON_SHEET, .bReadByItsFeature = true},
    {.name = Priv(u"BorderStyle"), .words = BORDERS, .field = MAIN_FIELD(Nup.bBorder), .bReadByItsFeature = true},
};

constexpr ParameterRange PERCENT = {u"100", u"20", u"500", u"percent"};
constexpr TicketRow PARAMETERS[] = {
    {.name = Psk(u"JobCopiesAllDocuments"), .type = XSD_INTEGER, .field = DEVMODE_FIELD(dmCopies), .lMin = 1, .lMax = 0x7FFF},
    {.name = Psk(u"PageScalingScale"),
     .type = XSD_INTEGER,
     .field = SCALE,
     .isWritten = IsScaled,
     .lMin = 1,
     .lMax = 500,
     .isOffered = Always,
     .feature = Psk(u"PageScaling"),
     .range = PERCENT},
    {.name = Priv(u"PageScalingValue"),
     .type = XSD_INTEGER,
     .field = ZOOM,
     .isWritten = IsScaledOrZoomed,
     .lMin = 20,
     .lMax = 500,
     .isOffered = Always,
     .feature = Psk(u"PageScaling"),
     .range = PERCENT},
};

// One entry a theme; each has a source file of its own.
constexpr const TicketRowSet* ROW_SETS[] = {&PAGE_ROWS,      &COLOR_ROWS, &STORAGE_ROWS, &ACCOUNT_ROWS,
                                            &FINISHING_ROWS, &COVER_ROWS, &POSTER_ROWS,  &WATERMARK_ROWS};

using RowIndex = std::unordered_multimap<std::u16string_view, const TicketRow*>;   // by the local part of the name

RowIndex MakeIndex(std::span<const TicketRow> TicketRowSet::*pRows) {
    RowIndex index;
    for (const TicketRowSet* pSet : ROW_SETS)
        for (const TicketRow& row : pSet->*pRows) index.emplace(row.name.szLocal, &row);
    return index;
}

const TicketRow* FindRow(const RowIndex& index, XmlName name) {
    if (!name) return nullptr;
    const auto [first, last] = index.equal_range(name.szLocal);
    const auto it = std::find_if(first, last, [&](const auto& entry) { return IsSameName(entry.second->name, name); });
    return it != last ? it->second : nullptr;
}

bool IsTrue(SettingCondition condition, const Settings& settings) { return !condition || condition(settings); }
bool IsLocked(const TicketRow& row, const Settings& settings) { return row.isLocked && row.isLocked(settings); }

bool SaysNothing(const TicketRow& feature, const XmlName& unknownWord) {
    if (feature.bKeepsUnknown || feature.bResets) return feature.bKeepsUnknown;
    return !unknownWord.szUri || std::u16string_view(unknownWord.szUri) != feature.words.front().name.szUri;   // a word of others
}

}   // namespace

constinit const TicketRowSet PAGE_ROWS = {FEATURES, PARAMETERS};
std::span<const TicketRowSet* const> GetAllTicketRows() { return ROW_SETS; }

const TicketRow* FindFeatureRow(XmlName name) {
    static const RowIndex s_index = MakeIndex(&TicketRowSet::features);
    return FindRow(s_index, name);
}

const TicketRow* FindParameterRow(XmlName name) {
    static const RowIndex s_index = MakeIndex(&TicketRowSet::parameters);
    return FindRow(s_index, name);
}

HRESULT GetOptionOf(const TicketRow& feature, const Settings& settings, XmlName* pOption) {
    *pOption = {};
    if (!feature.field.exists(settings)) return S_FALSE;
    if (!IsTrue(feature.isWritten, settings)) return S_OK;
    const TicketKeyword* pWord = FindByValue(feature.words, ToMember<LONG>(feature.field.get(settings)));
    *pOption = pWord ? pWord->name : feature.words.front().name;
    return S_OK;
}

HRESULT GetTextOf(const TicketRow& parameter, const Settings& settings, std::u16string* pText) {
    pText->clear();
    if (!parameter.field.exists(settings) || !IsTrue(parameter.isWritten, settings)) return S_FALSE;
    if (parameter.text.get) {
        *pText = parameter.text.get(settings);
        return pText->empty() && !parameter.bMayBeEmpty ? S_FALSE : S_OK;
    }
    const double value = parameter.field.get(settings);
    if (!parameter.words.empty()) {
        const TicketKeyword* pWord = FindByValue(parameter.words, ToMember<LONG>(value));
        *pText = (pWord ? pWord : &parameter.words.front())->name.szLocal;
        return S_OK;
    }
    WCHAR szText[64];
    if (IsSameName(parameter.type, XSD_DECIMAL))
        FormatW(szText, std::size(szText), u"%.2f", value);
    else
        FormatW(szText, std::size(szText), u"%d", ToMember<LONG>(value));
    *pText = szText;
    return S_OK;
}

HRESULT SetOptionOf(const TicketRow& feature, const Settings& settings, const XmlName& option) {
    if (!feature.field.exists(settings) || !feature.field.set || IsLocked(feature, settings)) return S_FALSE;
    const TicketKeyword* pWord = &feature.words.front();
    if (IsTrue(feature.isRead, settings)) {
        if (const TicketKeyword* pNamed = FindByName(feature.words, option))
            pWord = pNamed;
        else if (SaysNothing(feature, option))
            return S_FALSE;
    }
    feature.field.set(settings, pWord->lValue);
    return S_OK;
}

HRESULT SetTextOf(const TicketRow& parameter, const Settings& settings, const std::u16string& text) {
    if (!parameter.field.exists(settings) || !IsTrue(parameter.isRead, settings) || IsLocked(parameter, settings)) return S_FALSE;
    if (parameter.text.set) return parameter.text.set(settings, text) ? S_OK : S_FALSE;
    if (!parameter.field.set) return S_FALSE;
    if (!parameter.words.empty()) {
        const auto isWord = [&](const TicketKeyword& word) { return text == word.name.szLocal; };
        const auto pWord = std::ranges::find_if(parameter.words, isWord);
        const bool bKnown = pWord != parameter.words.end();
        if (!bKnown && !parameter.bResets) return S_FALSE;
        parameter.field.set(settings, bKnown ? pWord->lValue : parameter.words.front().lValue);
        return S_OK;
    }
    double value = wcstod(text.c_str(), nullptr);
    if (!IsSameName(parameter.type, XSD_DECIMAL)) value = std::trunc(value);
    if (!(value >= parameter.lMin && value <= parameter.lMax)) return S_FALSE;
    parameter.field.set(settings, value);
    return S_OK;
}
