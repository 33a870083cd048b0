/*
 * Writes the features for input bins, paper sizes, media types, output bins and orientation,
 * mostly from the model's records in m_sources, m_papers, m_mediaTypes and m_bins. A feature is
 * opened by WriteFeature, filled with options and closed by EndFeature, which is handed the result
 * so far even after a failure. The custom paper size refers by name to two parameters that
 * WriteMediaSizeParameters defines. WriteCustomPaperOptions is a separate step: it adds the
 * printer's stored papers to a PageMediaSize feature that must already be in the document.
 */
#include <algorithm>
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/provider/Keywords.h"
#include "printticket/provider/TicketPaper.h"

namespace {

enum StringId : WORD {
    STRING_MEDIA_TYPE = 115,
    STRING_CUSTOM = 1606,
    STRING_INPUT_BIN = 6102,
    STRING_OUTPUT_BIN = 6103,
    STRING_ORIENTATION = 6110,
    STRING_PORTRAIT = 6111,
    STRING_LANDSCAPE = 6112,
    STRING_REVERSE = 6113,
    STRING_PAPER_SIZE = 6160,
};

// Written as an ordinary text value, so the property is present even where nothing is known about
// it.
constexpr WCHAR UNDEFINED[] = u"_Undefined_";
constexpr DWORD MAILBOXES = 7;   // of the bins that have them

// Texts that depend on the kind of source. szAutoSense serves for both the size and the type
// property.
struct FeedProperties {
    const WCHAR *szBinType, *szFeedType, *szCapacity, *szAutoSense;
};
constexpr FeedProperties SHEET_FEED = {u"SheetFeed", u"Automatic", u"Standard", u"Supported"};
constexpr FeedProperties LARGE_FEED = {u"SheetFeed", u"Automatic", u"High", u"Supported"};
constexpr FeedProperties PLAIN_FEED = {UNDEFINED, UNDEFINED, u"Standard", UNDEFINED};

// Sorts a source into one of three fixed sets of texts. An ID in neither list gets PLAIN_FEED, so
// a new source needs an entry here to be reported as a sheet feeder.
const FeedProperties& GetFeedProperties(WORD wSourceID) {
    // The large capacity tray is listed with the cassettes, so its capacity reads Standard and not
    // High.
    constexpr WORD CASSETTES[] = {SOURCE_CASSETTE,  SOURCE_CASSETTE1, SOURCE_CASSETTE2, SOURCE_CASSETTE3,          SOURCE_CASSETTE4,
                                  SOURCE_CASSETTE5, SOURCE_CASSETTE6, SOURCE_CASSETTE7, SOURCE_LARGE_CAPACITY_TRAY};
    constexpr WORD LARGE_FEEDERS[] = {SOURCE_SIDE_DECK,
                                      SOURCE_SIDE_DECK_267,
                                      SOURCE_LARGE_CAPACITY_FEEDER,
                                      SOURCE_LARGE_CAPACITY1,
                                      SOURCE_LARGE_CAPACITY2,
                                      SOURCE_LARGE_CAPACITY3,
                                      SOURCE_LARGE_CAPACITY3_QL316,
                                      SOURCE_LARGE_CAPACITY4,
                                      SOURCE_LARGE_CAPACITY6,
                                      SOURCE_LARGE_CAPACITY7,
                                      SOURCE_INSERTER1,
                                      SOURCE_INSERTER2};
    // Generic because the two arrays differ in length and therefore in type.
    const auto isIn = [=](const auto& ids) { return std::ranges::find(ids, wSourceID) != std::end(ids); };
    return isIn(CASSETTES) ? SHEET_FEED : isIn(LARGE_FEEDERS) ? LARGE_FEED : PLAIN_FEED;
}

// The enumerator's value is the index and isn't checked, so the names must stay in the order of
// BinClass and a new class needs a name here.
const WCHAR* GetBinType(BinClass eClass) {
    constexpr const WCHAR* NAMES[] = {UNDEFINED, u"Finisher", u"MailBox", u"Sorter", u"Stacker"};
    return NAMES[static_cast<int>(eClass)];
}

// Directions 1, 4 and 5 are face down, 2 and 3 face up. Other values give null, and
// WriteOutputBinOption then leaves FeedFace out.
const WCHAR* GetFeedFace(WORD wDirection) {
    if (IsOneOf(wDirection, 1, 4, 5)) return u"FaceDown";
    return IsOneOf(wDirection, 2, 3) ? u"FaceUp" : nullptr;
}

// A tenth of a millimetre is 100 microns, so 2100 for the width of A4 becomes 210000.
LONG FromTenthsMM(DWORD dwLength) { return static_cast<LONG>(dwLength * 100); }

// The longest 32-bit number, -2147483648, takes 11 characters and the terminator, so 16 are
// enough.
std::u16string FormatNumber(LONG lValue) {
    WCHAR szText[16];
    FormatW(szText, std::size(szText), u"%d", lValue);
    return szText;
}

struct TextProperty {
    const WCHAR *szName, *szValue;
};
// Writes the pairs in order until one fails and returns that error; the properties written before
// it stay in the option.
HRESULT WriteTexts(QzPTXMLHandler& document, IXMLDOMElement* pOption, std::initializer_list<TextProperty> properties) {
    HRESULT hr = S_OK;
    for (const auto& [szName, szValue] : properties)
        if (SUCCEEDED(hr)) hr = document.WriteScoredPropertyValue(pOption, Psk(szName), XSD_STRING, szValue);
    return hr;
}

}   // namespace

