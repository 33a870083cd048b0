/*
 * Writes the features for resolution and font mode and completes a watermark feature that the
 * document already has. For resolution, WritePageResolution walks the model's list of codes:
 * FindRow picks the table row that fits the code, the model's group and the settings, and
 * WriteResolutionOption turns it into an option. Conversion and bits per pixel can carry over from
 * one entry to the next, so the codes have to be handled in the order of the list.
 */
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "api/PrivateBlocks.h"
#include "printticket/caps/CapabilitiesWriter.h"

namespace {

enum StringId : WORD {
    STRING_1200_FINE = 31,
    STRING_1200_FAST = 34,
    STRING_1200 = 36,
    STRING_RESOLUTION = 39,
    STRING_600 = 43,
    STRING_300 = 44,
    STRING_RASTER_FONT = 101,
    STRING_OUTLINE_FONT = 102,
    STRING_FONT_MODE = 805,
    STRING_TRUETYPE_FONT = 1550,
    STRING_OTHER_RESOLUTION = 1912,
};

// What decides about an entry of the model's list beside its code.
struct ResolutionChoice {
    DWORD dwGroup = 0;   // NewResolutionGroupID
    MODEL_ID model = {};
    // May be null. The two tests that read it then answer false, and the search goes on to a later
    // row.
    const PD_MAIN* pMain = nullptr;
    bool bPCL5 = false;
    // Changes with each entry, unlike the members above, which hold for the whole list.
    bool bFirst = false;
};

// Tells whether group 3 shows the fine 600 code as plain Resolution600; otherwise the next row
// names it Resolution1200.
bool IsPlain600Model(const ResolutionChoice& choice) {
    return choice.pMain && choice.pMain->nQualityMode == QUALITY_HIGH && IsModelIn(choice.model, {{2, 81, 83}});
}
// Draft is enough by itself. Custom quality counts only at 600 without the fine flag: custom at
// 600 with it gives false, and group 6 then gets Resolution1200Fast with 2 bits instead of
// Resolution600 with 1.
bool IsPlain600Quality(const ResolutionChoice& choice) {
    if (!choice.pMain) return false;
    if (choice.pMain->nQualityMode == QUALITY_DRAFT) return true;
    return choice.pMain->nQualityMode == QUALITY_CUSTOM && choice.pMain->dwCustomQualityResolution == 600 &&
           !choice.pMain->bCustomQualityFine;
}
bool IsFourBitModel(const ResolutionChoice& choice) { return choice.model == MODEL_ID{2, 79}; }

// The last three aren't names yet. GetQualityName settles them as High or Normal from the language
// and the position in the list.
enum class Quality { High, Normal, Draft, Other, HighInPCL5, HighWhenFirst, HighInPCL5OrFirst };

const WCHAR* GetQualityName(Quality eQuality, const ResolutionChoice& choice) {
    const auto highIf = [](bool bHigh) { return bHigh ? u"High" : u"Normal"; };
    switch (eQuality) {
        case Quality::High:
            return u"High";
        case Quality::Normal:
            return u"Normal";
        case Quality::Draft:
            return u"Draft";
        case Quality::HighInPCL5:
            return highIf(choice.bPCL5);
        case Quality::HighWhenFirst:
            return highIf(choice.bFirst);
        case Quality::HighInPCL5OrFirst:
            return highIf(choice.bPCL5 || choice.bFirst);
        default:
            return u"Other";
    }
}

// Makes a mask with one bit per group: Groups(3, 4, 5) is 8 + 16 + 32 = 56. Numbers must be below
// 32 to fit the DWORD.
constexpr DWORD Groups(auto... nGroups) { return ((DWORD{1} << nGroups) | ...); }
constexpr DWORD ANY_GROUP = ~DWORD{0};
constexpr WORD ANY_CODE = 0xFFFF;
constexpr const WCHAR* KEPT = nullptr;   // as the entry before it

// One line of the table below. As the first fit wins, a row with a test must stand before the row
// without one for the same code and group, and both before the ANY_GROUP row of that code, or they
// would not be reached.
struct ResolutionRow {
    WORD wCode;
    DWORD dwGroups;
    const WCHAR* szKeyword;
    LONG lResolution;
    WORD wStringID;
    Quality eQuality;
    const WCHAR* szConversion;
    LONG lBitsPerPixel;   // 0: as the entry before it
    // A further test; null means that code and group are enough.
    bool (*applies)(const ResolutionChoice&) = nullptr;
};
// The first row that fits decides.
constexpr ResolutionRow RESOLUTION_ROWS[] = {
    {RES_1200, Groups(1), u"Resolution1200Fine", 1200, STRING_1200, Quality::High, KEPT, 2},
    {RES_1200, Groups(2, 5), u"Resolution1200", 1200, STRING_1200, Quality::High, u"Off", 0},
    {RES_1200, Groups(4), u"Resolution1200Fine", 1200, STRING_1200_FINE, Quality::High, u"On", 0},
    {RES_1200, Groups(6), u"Resolution1200Fine", 1200, STRING_1200_FINE, Quality::High, u"On", 1},
    {RES_1200, ANY_GROUP, u"Resolution1200Fine", 1200, STRING_1200_FINE, Quality::High, KEPT, 0},
    {RES_600_FINE, Groups(3), u"Resolution600", 600, STRING_1200, Quality::Normal, u"Off", 0, IsPlain600Model},
    {RES_600_FINE, Groups(3), u"Resolution1200", 600, STRING_1200, Quality::Other, u"On", 0},
    {RES_600_FINE, Groups(4), u"Resolution1200", 1200, STRING_1200, Quality::High, u"On", 0},
    {RES_600_FINE, Groups(5), u"Resolution1200", 1200, STRING_1200, Quality::High, u"Off", 0},
    {RES_600_FINE, Groups(6), u"Resolution600", 600, STRING_1200_FAST, Quality::HighInPCL5, u"Off", 1, IsPlain600Quality},
    {RES_600_FINE, Groups(6), u"Resolution1200Fast", 600, STRING_1200_FAST, Quality::HighInPCL5, u"Off", 2},
    {RES_600_FINE, ANY_GROUP, u"Resolution1200Fast", 600, STRING_1200_FAST, Quality::HighWhenFirst, KEPT, 0},
    {RES_600, Groups(0), u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, KEPT, 4, IsFourBitModel},
    {RES_600, Groups(1), u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, KEPT, 4},
    {RES_600, Groups(2), u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, u"On", 0},
    {RES_600, Groups(3, 4, 5), u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, u"Off", 0},
    {RES_600, Groups(6), u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, u"Off", 1},
    {RES_600, ANY_GROUP, u"Resolution600", 600, STRING_600, Quality::HighInPCL5OrFirst, KEPT, 0},
    {RES_300, Groups(6), u"Resolution300", 300, STRING_300, Quality::Draft, KEPT, 1},
    {RES_300, ANY_GROUP, u"Resolution300", 300, STRING_300, Quality::Draft, KEPT, 0},
    {ANY_CODE, ANY_GROUP, u"Resolution600", 600, STRING_OTHER_RESOLUTION, Quality::Other, KEPT, 0},
};

// Walks the table from the top without a bound, so the last row has to keep ANY_CODE, ANY_GROUP
// and no test. A code that the table doesn't know ends there, as Resolution600 with quality Other.
const ResolutionRow& FindRow(WORD wCode, const ResolutionChoice& choice) {
    const ResolutionRow* pRow = RESOLUTION_ROWS;
    const auto fits = [&](const ResolutionRow& row) {
        if (row.wCode != ANY_CODE && row.wCode != wCode) return false;
        // Shifting a DWORD by 32 or more is undefined, so the size is checked first, and such
        // groups fit the ANY_GROUP rows alone. Example: Groups(2, 5) is 36, and 36 >> 5 & 1 is 1,
        // so group 5 fits.
        if (row.dwGroups != ANY_GROUP && (choice.dwGroup >= 32 || !(row.dwGroups >> choice.dwGroup & 1))) return false;
        return !row.applies || row.applies(choice);
    };
    while (!fits(*pRow)) ++pRow;   // the last one fits all
    return *pRow;
}

}   // namespace

