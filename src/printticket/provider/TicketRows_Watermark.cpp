/*
 * Tables describe how a watermark passes between a print ticket and the settings: its kind, pages,
 * text, font, colour and picture. PARAMETERS is put together at compile time by small builders for
 * numbers, texts and words, and OfPicture adds to a finished row what a picture's parameters need
 * besides. The conditions on the rows keep the parameters of a text out of a ticket for a picture
 * and the reverse. Colours need a conversion of their own, since ticket and settings order the
 * bytes differently. WATERMARK_ROWS hands out the result.
 */
#include "api/ModelIds.h"
#include "platform/format.h"
#include "printticket/provider/TicketRows.h"
#include "settings/WatermarkFields.h"

namespace {

using namespace setting;

// The cover belongs to pMain and not to the watermark, so pMain is tested separately here; without
// it there is no cover to print on.
bool IsOnWithCovers(const Settings& settings) { return IsWatermarkOn(settings) && settings.pMain && settings.pMain->Cover.bCover; }

// IsWatermarkOn has to come first: pWatermark is followed only after it has said yes.
bool HasGivenPages(const Settings& settings) { return IsWatermarkOn(settings) && settings.pWatermark->dwPageSelection == ON_GIVEN_PAGES; }

// "#FF" for an opaque colour, then red, green and blue. The settings keep red in the lowest byte.
constexpr DWORD TurnColor(DWORD dwColor) { return (dwColor & 0xFF) << 16 | (dwColor & 0xFF00) | (dwColor >> 16 & 0xFF); }
// Turning swaps the outer bytes and keeps the middle one, so the same function serves both
// directions. A stored 0x112233 becomes 0x332211 and is written as #FF332211; reading that text
// drops the FF and gives 0x112233 again.
constexpr SettingText TEXT_COLOR = {
    [](const Settings& settings) {
        // The text takes 9 characters and a terminator. TurnColor leaves at most 24 bits, so %06X
        // can't give more than six digits.
        WCHAR szColor[12];
        FormatW(szColor, std::size(szColor), u"#FF%06X", TurnColor(settings.pWatermark->crTextColor));
        return std::u16string(szColor);
    },
    [](const Settings& settings, const std::u16string& text) {
        // Text in another form, such as the name of a colour, is refused and the stored colour
        // stays as it was.
        if (!text.starts_with(u'#')) return false;
        // Everything after the # is read as one hexadecimal number. An opacity in the top byte is
        // lost in TurnColor, which keeps only the lower three bytes.
        settings.pWatermark->crTextColor = TurnColor(wcstoul(text.c_str() + 1, nullptr, 16));
        return true;
    },
};

// ---- words ------------------------------------------------------------------------------------------------------------------------------
constexpr OptionParameter PICTURE[] = {
    {Psk(u"OriginWidth"), u"PageWatermarkOriginWidth"},        {Psk(u"OriginHeight"), u"PageWatermarkOriginHeight"},
    {Psk(u"Transparency"), u"PageWatermarkTransparency"},      {Psk(u"Angle"), u"PageWatermarkTextAngle"},
    {Priv(u"BitmapFilePath"), u"PageWatermarkBitmapFilePath"}, {Priv(u"BitmapColor"), u"PageWatermarkBitmapColor"},
    {Priv(u"ScaleOption"), u"PageWatermarkScaleOption"},       {Priv(u"BitmapScaleValue"), u"PageWatermarkBitmapScaleValue"},
};
// A picture has two names with one value. The private one carries the parameters; the one from the
// standard keywords is marked as only read, so a ticket that uses it still leads to
// BITMAP_WATERMARK.
constexpr TicketKeyword WATERMARKS[] = {{NO_WATERMARK, Psk(u"None")},
                                        {TEXT_WATERMARK, Psk(u"Text")},
                                        {BITMAP_WATERMARK, Priv(u"BitmapGraphic"), {}, nullptr, PICTURE},
                                        {.lValue = BITMAP_WATERMARK, .name = Psk(u"BitmapGraphic"), .bOnlyRead = true}};
// The row Layering uses bWatermarkOn as its field and is written only while the watermark is on,
// so the value 0 has no word here.
constexpr TicketKeyword LAYERINGS[] = {{1, Psk(u"Overlay")}};
constexpr TicketKeyword PAGE_SELECTIONS[] = {{ON_NO_PAGES, Psk(u"None")},
                                             {ON_ALL_PAGES, Priv(u"AllPages")},
                                             {ON_FIRST_PAGE, Priv(u"FirstPageOnly")},
                                             {ON_ALL_BUT_FIRST, Priv(u"ExceptFirstPage")},
                                             {ON_GIVEN_PAGES, Priv(u"OnlyOnSpecifiedPages")}};
constexpr TicketKeyword FONT_STYLES[] = {{FONTSTYLE_REGULAR, Priv(u"Regular")},
                                         {FONTSTYLE_ITALIC, Priv(u"Italic")},
                                         {FONTSTYLE_BOLD, Priv(u"Bold")},
                                         {FONTSTYLE_BOLD_ITALIC, Priv(u"BoldItalic")}};
// The values go into the flag bBitmapColor, so Color has to be 1 whatever the order of the
// entries.
constexpr TicketKeyword BITMAP_COLORS[] = {{1, Priv(u"Color")}, {0, Priv(u"Black")}};
constexpr TicketKeyword SCALE_OPTIONS[] = {{0, Priv(u"Manual")}, {1, Priv(u"AutoFit")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"PageWatermark"), .words = WATERMARKS, .field = WATERMARK},
    {.name = Psk(u"Layering"),
     .words = LAYERINGS,
     .field = WATERMARK_FIELD(bWatermarkOn),
     .isWritten = IsWatermarkOn,
     .bReadByItsFeature = true},
    {.name = Priv(u"PrintOnCover"),
     .words = ON_OFF_WORDS,
     .field = FLAG_OF(HasWatermark, pWatermark, bPrintOnCover),
     .isWritten = IsOnWithCovers,
     .bReadByItsFeature = true},
    {.name = Priv(u"PageWatermarkPageSelection"), .words = PAGE_SELECTIONS, .field = WATERMARK_PAGES},
};