// ---- sources --------------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageInputBin() {
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(Psk(u"PageInputBin"), STRING_INPUT_BIN, &pFeature);
    // After a failure the loop runs on without writing, so the first error is the one that reaches
    // EndFeature. The other loops over records work the same way.
    for (const MODEL_FLAG_ENTRY& source : m_sources)
        if (SUCCEEDED(hr)) hr = WriteInputBinOption(pFeature.Get(), source);
    return EndFeature(pFeature.Get(), hr);
}

HRESULT CapabilitiesWriter::WriteInputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& source) {
    const MEDIASOURCE_TABLE_ENTRY record = DecodePaperSource(source.pRecord, 0);
    const WORD wSourceID = static_cast<WORD>(record.dwValueID);
    const FeedProperties& feed = GetFeedProperties(wSourceID);
    ElementPtr pOption;
    // A source whose flag is not set is still listed, but constrained by the device settings, so
    // the set of options doesn't change with what is installed.
    HRESULT hr = CreateOption(pFeature, GetInputBinKeyword(wSourceID, m_pModel), {static_cast<WORD>(record.dwStringID)}, &pOption,
                              source.bFlag ? ConstraintLevel::None : ConstraintLevel::DeviceSettings);
    if (SUCCEEDED(hr))
        hr = WriteTexts(m_Capabilities, pOption.Get(),
                        {{u"BinType", feed.szBinType},
                         {u"FeedType", feed.szFeedType},
                         {u"MediaCapacity", feed.szCapacity},
                         {u"MediaSizeAutoSense", feed.szAutoSense},
                         {u"MediaTypeAutoSense", feed.szAutoSense},
                         {u"MediaPath", UNDEFINED}});
    // The same figure for each source; it doesn't come from the record, and neither do the feed
    // face and direction below.
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(u"MediaSheetCapacity"), 1000);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pOption.Get(), Psk(u"FeedFace"), Psk(u"FaceDown"));
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pOption.Get(), Psk(u"FeedDirection"), Psk(u"ShortEdgeFirst"));
    return hr;
}

// ---- papers ---------------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageMediaSize() {
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(Psk(u"PageMediaSize"), STRING_PAPER_SIZE, &pFeature);
    for (const MODEL_FLAG_ENTRY& entry : m_papers) {
        const auto& paper = *AsRecord<MD_PAPERSIZE>(entry.pRecord);
        ElementPtr pOption;
        // The keyword depends on the language as well as on the paper, so the same record can be
        // named differently for another m_wLanguage.
        if (SUCCEEDED(hr)) hr = CreateOption(pFeature.Get(), GetMediaSizeKeyword(paper.ValueID, m_wLanguage), {paper.StringID}, &pOption);
        if (SUCCEEDED(hr)) hr = WriteMediaSize(pOption.Get(), GetExtent(paper));
    }
    // Comes after the model's papers, so the custom size is the last option of the list at this
    // point.
    if (SUCCEEDED(hr)) hr = WriteCustomMediaSize(pFeature.Get());
    if (SUCCEEDED(hr)) hr = WriteMediaSizeParameters();
    return EndFeature(pFeature.Get(), hr);
}

// Shared by model papers and stored papers; both bring their measures through GetExtent. The
// height is left out if the width fails.
HRESULT CapabilitiesWriter::WriteMediaSize(IXMLDOMElement* pOption, PaperExtent size) {
    const HRESULT hr = m_Capabilities.WriteScoredPropertyValue(pOption, Psk(u"MediaSizeWidth"), size.lWidth);
    return SUCCEEDED(hr) ? m_Capabilities.WriteScoredPropertyValue(pOption, Psk(u"MediaSizeHeight"), size.lLength) : hr;
}