// A table row with its open points settled. The reference stays valid because the rows are static.
struct CapabilitiesWriter::ResolutionOption {
    const ResolutionRow& row;
    const WCHAR *szQuality, *szConversion;   // no conversion: the model knows none
    LONG lBitsPerPixel;
};

// ---- resolutions ------------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageResolution() {
    // The count comes from the model data, so it is cut to the size of the array. A missing list
    // counts as empty, and then the document is left as it is.
    const DWORD dwEntries = m_pResolutions ? std::min<DWORD>(m_pResolutions->NumRes, std::size(m_pResolutions->RangeRes)) : 0;
    if (!dwEntries) return S_OK;
    ResolutionChoice choice{.dwGroup = m_pModel->NewResolutionGroupID,
                            .model = GetModelId(m_pModel),
                            .pMain = m_pPrinterData->GetMainPrivateData(),
                            .bPCL5 = m_pSetup && IsOneOf(m_pSetup->bPdlID, PDL_PCL5C, PDL_PCL5E)};
    // Groups 0 and 1 get no conversion property, whatever the rows say.
    const bool bConverts = choice.dwGroup > 1;
    // These two hold until a row sets its own value. In group 1 with codes for 1200, 600 and 300,
    // bits per pixel are 2, 4 and again 4, as the last row keeps what it finds. In group 4 they
    // stay 8, while the conversion goes On, Off, Off.
    const WCHAR* szConversion = u"Off";
    LONG lBitsPerPixel = 8;

    ElementPtr pFeature;
    HRESULT hr = WriteFeature(Psk(u"PageResolution"), STRING_RESOLUTION, &pFeature);
    for (DWORD i = 0; i < dwEntries && SUCCEEDED(hr); ++i) {
        // Has to be set before FindRow and GetQualityName, as both get the choice: a 600 entry is
        // High at the top of the list and Normal further down, unless PCL5 is set.
        choice.bFirst = i == 0;
        const ResolutionRow& row = FindRow(m_pResolutions->RangeRes[i], choice);
        if (row.szConversion) szConversion = row.szConversion;
        if (row.lBitsPerPixel) lBitsPerPixel = row.lBitsPerPixel;
        hr = WriteResolutionOption(pFeature.Get(),
                                   {row, GetQualityName(row.eQuality, choice), bConverts ? szConversion : nullptr, lBitsPerPixel});
    }
    return EndFeature(pFeature.Get(), hr);
}

