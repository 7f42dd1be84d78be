/*
 * Opens a font file, turns text into placed glyphs with HarfBuzz and draws single glyphs with
 * FreeType. TryOpen loads the file and the constructor measures the line; after that, Shape yields
 * glyph numbers that Draw takes. Both libraries read the same bytes, which the handles own.
 * HarfBuzz's font units become letter sizes through one factor, while Draw works in 64ths of a
 * pixel and converts at the end. Shape reuses one buffer, and Draw one face, from call to call.
 */
#include "engine/text/detail/FontFile.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ot.h>
#include <hb.h>

#include "engine/text/detail/GlyphPicture.h"

namespace Engine::Detail {
namespace {

// Makes a deleter out of a C library's release function.
template <auto free>
struct Free {
    void operator()(auto* thing) const { free(thing); }
};

FT_Library Library() {
    // Made at the first use and kept until the program ends, so that no face outlives it.
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

}  // namespace

struct FontFile::Handles {
    // Members are destroyed from the last to the first. The face must go before the file, because
    // FreeType reads from the file's memory without copying it.
    std::unique_ptr<hb_blob_t, Free<hb_blob_destroy>> file;
    std::unique_ptr<hb_font_t, Free<hb_font_destroy>> font;
    std::unique_ptr<hb_buffer_t, Free<hb_buffer_destroy>> buffer;
    // Opened for the first letter that is drawn: most of the machine's fonts are only asked what they have.
    std::unique_ptr<FT_FaceRec_, Free<FT_Done_Face>> face;
    float unit = 0;  // In letter sizes.
};

std::unique_ptr<FontFile> FontFile::TryOpen(const std::string& path) {
    auto handles = std::make_unique<Handles>();
    handles->file.reset(hb_blob_create_from_file(path.c_str()));
    // A file that can't be read gives an empty blob, and that a face without glyphs, so one test
    // below covers both cases.
    hb_face_t* face = hb_face_create(handles->file.get(), 0);
    handles->font.reset(hb_font_create(face));
    bool isFont = hb_face_get_glyph_count(face) > 0;
    handles->unit = 1 / float(hb_face_get_upem(face));
    // The font holds its own reference to the face.
    hb_face_destroy(face);
    if (!isFont) return nullptr;
    handles->buffer.reset(hb_buffer_create());
    return std::unique_ptr<FontFile>(new FontFile(std::move(handles)));
}

FontFile::FontFile(std::unique_ptr<Handles> given) : handles(std::move(given)) {
    hb_font_t* font = handles->font.get();
    hb_font_extents_t line = {};
    hb_font_get_h_extents(font, &line);
    float height = float(line.ascender - line.descender + line.line_gap) * handles->unit;
    // Files with missing or absurd line measures get an ordinary height instead.
    if (!(height > 0.5f && height < 4)) height = 1.3f;
    hb_codepoint_t glyph = 0;
    hb_glyph_extents_t capital = {};
    hb_font_get_nominal_glyph(font, 'H', &glyph);
    float top = 0.75f;
    if (glyph && hb_font_get_glyph_extents(font, glyph, &capital))
        top = std::clamp(float(capital.y_bearing) * handles->unit, 0.0f, 1.0f);
    // Leaves equal room above the capitals and below the base line. With height 1.3 and top 0.75,
    // ascent is 1.025 and descent 0.275, and 1.025 - 0.75 is 0.275 too.
    ascent = (height + top) / 2;
    descent = (height - top) / 2;
}

FontFile::~FontFile() = default;

bool FontFile::Has(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(handles->font.get(), character, &glyph) && glyph != 0;
}

void FontFile::Shape(std::u16string_view text, int first, int count, std::vector<ShapedGlyph>& glyphs) {
    hb_buffer_t* buffer = handles->buffer.get();
    hb_buffer_reset(buffer);
    // The whole text goes in, with the part marked, so that HarfBuzz sees the neighbours and
    // counts clusters from the start of the text.
    hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(text.data()), int(text.size()),
                        unsigned(first), count);
    hb_buffer_guess_segment_properties(buffer);
    // Must come after the guess, which would set right to left for some scripts.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    // Not the machine's: Chinese forms of Japanese characters would look foreign.
    hb_buffer_set_language(buffer, hb_language_from_string("ja", -1));
    // Each character keeps a place of its own, for texts that appear letter by letter.
    constexpr hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                         {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
    hb_shape(handles->font.get(), buffer, features, std::size(features));

    unsigned made = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &made);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &made);
    float unit = handles->unit;
    // The font's scale was left at its default, units per em, so `unit` turns places into letter
    // sizes.
    for (unsigned i = 0; i < made; i++)
        glyphs.push_back({infos[i].codepoint,
                          int(infos[i].cluster),
                          float(places[i].x_advance) * unit,
                          {float(places[i].x_offset) * unit, float(places[i].y_offset) * unit}});
}