HRESULT CapabilitiesWriter::WriteCustomMediaSize(IXMLDOMElement* pFeature) {
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature, Psk(u"CustomMediaSize"), {STRING_CUSTOM}, &pOption);
    if (SUCCEEDED(hr))
        hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption.Get(), Psk(u"MediaSizeWidth"), u"PageMediaSizeMediaSizeWidth");
    if (SUCCEEDED(hr))
        hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption.Get(), Psk(u"MediaSizeHeight"), u"PageMediaSizeMediaSizeHeight");
    return hr;
}

// Defines the range and the default for the custom size. It takes the first element of m_sources,
// and of m_papers if the default paper is missing, so neither may be empty.
HRESULT CapabilitiesWriter::WriteMediaSizeParameters() {
    const WORD wDefaultPaper = IsLetterLanguage(m_wLanguage) ? PAPER_LETTER : PAPER_A4;
    const auto toPaper = [](const MODEL_FLAG_ENTRY& entry) { return AsRecord<MD_PAPERSIZE>(entry.pRecord); };
    // The default is Letter or A4, depending on the language. A model without that paper falls
    // back to the first one it has.
    const auto it = std::ranges::find_if(m_papers, [&](const auto& entry) { return toPaper(entry)->ValueID == wDefaultPaper; });
    const MD_PAPERSIZE& paper = *toPaper(it != m_papers.end() ? *it : m_papers.front());
    // The limits come from the first source alone; the other sources aren't compared.
    const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(m_sources.front().pRecord, 0);

    // Takes default, maximum and minimum in this order, all in tenths of a millimetre.
    const auto write = [&](const WCHAR* szName, WORD wDefault, WORD wMax, WORD wMin) {
        // The definition below holds bare pointers into these strings, so they have to be named
        // locals that live until CreateParameterDef returns.
        const std::u16string defaultValue = FormatNumber(FromTenthsMM(wDefault)), max = FormatNumber(FromTenthsMM(wMax)),
                             min = FormatNumber(FromTenthsMM(wMin));
        return m_Capabilities.CreateParameterDef({.name = Psk(szName),
                                                  .type = XSD_INTEGER,
                                                  .szDefault = defaultValue.c_str(),
                                                  .szMax = max.c_str(),
                                                  .szMin = min.c_str(),
                                                  .szUnitType = u"microns"});
    };
    const HRESULT hr = write(u"PageMediaSizeMediaSizeWidth", paper.PageSizeWidth, source.wMaxWidth, source.wMinWidth);
    return SUCCEEDED(hr) ? write(u"PageMediaSizeMediaSizeHeight", paper.PageSizeLength, source.wMaxLength, source.wMinLength) : hr;
}

HRESULT CapabilitiesWriter::WriteCustomPaperOptions() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"PageMediaSize"));
    // Without the feature there is nothing to add to, and with PDF output no stored papers are
    // offered. Neither counts as an error.
    if (!pFeature || (m_pSetup && m_pSetup->bPdlID == PDL_PDF)) return S_OK;
    HRESULT hr = S_OK;
    DWORD dwIndex = 0;
    for (const CUSTOM_PAPER_ENTRY& paper : ToPrinterData(m_pPrinterData)->ReadCustomPapers()) {
        // Numbers run from 0 in the order in which the papers are read, so a paper's keyword
        // changes when one before it is removed.
        const std::u16string keyword = GetListKeyword(CUSTOM_PAPER_KEYWORD, dwIndex++),
                             name = CPTPCSupport::WidenUserText(FieldText(paper.szName));
        ElementPtr pOption;
        // No string number is passed, because the name is the user's own text and is written as
        // DisplayName below.
        if (SUCCEEDED(hr)) hr = CreateOption(pFeature.Get(), Priv(keyword.c_str()), {}, &pOption);
        if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pOption.Get(), Psk(u"DisplayName"), XSD_STRING, name.c_str());
        if (SUCCEEDED(hr)) hr = WriteMediaSize(pOption.Get(), GetExtent(paper));
    }
    return hr;
}

// ---- media types ----------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageMediaType() {
    // A model without media types must not offer the feature, so one that the document already has
    // is taken out.
    if (m_mediaTypes.empty()) {
        const ElementPtr pOld = m_Capabilities.FindFeature(nullptr, Psk(u"PageMediaType"));
        return pOld ? m_Capabilities.RemoveChild(nullptr, pOld.Get()) : S_OK;
    }
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(Psk(u"PageMediaType"), STRING_MEDIA_TYPE, &pFeature);
    for (const MD_MEDIATYPE& mediaType : m_mediaTypes)
        if (SUCCEEDED(hr)) hr = WriteMediaTypeOption(pFeature.Get(), mediaType);
    return EndFeature(pFeature.Get(), hr);
}

