/*
 * Draws coloured rectangles through DrawUi into a small texture and compares single pixels. Each
 * case lists patches with their batch settings; Draw turns them into one shared set of vertices
 * and indices, and the test looks at one pixel of the result. The cases cover order, clipping,
 * textures, glyphs, masks and blending.
 */
#include "engine/render/Stage.h"

namespace
{
struct Patch                                       // in pixels from the lower left
{
    Rect place;
    Color32 color;
    UiBatch batch;
};

// Every patch becomes its own batch in the order given, so a later patch lies over an earlier one.
std::vector<Color32> Draw(std::vector<Patch> squares)
{
    RenderTexture target(32, 32);
    std::vector<UiVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<UiBatch> batches;
    for (Patch& square : squares)
    {
        const uint32_t first = uint32_t(vertices.size());
        const Rect& r = square.place;
        vertices.insert(vertices.end(), {{{r.x, r.y}, {0, 0}, square.color}, {{r.x, r.YMax()}, {0, 1}, square.color},
                                         {{r.XMax(), r.YMax()}, {1, 1}, square.color}, {{r.XMax(), r.y}, {1, 0}, square.color}});
        square.batch.firstIndex = uint32_t(indices.size());
        square.batch.indexCount = 6;
        // Two triangles share the diagonal from the first to the third corner. Indices count from
        // the start of the shared list, so the second patch uses 4, 5, 6 and 4, 6, 7.
        indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        batches.push_back(square.batch);
    }
    DrawUi(vertices, indices, batches, &target);
    return target.Read();
}
}

TEST_CASE("interface triangles appear where and how their batch says")
{
    OpenTestScreen();
    const Rect all{0, 0, 32, 32};
    const Color32 halves[] = {black, green};       // left and right
    // Batches hold plain pointers to these textures, so they must outlive the cases. Point
    // filtering keeps the two texels from mixing, so each half has one clear value.
    const Texture picture(2, 1, {.filter = TextureFilter::Point}, std::as_bytes(std::span(halves)));
    const uint8_t coverage[] = {255, 0};
    const Texture glyph(2, 1, {.format = TextureFormat::R8, .filter = TextureFilter::Point}, std::as_bytes(std::span(coverage)));
    const Color32 veil[] = {{255, 255, 255, 0}, {255, 255, 255, 255}};
    const Texture mask(2, 1, {.filter = TextureFilter::Point}, std::as_bytes(std::span(veil)));

    // A clip of {8, 8, 8, 8} covers rows 8 to 15, so row 15 is drawn and row 16 is not. The mask
    // spans columns 8 to 23, with its clear texel up to 15: column 10 vanishes and 22 stays. Alpha
    // 128 over black leaves about 128 of the red.
    const struct { const char* name; std::vector<Patch> squares; int x, y; Color32 wanted; } cases[] = {
        {"lower left",               {{{0, 0, 8, 8}, red, {.clip = all}}}, 2, 2, red},
        {"nothing beside it",        {{{0, 0, 8, 8}, red, {.clip = all}}}, 2, 12, black},
        {"later ones in front",      {{all, red, {.clip = all}}, {all, blue, {.clip = all}}}, 9, 9, blue},
        {"inside the clip",          {{all, red, {.clip = {8, 8, 8, 8}}}}, 9, 15, red},
        {"outside the clip",         {{all, red, {.clip = {8, 8, 8, 8}}}}, 9, 16, black},
        {"texture",                  {{all, {}, {.texture = &picture, .clip = all}}}, 30, 3, green},
        {"covered part of a glyph",  {{all, red, {.texture = &glyph, .shading = UiShading::Glyph, .clip = all}}}, 3, 3, red},
        {"empty part of a glyph",    {{all, red, {.texture = &glyph, .shading = UiShading::Glyph, .clip = all}}}, 30, 3, black},
        {"masked away",              {{all, red, {.clip = all, .mask = &mask, .maskRect = {8, 0, 16, 32}}}}, 10, 3, black},
        {"left by the mask",         {{all, red, {.clip = all, .mask = &mask, .maskRect = {8, 0, 16, 32}}}}, 22, 3, red},
        {"half transparent",         {{all, {255, 0, 0, 128}, {.clip = all}}}, 1, 1, {128, 0, 0}},
    };
    for (const auto& c : cases)
    {
        // Row 0 is the lowest, as in the patches, so the index is y * 32 + x without a flip.
        const Color32 pixel = Draw(c.squares)[size_t(c.y * 32 + c.x)];
        INFO(c.name << ": " << ToText(pixel));
        CHECK(Near(pixel, c.wanted));
    }
}
