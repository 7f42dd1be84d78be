/*
 * Draws one texture over the whole rectangle with a single quad, without regard to the texture's
 * aspect. The setters mark only the part of the graphic that they affect.
 */
#include "engine/ui/RawImage.h"

#include "engine/graphics/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"

namespace Engine {

const Type<RawImage> RawImage::type{"RawImage",
                                    Graphic::type,
                                    {{"texture", &RawImage::GetTexture, &RawImage::SetTexture},
                                     {"coordinates", &RawImage::Coordinates, &RawImage::SetCoordinates}}};

void RawImage::SetTexture(const Ref<Texture>& newTexture) {
    if (newTexture == texture) return;
    texture = newTexture;
    // The quad does not depend on the texture, so its vertices can stay.
    MarkDirty(GraphicPart::Material);
}

void RawImage::SetCoordinates(const Rect& newCoordinates) {
    coordinates = newCoordinates;
    MarkDirty(GraphicPart::Vertices);
}

Ref<Texture> RawImage::MainTexture() const { return texture ? texture : Graphic::MainTexture(); }

void RawImage::Populate(MeshBuffer& mesh) {
    UiVertex vertex;
    vertex.color = Color32(GetColor());
    // Coordinates of {0, 0, 2, 1} show the texture twice side by side if it repeats.
    mesh.AddQuad(vertex, GetRect().Rect(), coordinates);
}

}  // namespace Engine