void FontFile::Draw(std::uint32_t glyph, GlyphPicture& picture) {
    if (!handles->face) {
        unsigned size = 0;
        const char* data = hb_blob_get_data(handles->file.get(), &size);
        FT_Face face = nullptr;
        // Face 0, as in TryOpen; otherwise the glyph numbers from Shape would mean other letters.
        if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(data), long(size), 0, &face))
            return;
        handles->face.reset(face);
    }
    FT_Face face = handles->face.get();
    unsigned letterSize = unsigned(GlyphAtlas::letterSize * picture.detail);
    if (FT_Set_Pixel_Sizes(face, 0, letterSize) ||
        FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
        face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return;

    // In 64ths of a pixel. Few letters are larger than the square; they are drawn smaller, and no file can
    // ask for more room than there is.
    FT_Outline& outline = face->glyph->outline;
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // At detail 1 the side is 64 and the margin 8, which leaves 48 pixels or 3072 units.
    FT_Pos margin = picture.margin, room = (picture.side - 2 * margin) * 64;
    FT_Pos larger = std::max(box.xMax - box.xMin, box.yMax - box.yMin);
    if (larger <= 0) return;
    if (larger > room) {
        // One unit less than the room allows for rounding. An outline 4000 units wide at detail 1
        // is scaled by 3071 / 4000, about 0.77.
        FT_Matrix shrink = {FT_DivFix(room - 1, larger), 0, 0, FT_DivFix(room - 1, larger)};
        picture.scale = float(shrink.xx) / 65536;
        FT_Outline_Transform(&outline, &shrink);
        FT_Outline_Get_CBox(&outline, &box);
    }
    // Moves the outline's lower left corner to the margin. The box keeps the old place, which the
    // rectangle below needs.
    FT_Outline_Translate(&outline, margin * 64 - box.xMin, margin * 64 - box.yMin);
    auto pixels = [&](FT_Pos length) {
        // Rounds up to whole pixels: 3071 units give 48, with margins 64.
        return std::min(int(length + 63) / 64 + 2 * picture.margin, picture.side);
    };
    picture.width = pixels(box.xMax - box.xMin);
    picture.height = pixels(box.yMax - box.yMin);

    FT_Bitmap bitmap = {};
    bitmap.rows = bitmap.width = unsigned(picture.side);
    bitmap.pitch = -picture.side;  // The first row is the bottom one.
    bitmap.buffer = picture.pixels.data();
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    bitmap.num_grays = 256;
    // Draws into the given buffer without clearing it, and so relies on the picture's pixels being
    // zero.
    if (FT_Outline_Get_Bitmap(Library(), &outline, &bitmap)) {
        picture.width = picture.height = 0;
        return;
    }
    // Dividing by the scale gives a shrunk letter its true size again on the screen.
    float pixel = 1 / (picture.scale * float(letterSize));
    picture.rect = {(float(box.xMin) / 64 - float(margin)) * pixel,
                    (float(box.yMin) / 64 - float(margin)) * pixel, float(picture.width) * pixel,
                    float(picture.height) * pixel};
    // Comes last, since it overwrites the coverage and needs width, height and scale.
    picture.ToDistances();
}

}  // namespace Engine::Detail
