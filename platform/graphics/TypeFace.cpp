/*
 * Opens one font file as a FreeType face that cairo draws from, HarfBuzz shapes with and FreeType
 * measures. OpenFace ties the face's end to cairo's font face through CloseFace, so the destructor
 * just drops a reference and cairo decides when the file closes. Opening and closing take the
 * library's lock, work on glyphs and tables the face's own one. Measures are read in font units
 * and leave as parts of the em square. After a failed open both face pointers are null, so IsValid
 * has to hold before measuring, shaping or drawing.
 */
#include "platform/graphics/TypeFace.h"
#include <cairo-ft.h>
#include <hb-ft.h>
#include FT_ADVANCES_H
#include FT_TRUETYPE_TABLES_H

namespace {

struct Library {
    std::mutex lock;   // opening and closing faces changes the library
    FT_Library handle = nullptr;
    Library() { FT_Init_FreeType(&handle); }
};

Library& TheLibrary() {
    static Library& library = *new Library;   // cairo may close faces as late as it likes
    return library;
}

void CloseFace(void* face) {
    const std::lock_guard guard(TheLibrary().lock);
    FT_Done_Face(static_cast<FT_Face>(face));
}

// Cairo closes the file's face when nothing uses its own one any more. Null: no file, or no outlines in it.
cairo_font_face_t* OpenFace(const std::string& file, FT_Face* pFace) {
    std::unique_lock guard(TheLibrary().lock);
    FT_Face face = nullptr;
    if (FT_New_Face(TheLibrary().handle, file.c_str(), 0, &face)) return nullptr;
    // CloseFace takes the same lock, which isn't recursive: still holding it here would hang the
    // failure path below.
    guard.unlock();
    static const cairo_user_data_key_t OWNED_FACE = {};
    cairo_font_face_t* cairoFace = FT_IS_SCALABLE(face) ? cairo_ft_font_face_create_for_ft_face(face, FT_LOAD_NO_HINTING) : nullptr;
    // When cairo doesn't accept the user data, it won't call CloseFace either. Then the face is
    // closed by hand, after the cairo face that refers to it.
    if (!cairoFace || cairo_font_face_set_user_data(cairoFace, &OWNED_FACE, face, CloseFace)) {
        cairo_font_face_destroy(cairoFace);
        CloseFace(face);
        return nullptr;
    }
    *pFace = face;
    return cairoFace;
}

}   // namespace

namespace platform {

TypeFace::TypeFace(const host::Font& font, bool bold, bool italic) {
    constexpr WORD SEMIBOLD = 600;
    m_cairoFace = OpenFace(font.file, &m_face);
    if (!m_cairoFace) return;
    // Weight 400 is thickened for bold text, 600 and above is bold enough as it is.
    if (bold && font.weight < SEMIBOLD) cairo_ft_font_face_set_synthesize(m_cairoFace, CAIRO_FT_SYNTHESIZE_BOLD);
    if (italic && !font.italic) cairo_ft_font_face_set_synthesize(m_cairoFace, CAIRO_FT_SYNTHESIZE_OBLIQUE);
}

TypeFace::~TypeFace() {
    // The shaper reads from m_face without owning it, so it goes before the cairo face, whose end
    // may close m_face.
    hb_font_destroy(m_shaper);
    if (m_cairoFace) cairo_font_face_destroy(m_cairoFace);
}

double TypeFace::GetAverageWidth() const {
    // The table belongs to the face and isn't freed. With 1000 units per em, an average of 500
    // gives 0.5; without the table, a largest width of 1200 gives 0.6.
    const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(m_face, FT_SFNT_OS2));
    return table ? InEm(table->xAvgCharWidth) : GetLargestWidth() / 2;
}

Glyph TypeFace::GetGlyph(char32_t character) {
    const std::lock_guard guard(m_lock);
    const FT_UInt glyph = FT_Get_Char_Index(m_face, character);
    FT_Fixed advance = 0;
    // Unscaled advances are plain font units, so the face needs no size: 1024 of 2048 units is
    // 0.5. On failure the advance stays 0.
    FT_Get_Advance(m_face, glyph, FT_LOAD_NO_SCALE, &advance);
    return {glyph, InEm(static_cast<double>(advance))};
}

std::vector<ShapedGlyph> TypeFace::ShapeFromRight(std::u32string_view text, std::size_t start, std::size_t length) {
    const std::lock_guard guard(m_lock);
    if (!m_shaper) {
        const std::unique_ptr<hb_face_t, void (*)(hb_face_t*)> face(hb_ft_face_create(m_face, nullptr), hb_face_destroy);
        // The font keeps its own reference to the HarfBuzz face. Its scale starts as the units per
        // em, which is why InEm fits the positions later.
        m_shaper = hb_font_create(face.get());
    }
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), hb_buffer_destroy);
    const std::vector<uint32_t> characters(text.begin(), text.end());
    // The whole text goes in as context, but only the given part yields glyphs. Clusters count
    // from the start of the text: start 4 and length 3 give 6, 5, 4 from the left, if nothing is
    // joined.
    hb_buffer_add_codepoints(buffer.get(), characters.data(), static_cast<int>(characters.size()), static_cast<unsigned>(start),
                             static_cast<int>(length));
    hb_buffer_set_direction(buffer.get(), HB_DIRECTION_RTL);
    hb_buffer_set_cluster_level(buffer.get(), HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);   // marks have places of their own
    hb_buffer_set_flags(buffer.get(), HB_BUFFER_FLAG_DO_NOT_INSERT_DOTTED_CIRCLE);
    // Fills in script and language; the direction set above stays.
    hb_buffer_guess_segment_properties(buffer.get());
    hb_shape(m_shaper, buffer.get(), nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* const glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* const places = hb_buffer_get_glyph_positions(buffer.get(), &count);
    std::vector<ShapedGlyph> shaped;
    for (unsigned n = 0; n < count; ++n)
        shaped.push_back(
            {glyphs[n].codepoint, glyphs[n].cluster, InEm(places[n].x_advance), InEm(places[n].x_offset), InEm(places[n].y_offset)});
    return shaped;
}

void TypeFace::Draw(cairo_t* cairo, double emPixels, const std::vector<cairo_glyph_t>& glyphs, GlyphCall* draw) {
    const std::unique_ptr<cairo_font_options_t, void (*)(cairo_font_options_t*)> options(cairo_font_options_create(),
                                                                                         cairo_font_options_destroy);
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
    // Cairo works on the same m_face while it draws, so this keeps GetGlyph and ShapeFromRight
    // out.
    const std::lock_guard guard(m_lock);
    cairo_set_font_face(cairo, m_cairoFace);
    cairo_set_font_size(cairo, emPixels);
    cairo_set_font_options(cairo, options.get());
    draw(cairo, glyphs.data(), static_cast<int>(glyphs.size()));
}

std::vector<BYTE> TypeFace::GetTable(DWORD tag) {
    const std::lock_guard guard(m_lock);
    FT_ULong size = 0;
    // Without a buffer this call only tells the size; the second one fills the table.
    if (FT_Load_Sfnt_Table(m_face, tag, 0, nullptr, &size)) return {};
    std::vector<BYTE> table(size);
    return FT_Load_Sfnt_Table(m_face, tag, 0, table.data(), &size) ? std::vector<BYTE>() : table;
}

}   // namespace platform
