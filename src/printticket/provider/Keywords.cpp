#include "printticket/provider/Keywords.h"
#include <algorithm>
#include "modeldata/ModelTests.h"

namespace {

constexpr TicketKeyword MEDIA_SIZES[] = {
    {1, Psk(u"NorthAmericaLetter")},
    {3, Psk(u"NorthAmericaTabloid")},
    {4, Priv(u"Ledger")},
    {5, Psk(u"NorthAmericaLegal")},
    {6, Psk(u"NorthAmericaStatement")},
    {7, Psk(u"NorthAmericaExecutive")},
    {8, Psk(u"ISOA3")},
    {9, Psk(u"ISOA4")},
    {11, Psk(u"ISOA5")},
    {12, Psk(u"JISB4")},
    {13, Psk(u"JISB5")},
    {14, Psk(u"OtherMetricFolio")},
    {19, Psk(u"NorthAmericaNumber9Envelope")},
    {20, Psk(u"NorthAmericaNumber10Envelope")},
    {27, Psk(u"ISODLEnvelope")},
    {28, Psk(u"ISOC5Envelope")},
    {30, Psk(u"ISOC4Envelope")},
    {31, Psk(u"JapanYou2Envelope")},
    {37, Psk(u"NorthAmericaMonarchEnvelope")},
    {38, Psk(u"NorthAmericaPersonalEnvelope")},
    {43, Psk(u"JapanHagakiPostcard")},
    {71, Priv(u"KAKUGATA2")},
    {71, Psk(u"KAKUGATA2")},
    {73, Priv(u"NAGAGATA3")},
    {73, Psk(u"NAGAGATA3")},
    {74, Priv(u"NAGAGATA4")},
    {74, Psk(u"NAGAGATA4")},
    {75, Psk(u"NorthAmericaLetterRotated")},
    {77, Psk(u"ISOA4Rotated")},
    {80, Psk(u"JISB5Rotated")},
    {82, Psk(u"JapanDoubleHagakiPostcard")},
    {91, Psk(u"JapanYou4Envelope")},
    {106, Psk(u"PRC16KRotated")},
    {256, Psk(u"CustomMediaSize")},
    {257, Psk(u"ISOA6")},
    {258, Psk(u"JISB6")},
    {259, Psk(u"ISOB5Envelope")},
    {260, Priv(u"Envelope6")},
    {266, Priv(u"StockForm")},
    {267, Psk(u"JapanHagakiEnvelope")},
    {267, Priv(u"JapanHagakiEnvelope")},
    {268, Psk(u"JapanOufukuHagakiEnvelope")},
    {268, Priv(u"JapanOufukuHagakiEnvelope")},
    {279, Psk(u"JapanYoukei2Envelope")},
    {279, Priv(u"JapanYoukei2Envelope")},
    {280, Psk(u"JapanYoukei4Envelope")},
    {280, Priv(u"JapanYoukei4Envelope")},
    {281, Priv(u"Oficio2")},
    {283, Priv(u"A3Wide")},
    {284, Priv(u"LedgerWide")},
    {285, Priv(u"LedgerFull")},
    {286, Priv(u"PRC8K")},
    {287, Psk(u"PRC16K")},
    {288, Priv(u"Oficio1a")},
    {289, Priv(u"Oficio1b")},
    {290, Priv(u"Oficio1c")},
    {291, Priv(u"Oficio2Custom")},
    {292, Priv(u"Foolscap")},
    {293, Priv(u"A0")},
    {294, Priv(u"A1")},
    {295, Priv(u"A2")},
    {296, Priv(u"B1")},
    {297, Priv(u"B2")},
    {298, Priv(u"B3")},
    {299, Psk(u"ISOSRA3")},
    {299, Priv(u"ISOSRA3")},
    {300, Psk(u"JapanChoukei3Envelope")},
    {300, Priv(u"JapanChoukei3Envelope")},
    {301, Psk(u"JapanYoLong3Envelope")},
    {301, Priv(u"JapanYoLong3Envelope")},
    {302, Priv(u"3R")},
    {303, Priv(u"13x19Dot2")},
    {304, Priv(u"13x19")},
    {540, Priv(u"YOUNAGA3")},
    {540, Psk(u"YOUNAGA3")},
};

constexpr TicketKeyword MEDIA_TYPES[] = {
    {1, Psk(u"Plain")},          {2, Psk(u"Transparency")},    {257, Psk(u"Bond")},        {258, Priv(u"Recycled")},
    {259, Priv(u"Vellum")},      {260, Priv(u"Rough")},        {261, Priv(u"Letterhead")}, {262, Priv(u"Color")},
    {263, Priv(u"PrePunched")},  {264, Psk(u"EnvelopePlain")}, {265, Psk(u"CardStock")},   {266, Priv(u"Custom1")},
    {267, Priv(u"Custom2")},     {268, Priv(u"Custom3")},      {269, Priv(u"Custom4")},    {270, Priv(u"Custom5")},
    {271, Priv(u"Custom6")},     {272, Priv(u"Custom7")},      {273, Priv(u"Custom8")},    {276, Psk(u"Label")},
    {277, Priv(u"PrePrinted")},  {278, Priv(u"Thin")},         {284, Psk(u"AutoSelect")},  {285, Priv(u"Unknown")},
    {286, Priv(u"Coated")},      {287, Priv(u"SecondSide")},   {288, Priv(u"Thick")},      {289, Priv(u"FinePaper")},
    {290, Priv(u"Unspecified")},
};

constexpr TicketKeyword INPUT_BINS[] = {
    {7, Psk(u"AutoSelect")},
    {14, Psk(u"Cassette")},
    {1, Psk(u"Cassette")},
    {3, Priv(u"Cassette2")},
    {2, Priv(u"Cassette3")},
    {4, Psk(u"Manual")},
    {5, Priv(u"Envelope")},
    {11, Priv(u"LargeCapacityTray")},
    {15, Psk(u"AutoSelect")},
    {257, Priv(u"Cassette4")},
    {258, Priv(u"Cassette5")},
    {259, Priv(u"Cassette6")},
    {261, Priv(u"SideDeck")},
    {262, Priv(u"BulkFeeder")},
    {263, Priv(u"LargeCapacityFeeder")},
    {264, Priv(u"LargeCapacity1")},
    {265, Priv(u"LargeCapacity2")},
    {266, Priv(u"LargeCapacity3")},
    {267, Priv(u"SideDeck")},
    {268, Priv(u"Cassette2")},
    {269, Priv(u"Cassette3")},
    {270, Priv(u"Cassette4")},
    {271, Priv(u"Cassette5")},
    {268, Priv(u"UniversalFeeder2")},
    {269, Priv(u"UniversalFeeder3")},
    {270, Priv(u"UniversalFeeder4")},
    {271, Priv(u"UniversalFeeder5")},
    {272, Priv(u"Cassette7")},
    {273, Priv(u"LargeCapacity3_QL316")},
    {273, Priv(u"LargeCapacity3_RB316")},
    {274, Priv(u"LargeCapacity4")},
    {275, Priv(u"LargeCapacity6")},
    {276, Priv(u"LargeCapacity7")},
    {279, Priv(u"Inserter1")},
    {280, Priv(u"Inserter2")},
};

constexpr OutputBinKeyword OUTPUT_BINS[] = {
    {0, u"DestPrinterDefault", BinClass::None},
    {1, u"DestTopTray", BinClass::None},
    {2, u"DestSideTray", BinClass::None},
    {3, u"DestRearTray", BinClass::None},
    {4, u"DestFinisher", BinClass::Finisher},
    {6, u"DestDocumentFinisher", BinClass::Finisher},
    {7, u"DestFaceDownTracker", BinClass::Stacker},
    {9, u"DestOffsetStacker", BinClass::Stacker},
    {10, u"DestBulkStacker", BinClass::Stacker},
    {16, u"DestMainTray", BinClass::Finisher},
    {17, u"DestSubTray", BinClass::Finisher},
    {18, u"DestMailbox", BinClass::MailBox},
    {19, u"DestBulkTray", BinClass::None},
    {20, u"DestInnerTray", BinClass::None},
    {21, u"DestJobSeparator", BinClass::Finisher},
    {22, u"DestSideTrayFD", BinClass::None},
    {23, u"DestBulkTrayFU", BinClass::Stacker},
    {24, u"DestBookletStitcher2FU", BinClass::Finisher},
    {25, u"DestBookletStitcher2FD", BinClass::Finisher},
    {26, u"DestMailboxFU", BinClass::MailBox},
    {27, u"DestMailboxFD", BinClass::MailBox},
    {28, u"DestMainMultiFinisherFU", BinClass::Finisher},
    {29, u"DestMainMultiFinisherFD", BinClass::Finisher},
    {30, u"DestSubMultiFinisherFU", BinClass::Finisher},
    {31, u"DestSubMultiFinisherFD", BinClass::Finisher},
    {32, u"DestSimpleFinisherFU", BinClass::Finisher},
    {33, u"DestSimpleFinisherFD", BinClass::Finisher},
    {34, u"DestFoldingTrayTarvik", BinClass::Finisher},
    {34, u"DestFoldingTrayTorvik", BinClass::Finisher},
    {35, u"DestMultiTray1FU", BinClass::Finisher},
    {36, u"DestMultiTray2FU", BinClass::Finisher},
    {37, u"DestMultiTray3FU", BinClass::Finisher},
    {38, u"DestMultiTray4FU", BinClass::Finisher},
    {39, u"DestMultiTray5FU", BinClass::Finisher},
    {40, u"DestMultiTray1FD", BinClass::Finisher},
    {41, u"DestMultiTray2FD", BinClass::Finisher},
    {42, u"DestMultiTray3FD", BinClass::Finisher},
    {43, u"DestMultiTray4FD", BinClass::Finisher},
    {44, u"DestMultiTray5FD", BinClass::Finisher},
    {45, u"DestSideTray2FU", BinClass::None},
    {46, u"DestSideTray2FD", BinClass::None},
    {47, u"DestBulkTrayVR28", BinClass::Sorter},
    {47, u"DestBulkTrayQT45", BinClass::Sorter},
    {48, u"DestSubMultiFInisherFU2", BinClass::Finisher},
    {49, u"DestMultiTray1FU2", BinClass::Finisher},
    {50, u"DestMultiTray2FU2", BinClass::Finisher},
    {51, u"DestMultiTray3FU2", BinClass::Finisher},
    {52, u"DestMultiTray4FU2", BinClass::Finisher},
    {53, u"DestMultiTray5FU2", BinClass::Finisher},
    {54, u"DestMultiTray1FD2", BinClass::Finisher},
    {55, u"DestMultiTray2FD2", BinClass::Finisher},
    {56, u"DestMultiTray3FD2", BinClass::Finisher},
    {57, u"DestMultiTray4FD2", BinClass::Finisher},
    {58, u"DestMultiTray5FD2", BinClass::Finisher},
    {59, u"DestMainMultiFinisherFD2", BinClass::Finisher},
    {60, u"DestSimpleFinisherFD2", BinClass::Finisher},
    {61, u"DestMailbox2FU", BinClass::MailBox, 0},
    {61, u"DestMailbox2FU2", BinClass::MailBox, 1},
    {61, u"DestMailbox2FU3", BinClass::MailBox, 2},
    {61, u"DestMailbox2FU4", BinClass::MailBox, 3},
    {61, u"DestMailbox2FU5", BinClass::MailBox, 4},
    {61, u"DestMailbox2FU6", BinClass::MailBox, 5},
    {61, u"DestMailbox2FU7", BinClass::MailBox, 6},
    {62, u"DestMailbox2FD", BinClass::MailBox, 0},
    {62, u"DestMailbox2FD2", BinClass::MailBox, 1},
    {62, u"DestMailbox2FD3", BinClass::MailBox, 2},
    {62, u"DestMailbox2FD4", BinClass::MailBox, 3},
    {62, u"DestMailbox2FD5", BinClass::MailBox, 4},
    {62, u"DestMailbox2FD6", BinClass::MailBox, 5},
    {62, u"DestMailbox2FD7", BinClass::MailBox, 6},
    {63, u"DestFinisherKW45FD", BinClass::Finisher},
    {63, u"DestFinisherVN82FD", BinClass::Finisher},
    {64, u"DestMultiTray1FD3", BinClass::Finisher},
    {65, u"DestMultiTray2FD3", BinClass::Finisher},
    {66, u"DestMultiTray3FD3", BinClass::Finisher},
    {67, u"DestMultiTray4FD3", BinClass::Finisher},
    {68, u"DestMultiTray5FD3", BinClass::Finisher},
    {69, u"DestFoldingTray", BinClass::Finisher},
    {70, u"DestSubTray2FU", BinClass::Finisher},
    {71, u"DestSubTray2FD", BinClass::Finisher},
    {72, u"DestSubTrayFD", BinClass::Finisher},
    {73, u"DestJobSeparator2FD", BinClass::None},
    {74, u"DestFinisherTopFD", BinClass::Finisher},
    {75, u"DestUpperLeftFD", BinClass::None},
};

const XmlName& NameOf(std::span<const TicketKeyword> keywords, LONG lValue) { return FindByValue(keywords, lValue)->name; }

}   // namespace

