/*
 * Builds a mesh of one rectangle from a sprite and hands its texture to the material's properties.
 * The mesh is a copy of the sprite's measures: if those change later, SetSprite must be called
 * again, even with the same sprite.
 */
#include "engine/ui/SpriteRenderer.h"

#include "engine/assets/Assets.h"
#include "engine/graphics/Mesh.h"
#include "engine/ui/Sprite.h"

namespace Engine {

const Type<SpriteRenderer> SpriteRenderer::type{
    "SpriteRenderer",
    Renderer::type,
    {
        {"sprite", &SpriteRenderer::GetSprite, &SpriteRenderer::SetSprite},
        {"color", &SpriteRenderer::GetColor, &SpriteRenderer::SetColor},
    }};

void SpriteRenderer::OnCreate() {
    // Materials that are already there stay.
    if (SharedMaterials().empty()) SetSharedMaterials({Assets::TryLoad<Material>("Paper")});
}

void SpriteRenderer::SetColor(Color newColor) {
    color = newColor;
    Properties().SetColor("_Color", color);
}

void SpriteRenderer::SetSprite(const Ref<Sprite>& newSprite) {
    sprite = newSprite;
    mesh = nullptr;
    if (!sprite) return;
    Vector2 whole = sprite->Size() + sprite->Padding().Min() + sprite->Padding().Max();
    // The pivot counts in the picture with its padding. 100 wide with 20 cut off at the left makes
    // 120; a pivot of 0.5 puts the left edge at 20 - 60 = -40, or -20 at 2 pixels per unit.
    Vector2 low = sprite->Padding().Min() - whole * sprite->Pivot();
    Vector2 size = sprite->Size() / sprite->PixelsPerUnit();
    low /= sprite->PixelsPerUnit();
    Rect coordinates = sprite->Coordinates();
    std::vector<Vector3> corners;
    std::vector<Vector2> places;
    // Bottom left, top left, top right, bottom right: the triangles below count on this order.
    for (Vector2 corner : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}}) {
        Vector2 at = low + size * corner;
        corners.push_back({at.x, at.y, 0});
        places.push_back(coordinates.Min() + coordinates.Size() * corner);
    }
    mesh = New<Mesh>("Sprite");
    mesh->Set(VertexAttribute::Position, corners);
    mesh->Set(VertexAttribute::Normal, std::vector<Vector3>(4, {0, 0, -1}));
    mesh->Set(VertexAttribute::Uv0, places);
    mesh->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
    Properties().SetTexture(Material::MainTextureId(), sprite->GetTexture());
}

Bounds SpriteRenderer::WorldBounds() const {
    const Matrix4x4& place = GetTransform()->LocalToWorld();
    return mesh ? place.Box(mesh->GetBounds()) : Bounds{place.Position(), {}};
}

}  // namespace Engine