// The builders set a condition for writing but leave isRead at its default. A row that must be
// ignored on reading needs that set separately.
constexpr TicketRow Number(XmlName name, SettingField field, SettingCondition isWritten, LONG lMin, LONG lMax) {
    return {.name = name, .type = XSD_INTEGER, .field = field, .isWritten = isWritten, .lMin = lMin, .lMax = lMax};
}
// The field holds only the condition HasWatermark and no access to a number; the value itself
// travels through the getter and setter in text.
constexpr TicketRow Text(XmlName name, SettingText text, SettingCondition isWritten) {
    return {.name = name, .type = XSD_STRING, .field = {HasWatermark}, .text = text, .isWritten = isWritten};
}
// Takes the bare name and adds Priv itself, whereas Number and Text expect a finished XmlName.
// Passing a standard keyword is therefore not possible here.
constexpr TicketRow Word(const WCHAR* szName, std::span<const TicketKeyword> words, SettingField field, SettingCondition isWritten) {
    return {.name = Priv(szName), .type = XSD_STRING, .words = words, .field = field, .isWritten = isWritten, .bResets = true};
}

// Works on a copy of the row, so it can wrap any of the builders above. It ties the parameter to
// PageWatermark and adds the range; lMin and lMax of the row stay untouched.
constexpr TicketRow OfPicture(TicketRow row, ParameterRange range) {
    row.isOffered = Always;
    row.feature = Psk(u"PageWatermark");
    row.range = range;
    return row;
}

// 32767, the largest value of a signed 16-bit number.
constexpr LONG MOST = 0x7FFF;
// Transparency and angle are written for every watermark that is on, the remaining rows only for
// their own kind or page selection. The scale has its limits twice, as the numbers 1 and 1000 and
// as text in the range, and both must be changed together.
constexpr TicketRow PARAMETERS[] = {
    Number(Psk(u"PageWatermarkTextFontSize"), WATERMARK_FIELD(nFontSize), IsTextWatermark, 1, MOST),
    Text(Psk(u"PageWatermarkTextColor"), TEXT_COLOR, IsTextWatermark),
    Text(Psk(u"PageWatermarkTextText"), WATERMARK_TEXT, IsTextWatermark),
    Number(Psk(u"PageWatermarkTransparency"), TRANSPARENCY, IsWatermarkOn, 0, 100),
    Number(Psk(u"PageWatermarkTextAngle"), WATERMARK_FIELD(nAngle), IsWatermarkOn, -360, 360),
    Text(Priv(u"PageWatermarkTextFontName"), FONT_NAME, IsTextWatermark),
    Word(u"PageWatermarkTextFontStyle", FONT_STYLES, WATERMARK_FIELD(nFontStyle), IsTextWatermark),
    Number(Priv(u"PageWatermarkTextCount"), WATERMARK_FIELD(nTextCount), IsTextWatermark, 0, MOST),
    Number(Priv(u"PageWatermarkTextCountSize"), WATERMARK_FIELD(nTextCountSize), IsTextWatermark, 0, MOST),
    OfPicture(Text(Priv(u"PageWatermarkBitmapFilePath"), BITMAP_PATH, IsBitmapWatermark), {u"0", u"1", u"260"}),
    OfPicture(Word(u"PageWatermarkBitmapColor", BITMAP_COLORS, FLAG_OF(HasWatermark, pWatermark, bBitmapColor), IsBitmapWatermark),
              {u"Color", u"1", u"32"}),
    OfPicture(Word(u"PageWatermarkScaleOption", SCALE_OPTIONS, FLAG_OF(HasWatermark, pWatermark, bBitmapAutoFit), IsBitmapWatermark),
              {u"Manual", u"1", u"32"}),
    OfPicture(Number(Priv(u"PageWatermarkBitmapScaleValue"), WATERMARK_FIELD(dwBitmapScale), IsBitmapWatermark, 1, 1000),
              {u"100", u"1", u"1000", u"percent"}),
    Text(Priv(u"PageWatermarkPageRange"), PAGE_RANGE, HasGivenPages),
};

}   // namespace

constinit const TicketRowSet WATERMARK_ROWS = {FEATURES, PARAMETERS};