HRESULT CapabilitiesWriter::WriteResolutionOption(IXMLDOMElement* pFeature, const ResolutionOption& option) {
    const auto& [row, szQuality, szConversion, lBitsPerPixel] = option;
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature, Priv(row.szKeyword), {row.wStringID}, &pOption);
    // Both directions get the row's number, which can differ from the keyword: Resolution1200Fast
    // says 600.
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(u"ResolutionX"), row.lResolution);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(u"ResolutionY"), row.lResolution);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(u"QualitativeResolution"), XSD_STRING, szQuality);
    if (SUCCEEDED(hr) && szConversion)
        hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(u"ResolutionConversion"), XSD_STRING, szConversion);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(u"BitsPerPixel"), lBitsPerPixel);
    return hr;
}

// ---- fonts ------------------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageTrueTypeFontMode() {
    constexpr struct {
        const WCHAR* szName;
        WORD wStringID;
    } OPTIONS[] = {
        {u"DownloadAsOutlineFont", STRING_OUTLINE_FONT},
        {u"DownloadAsRasterFont", STRING_RASTER_FONT},
        {u"DownloadAsNativeTrueTypeFont", STRING_TRUETYPE_FONT},
    };
    ElementPtr pFeature, pOption;
    HRESULT hr = WriteFeature(Psk(u"PageTrueTypeFontMode"), STRING_FONT_MODE, &pFeature);
    // The options are the same for all models and carry no properties beyond what CreateOption
    // writes.
    for (const auto& [szName, wStringID] : OPTIONS)
        if (SUCCEEDED(hr)) hr = CreateOption(pFeature.Get(), Psk(szName), {wStringID}, &pOption);
    return EndFeature(pFeature.Get(), hr);
}

// ---- watermarks ---------------------------------------------------------------------------------------------------------------
// Texts are in the base document; pictures are this driver's own.
HRESULT CapabilitiesWriter::WritePageWatermark() {
    // The result is dereferenced at once, so the feature table has to keep a row for this name.
    const TicketRow& row = *FindFeatureRow(Psk(u"PageWatermark"));
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, row.name);
    // The feature is completed and not created: a document without it stays without it, and that
    // is no error.
    return pFeature ? CompleteFeature(pFeature.Get(), row.words) : S_OK;
}