const std::span<const TicketKeyword> MEDIA_SIZE_KEYWORDS = MEDIA_SIZES;
const std::span<const TicketKeyword> MEDIA_TYPE_KEYWORDS = MEDIA_TYPES;
const std::span<const TicketKeyword> INPUT_BIN_KEYWORDS = INPUT_BINS;
const std::span<const OutputBinKeyword> OUTPUT_BIN_KEYWORDS = OUTPUT_BINS;

const TicketKeyword* FindByValue(std::span<const TicketKeyword> keywords, LONG lValue) {
    const auto it = std::ranges::find(keywords, lValue, &TicketKeyword::lValue);
    return it != keywords.end() ? &*it : nullptr;
}

const TicketKeyword* FindByName(std::span<const TicketKeyword> keywords, XmlName name) {
    if (!name) return nullptr;
    const std::u16string_view uri = name.szUri ? name.szUri : u"", local = name.szLocal;
    const auto it = std::ranges::find_if(
        keywords, [&](const TicketKeyword& keyword) { return local == keyword.name.szLocal && uri == keyword.name.szUri; });
    return it != keywords.end() ? &*it : nullptr;
}

XmlName GetMediaSizeKeyword(LONG lPaperID, LANGID wUILanguage) {
    const TicketKeyword* pKeyword = FindByValue(MEDIA_SIZES, lPaperID);
    return pKeyword ? pKeyword->name : NameOf(MEDIA_SIZES, IsLetterLanguage(wUILanguage) ? PAPER_LETTER : PAPER_A4);
}