HRESULT CapabilitiesWriter::WriteMediaTypeOption(IXMLDOMElement* pFeature, const MD_MEDIATYPE& mediaType) {
    const XmlName keyword = GetMediaTypeKeyword(mediaType.ValueID, m_pModel, m_pSetup);
    ElementPtr pOption;
    const HRESULT hr = CreateOption(pFeature, keyword, {mediaType.StringID}, &pOption);
    // These two name no particular material, so the option goes without the properties below.
    if (FAILED(hr) || IsSameName(keyword, Psk(u"AutoSelect")) || IsSameName(keyword, Priv(u"Unspecified"))) return hr;
    // Gives back the keyword itself if the media type has it, and None otherwise: for Recycled,
    // the Recycled property reads Recycled and PrePunched reads None.
    const auto sayIf = [&](const WCHAR* szKeyword) { return IsSameName(keyword, Priv(szKeyword)) ? szKeyword : u"None"; };
    return WriteTexts(m_Capabilities, pOption.Get(),
                      {{u"BackCoating", u"None"},
                       {u"FrontCoating", u"None"},
                       {u"Material", mediaType.ValueID == MEDIA_TRANSPARENCY ? u"Transparency" : u"Paper"},
                       {u"PrePrinted", IsSameName(keyword, Priv(u"Letterhead")) ? u"Letterhead" : sayIf(u"PrePrinted")},
                       {u"PrePunched", sayIf(u"PrePunched")},
                       {u"Recycled", sayIf(u"Recycled")}});
}

// ---- output bins ----------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageOutputBin() {
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(Psk(u"PageOutputBin"), STRING_OUTPUT_BIN, &pFeature);
    for (const MODEL_FLAG_ENTRY& bin : m_bins) {
        const WORD wBinID = AsRecord<MD_OUTPUTBIN>(bin.pRecord)->ValueID;
        // A mailbox bin is one record but stands for seven options, with dwMailbox from 0 to 6.
        // Other bins give one option with 0.
        const DWORD dwOptions = IsOneOf(wBinID, BIN_MAILBOX2_FU, BIN_MAILBOX2_FD) ? MAILBOXES : 1;
        for (DWORD dwMailbox = 0; dwMailbox < dwOptions; ++dwMailbox)
            if (SUCCEEDED(hr)) hr = WriteOutputBinOption(pFeature.Get(), bin, dwMailbox);
    }
    return EndFeature(pFeature.Get(), hr);
}

HRESULT CapabilitiesWriter::WriteOutputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& bin, DWORD dwMailbox) {
    const auto& record = *AsRecord<MD_OUTPUTBIN>(bin.pRecord);
    // The keyword brings both the option's name and its bin class. The string number and the flag
    // come from the record, so the seven options of a mailbox bin share them.
    const OutputBinKeyword& keyword = GetOutputBinKeyword(record.ValueID, dwMailbox);
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature, Priv(keyword.szName), {record.StringID}, &pOption,
                              bin.bFlag ? ConstraintLevel::None : ConstraintLevel::DeviceSettings);
    if (SUCCEEDED(hr)) hr = WriteTexts(m_Capabilities, pOption.Get(), {{u"BinType", GetBinType(keyword.eClass)}});
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(u"MediaSheetCapacity"), 1000);
    const WCHAR* szFeedFace = GetFeedFace(record.Direction);
    return SUCCEEDED(hr) && szFeedFace ? m_Capabilities.WriteProperty(pOption.Get(), Psk(u"FeedFace"), Psk(szFeedFace)) : hr;
}

// ---- orientation ----------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WritePageOrientation() {
    // The reverse orientations have no string of their own. They pass two numbers, the word for
    // reverse first, from which the display name is made.
    const struct {
        const WCHAR* szName;
        std::initializer_list<WORD> stringIDs;
    } OPTIONS[] = {
        {u"Landscape", {STRING_LANDSCAPE}},
        {u"Portrait", {STRING_PORTRAIT}},
        {u"ReverseLandscape", {STRING_REVERSE, STRING_LANDSCAPE}},
        {u"ReversePortrait", {STRING_REVERSE, STRING_PORTRAIT}},
    };
    ElementPtr pFeature, pOption;
    HRESULT hr = WriteFeature(Psk(u"PageOrientation"), STRING_ORIENTATION, &pFeature);
    for (const auto& [szName, stringIDs] : OPTIONS)
        if (SUCCEEDED(hr)) hr = CreateOption(pFeature.Get(), Psk(szName), stringIDs, &pOption);
    return EndFeature(pFeature.Get(), hr);
}
