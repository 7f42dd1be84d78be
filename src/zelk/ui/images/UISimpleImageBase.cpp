/*
 * Builds the meshes of the library's images and packs into uv0 and uv1 what the shaders need.
 * Enabling an image takes a panel number from a list that all images share, and disabling gives it
 * back; UV1 writes it beside the size and the palette index. Derived classes fill their mesh with
 * PopulateFlat or PopulateSliced, or build it themselves from ShapeOfSprite, UV0 and UV1. Since
 * all this lies in the vertices, a new palette or sprite marks the image dirty.
 */
#include "zelk/ui/images/UISimpleImageBase.h"

#include <algorithm>

#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/core/collections/FindIndexList.h"
#include "zelk/core/numbers/ColorExt.h"
#include "zelk/core/numbers/UtilFun.h"
#include "zelk/ui/buttons/UISelectionStateManager.h"
#include "zelk/ui/images/UIMeshBuilder.h"
#include "zelk/ui/images/UIUpdater.h"

namespace Zelk {
namespace {

constexpr int panelCount = 512;
FindIndexList useIndexList(panelCount, true);

Rect Inset(const Rect& rect, const Sides& shares) {
    return Rect::FromCorners(rect.Min() + shares.Min() * rect.Size(),
                             rect.Max() - shares.Max() * rect.Size());
}

}  // namespace

const Type<UISimpleImageBase> UISimpleImageBase::type{
    "Zelk::UISimpleImageBase",
    Graphic::type,
    {{"palette", &UISimpleImageBase::Palette, &UISimpleImageBase::SetPalette},
     {"sprite", &UISimpleImageBase::GetSprite, &UISimpleImageBase::SetSprite}}};

void UISimpleImageBase::SetPalette(const std::string& key) {
    if (key == palette.key) return;
    // What was not seen yet has nothing to glide from.
    if (panelIndex > 0 && DrawnMesh().VertexCount() > 0)
        if (const auto& states = UISelectionStateManager::Instance())
            states->ChangePaletteIndex(panelIndex, palette.GetPaletteIndexF());
    // Only now, since the glide above starts from the index of the old key.
    palette.key = key;
    MarkDirty(GraphicPart::Vertices);
}

void UISimpleImageBase::SetSprite(const Ref<Sprite>& newSprite) {
    if (newSprite == sprite) return;
    sprite = newSprite;
    // Not the vertices alone, since MainTexture depends on the sprite too.
    MarkDirty();
}

Ref<Material> UISimpleImageBase::RequireImageMaterial() {
    constexpr const char* picture = "_ImageTex";
    // Asks the base class, since GetMaterial of this class falls back to the material that the
    // images share, and a picture set there would not be this image's alone.
    if (Ref<Material> own = Graphic::GetMaterial(); own && own->HasProperty(picture)) return own;
    SetMaterial(New<Material>(Shader::TryFind("Zelk/UI/SimpleImage")));
    return Graphic::GetMaterial();
}

void UISimpleImageBase::Unpack(MeshBuffer& mesh) const {
    const Ref<ColorPalette>& colors = LibrarySettings::Instance()->colorPalette;
    const ColorPalette::ColorSet* set = colors ? colors->NameToColor(palette.key) : nullptr;
    // uv0.x holds two numbers in steps of 1/512: 1048704 is 256 * 4096 + 128 and gives 0.5 and
    // 0.25. The packed value is overwritten, so this may run only once on a mesh before it is
    // populated again.
    for (UiVertex& vertex : mesh.Vertices()) {
        vertex.uv0 = {std::floor(vertex.uv0.x / 4096) / 512, std::fmod(vertex.uv0.x, 4096.f) / 512, 0, 0};
        if (set) vertex.color = Color32(Color(vertex.color) * set->mainColor);
    }
}

Ref<Material> UISimpleImageBase::GetMaterial() const {
    if (Ref<Material> own = Graphic::GetMaterial()) return own;
    const Ref<UIUpdater>& updater = UIUpdater::Instance();
    return updater ? updater->UIPatternMaterial() : nullptr;
}

Ref<Texture> UISimpleImageBase::MainTexture() const {
    if (sprite) return sprite->GetTexture();
    Ref<Texture> texture = Graphic::MainTexture();
    return texture ? texture : Texture::White();
}

void UISimpleImageBase::OnEnable() {
    Graphic::OnEnable();
    // A negative result becomes 0, the number of images without a panel.
    panelIndex = std::max(useIndexList.FindEmptyIndexAndSet(), 0);
}

void UISimpleImageBase::OnDisable() {
    if (panelIndex > 0) {
        if (Ref<UISelectionStateManager> states = SingletonUtil::TryGet<UISelectionStateManager>())
            states->Delete(panelIndex);
        useIndexList.ResetIndex(panelIndex);
    }
    panelIndex = 0;
    Graphic::OnDisable();
}

Vector2 UISimpleImageBase::UV0(Vector2 coordinates, Vector2 local) {
    return {UtilFun::PackUV(coordinates), UtilFun::PackUV(local)};
}

Vector2 UISimpleImageBase::UV1(const RectTransform& rect) const {
    // An image of 200 by 100 gets 200 / 1024 = 0.195 for its longer side and 2 / 4 = 0.5 for its
    // aspect; sides above 1024 and aspects above 4 end at 1. The panel is divided by 512, so that
    // the last one, 511, stays below 1.
    float width = rect.Rect().width, height = rect.Rect().height;
    float aspect = height > 0 ? width / height / 4 : 0.125f;
    return {UtilFun::PackUV(Clamp01(std::max(width, height) / 1024), Clamp01(aspect)),
            UtilFun::PackUV(palette.GetPaletteIndexF(), float(panelIndex) / panelCount)};
}

UISimpleImageBase::Shape UISimpleImageBase::ShapeOfSprite() const {
    Rect area = GetRect().Rect();
    if (!sprite) return {area, {}, {0, 0, 1, 1}};
    const Sides& padding = sprite->Padding();
    // A sprite 80 wide with 10 cut off at the left and right was 100 wide, which makes shares of
    // 0.1. On an image from 0 to 200 it lies from 20 to 180, and local runs from 0.1 to 0.9.
    Vector2 whole = sprite->Size() + padding.Min() + padding.Max();
    Sides shares{padding.left / whole.x, padding.bottom / whole.y, padding.right / whole.x,
                 padding.top / whole.y};
    return {Inset(area, shares), sprite->Coordinates(), Inset({0, 0, 1, 1}, shares)};
}

void UISimpleImageBase::PopulateFlat(MeshBuffer& mesh) const {
    mesh.Clear();
    UIMeshBuilder builder(mesh);
    builder.Begin();
    builder.Color(ColorExt::IfLinearThenReturnGamma(GetColor()));
    builder.Texcoord1(UV1(GetRect()));
    auto [area, coordinates, local] = ShapeOfSprite();
    for (Vector2 corner : {Vector2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        builder.Vertex(area.Min() + area.Size() * corner);
        builder.Texcoord0(
            UV0(coordinates.Min() + coordinates.Size() * corner, local.Min() + local.Size() * corner));
        builder.Next();
    }
    builder.AddTriangle(0, 2, 1);
    builder.AddTriangle(2, 3, 1);
    builder.End();
}

void UISimpleImageBase::PopulateSliced(MeshBuffer& mesh, float cornerSize, bool fillCenter) const {
    mesh.Clear();
    UIMeshBuilder builder(mesh);
    builder.Begin();
    builder.Color(ColorExt::IfLinearThenReturnGamma(GetColor()));
    builder.Texcoord1(UV1(GetRect()));

    Rect area = GetRect().Rect(), coordinates = sprite ? sprite->Coordinates() : Rect{};
    // On an image of 100 by 40 a size of 30 becomes 20, so that opposite corners meet but do not
    // overlap; a negative size becomes 0.
    float corner = std::max(std::min({cornerSize, area.width / 2, area.height / 2}), 0.f);
    struct Cuts {
        float place[4], coordinate[4], local[4];
    };
    // With a corner of 20 on a side from 0 to 100 the cuts lie at 0, 20, 80 and 100. Both inner
    // ones have the sprite's middle coordinate, so all between them shows that one line.
    auto cut = [&](int axis) {
        float from = area.Min()[axis], to = area.Max()[axis], size = area.Size()[axis];
        float first = coordinates.Min()[axis], last = coordinates.Max()[axis], middle = (first + last) / 2;
        float share = size > 0 ? Clamp01(corner / size) : 0;
        return Cuts{
            {from, from + corner, to - corner, to}, {first, middle, middle, last}, {0, share, 1 - share, 1}};
    };
    Cuts x = cut(0), y = cut(1);
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++) {
            builder.Vertex(x.place[column], y.place[row]);
            builder.Texcoord0(
                UV0({x.coordinate[column], y.coordinate[row]}, {x.local[column], y.local[row]}));
            builder.Next();
        }
    // The lower left vertex of each cell, in rows of 4; 3 and 7 end their rows and begin no cell.
    // 5 is the centre.
    for (int i : {0, 1, 2, 4, 5, 6, 8, 9, 10}) {
        if (i == 5 && !fillCenter) continue;
        builder.AddTriangle(i, i + 4, i + 5);
        builder.AddTriangle(i + 5, i + 1, i);
    }
    builder.End();
}

}  // namespace Zelk
