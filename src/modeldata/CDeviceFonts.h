// The fonts that are built into the printer, read from the file that fits its model, printer language and user interface.
#pragma once
#include <map>
#include <span>
#include <string>
#include <vector>
#include "api/ApiObject.h"
#include "api/CApiDeviceFonts.h"
#include "api/DeviceFontRecords.h"
#include "api/ModelRecords.h"

// What decides on the font file beside the model.
struct FontFileChoice {
    LANGID Language = 0;         // of the user interface
    DWORD dwPDL = 0;             // the printer's current language
    bool bOnlyForPCL5 = false;   // the settings want no device fonts in other languages
};
// The name of the file, or none. A model may name two files, one of them for the Japanese user interface.
std::u16string ChooseFontFile(const MD_BASE* pBase, const MD_DRIVERFONT* pFonts, const FontFileChoice& choice);

class CDeviceFonts final : public CApiDeviceFonts {
public:
    explicit CDeviceFonts(CApiPrinterData* pPrinterData);   // without a readable file there are no fonts
    explicit CDeviceFonts(const WCHAR* szFontFile) { ReadFontFile(szFontFile); }
    ~CDeviceFonts() = default;
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }

    DWORD GetFontCount() override { return static_cast<DWORD>(m_fonts.size()); }
    const BYTE* GetFontRecord(DWORD dwFont) override;
    const BYTE* GetFontMetrics(DWORD dwFont) override;
    const BYTE* GetFontBlock3(DWORD dwFont) override { return GetBlock(dwFont, &FDF_FONT::Block3).data(); }
    const WCHAR* GetStyleName(DWORD dwFont) override { return GetText(dwFont, &FDF_FONT::StyleName); }
    const WCHAR* GetFaceName(DWORD dwFont) override { return GetText(dwFont, &FDF_FONT::FaceName); }
    const BYTE* GetFontBlock9(DWORD dwFont) override { return GetBlock(dwFont, &FDF_FONT::Block9).data(); }
    const char* GetFontTag(DWORD dwFont) override;
    WORD GetFontWord22(DWORD dwFont) override { return GetWord(dwFont, &FDF_FONT::Word22); }
    const BYTE* GetFontBlock14(DWORD dwFont) override { return GetBlock(dwFont, &FDF_FONT::Block14).data(); }
    const BYTE* GetFontBlock16(DWORD dwFont) override { return GetBlock(dwFont, &FDF_FONT::Block16).data(); }
    WORD GetFontWord34(DWORD dwFont) override { return GetWord(dwFont, &FDF_FONT::Word34); }
    const BYTE* GetFontBlock18(DWORD dwFont) override { return GetBlock(dwFont, &FDF_FONT::Block18).data(); }
    WORD GetFontBlock19Length(DWORD dwFont) override;   // characters of the text in block 19
    WORD GetFontWord42(DWORD dwFont) override { return GetWord(dwFont, &FDF_FONT::Word42); }
    const WORD* GetFontBlock20(DWORD dwFont) override;
    const BYTE* GetFontSharedBlock(DWORD dwFont) override;
    BYTE GetPitchAndFamily(DWORD dwFont) override;
    WORD GetMaxFontWord42() override;
    WORD GetMaxSharedValue() override;
    const BYTE* GetFileBlock() override;
    BOOL IsDeviceFontSupported(CApiPrinterData* pUnused) override;

private:
    using Bytes = std::span<const BYTE>;
    struct Font {
        DWORD dwStart = 0;   // in the image; 0: the font lies outside
        FDF_FONT Record{};
    };

    void ReadFontFile(const WCHAR* szFontFile);
    void CollectFonts();
    const Font* FindFont(DWORD dwFont) const;   // null for a font that doesn't exist or lies outside the image
    Bytes GetImageFrom(ULONGLONG ullStart) const;
    Bytes GetBlock(DWORD dwFont, DWORD FDF_FONT::*pOffset) const;   // up to the end of the image; none at offset 0
    template<class Word>
    std::span<const Word> GetWords(DWORD dwFont, DWORD FDF_FONT::*pOffset);
    const WCHAR* GetText(DWORD dwFont, DWORD FDF_FONT::*pOffset);
    WORD GetWord(DWORD dwFont, WORD FDF_FONT::*pWord) const;
    const FDF_GLYPHSET* GetGlyphSet(DWORD dwFont) const;
    template<class Handle>
    void ForEachWesternFont(Handle handle);

    CApiPrinterData* m_pPrinterData = nullptr;
    std::vector<BYTE> m_image, m_movedImage;   // the whole file; without its first byte, when that is needed
    FDF_FILE m_head{};
    std::vector<Font> m_fonts;
    std::map<DWORD, std::string> m_tags;   // of fonts whose tag fills its place in the image to the last character
};
