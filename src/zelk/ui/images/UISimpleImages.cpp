/*
 * Gives the images their kinds of mesh and registers their types with the properties that are
 * saved. Flat and sliced images pass their settings on to the base class, and ImageEx chooses
 * between these two ways. The gradient image builds a grid of its own, with a row or column
 * wherever a gradient has a key, since colours between vertices can only run evenly.
 */
#include "zelk/ui/images/UISimpleImages.h"

#include "engine/scene/RectTransform.h"
#include "zelk/core/objects/VantorObjectExtension.h"
#include "zelk/ui/images/UIMeshBuilder.h"

namespace Zelk {
namespace {

/// With both ends, so that the whole image is covered.
const std::vector<float>& KeysOf(const Gradient& gradient, std::vector<float>& keys) {
    if (!keys.empty()) return keys;
    keys = VantorObjectExtension::GetKeys(gradient);
    // Keys at 0.3 and 0.7 become 0, 0.3, 0.7 and 1; none at all become 0 and 1. The start has to
    // come first, as back() needs a list that is not empty.
    if (keys.empty() || keys.front() > 0) keys.insert(keys.begin(), 0);
    if (keys.back() < 1) keys.push_back(1);
    return keys;
}

}  // namespace

const Type<UISimpleFlatImage> UISimpleFlatImage::type{"Zelk::UISimpleFlatImage", UISimpleImageBase::type};
const Type<UISimpleSlicedImage> UISimpleSlicedImage::type{
    "Zelk::UISimpleSlicedImage",
    UISimpleImageBase::type,
    {{"cornerSize", &UISimpleSlicedImage::cornerSize}, {"fillCenter", &UISimpleSlicedImage::fillCenter}}};
const Type<UISimpleGradientFlatImage> UISimpleGradientFlatImage::type{
    "Zelk::UISimpleGradientFlatImage",
    UISimpleImageBase::type,
    {{"vertical", &UISimpleGradientFlatImage::vertical}, {"horizon", &UISimpleGradientFlatImage::horizon}}};
const Type<ImageEx> ImageEx::type{"Zelk::ImageEx", UISimpleSlicedImage::type, {{"kind", &ImageEx::kind}}};
const Type<RaycastTarget> RaycastTarget::type{"Zelk::RaycastTarget", TouchArea::type};

void UISimpleSlicedImage::SetCornerSize(float size) {
    // Taken as it is; PopulateSliced applies the limits for the present size of the image.
    cornerSize = size;
    MarkDirty(GraphicPart::Vertices);
}

void UISimpleSlicedImage::SetFillCenter(bool fills) {
    fillCenter = fills;
    MarkDirty(GraphicPart::Vertices);
}

void ImageEx::Populate(MeshBuffer& mesh) {
    // Kind::Flat is sliced like Kind::Spliced, in spite of its name, and so obeys the corner size.
    if (kind == Kind::Sprite)
        PopulateFlat(mesh);
    else
        UISimpleSlicedImage::Populate(mesh);
}

void UISimpleGradientFlatImage::Populate(MeshBuffer& mesh) {
    const std::vector<float>& rows = KeysOf(vertical, verticalKeys);
    const std::vector<float>& columns = KeysOf(horizon, horizonKeys);
    UIMeshBuilder builder(mesh);
    // Before Begin, which takes the number of vertices in the mesh as the base of the indices.
    builder.Clear();
    builder.Begin();
    builder.Texcoord1(UV1(GetRect()));
    auto [area, coordinates, local] = ShapeOfSprite();
    for (float up : rows)
        for (float right : columns) {
            Vector2 at{right, up};
            builder.Vertex(area.Min() + area.Size() * at);
            builder.Color(vertical.Evaluate(up) * horizon.Evaluate(right) * GetColor());
            builder.Texcoord0(
                UV0(coordinates.Min() + coordinates.Size() * at, local.Min() + local.Size() * at));
            builder.Next();
        }
    int width = int(columns.size());
    for (int row = 0; row + 1 < int(rows.size()); row++)
        for (int column = 0; column + 1 < width; column++) {
            // With 3 columns, the cell in row 0 and column 1 has p = 1, s = 2, q = 4 and r = 5: p
            // is its lower left corner, and q and r lie one row above p and s.
            int p = row * width + column, s = p + 1, q = p + width, r = q + 1;
            // The cuts change their direction from cell to cell.
            if ((row + column) % 2 == 0) {
                builder.AddTriangle(p, q, r);
                builder.AddTriangle(p, r, s);
            } else {
                builder.AddTriangle(s, p, q);
                builder.AddTriangle(s, q, r);
            }
        }
    builder.End();
}

}  // namespace Zelk