XmlName GetMediaTypeKeyword(LONG lMediaTypeID, const MD_BASE* pModel, const PRINTER_SETUP* pSetup) {
    const TicketKeyword* pKeyword = FindByValue(MEDIA_TYPES, lMediaTypeID);
    return pKeyword ? pKeyword->name : NameOf(MEDIA_TYPES, GetFallbackMediaType(pModel, pSetup));
}

XmlName GetInputBinKeyword(LONG lSourceID, const MD_BASE* pModel) {
    if (lSourceID == SOURCE_SIDE_DECK && IsSideDeckCassette5Model(pModel)) lSourceID = SOURCE_CASSETTE5;
    const TicketKeyword* pKeyword = FindByValue(INPUT_BINS, lSourceID);
    return pKeyword ? pKeyword->name : NameOf(INPUT_BINS, SOURCE_AUTO);
}

const OutputBinKeyword& GetOutputBinKeyword(LONG lBinID, DWORD dwMailbox) {
    const OutputBinKeyword* pFirst = nullptr;
    for (const OutputBinKeyword& keyword : OUTPUT_BINS) {
        if (keyword.lBinID != lBinID) continue;
        if (keyword.wMailbox == dwMailbox) return keyword;
        if (!pFirst) pFirst = &keyword;
    }
    return pFirst ? *pFirst : OUTPUT_BINS[0];   // the printer's default
}

std::u16string GetListKeyword(const ListKeyword& keyword, DWORD dwNumber) {
    WCHAR szDigits[12];
    FormatW(szDigits, std::size(szDigits), keyword.szNumberFormat, dwNumber);
    return std::u16string(keyword.word) + szDigits;
}

std::optional<DWORD> ReadListKeyword(const ListKeyword& keyword, const XmlName& name) {
    constexpr SIZE_T MAX_DIGITS = 8;
    if (!name || !name.szUri || std::u16string_view(name.szUri) != PRIVATE_URI) return {};
    const std::u16string_view local = name.szLocal;
    if (!local.starts_with(keyword.word)) return {};
    const std::u16string digits(local.substr(keyword.word.size()));
    const bool bNumber =
        !digits.empty() && digits.size() <= MAX_DIGITS && digits.find_first_not_of(u"0123456789ABCDEFabcdef") == digits.npos;
    return bNumber ? std::optional<DWORD>(wcstoul(digits.c_str(), nullptr, 16)) : std::nullopt;
}
