#pragma once

#include "engine/math/Shapes.h"
#include "engine/ui/Graphic.h"

namespace Engine {

/// Shows a whole texture, such as what a camera has drawn.
class RawImage final : public Graphic {
public:
    static const Type<RawImage> type;

    const Ref<Texture>& GetTexture() const { return texture; }
    void SetTexture(const Ref<Texture>& newTexture);
    /// The part that is shown, in texture coordinates; beyond 0 to 1 the texture's wrap mode decides.
    const Rect& Coordinates() const { return coordinates; }
    void SetCoordinates(const Rect& newCoordinates);

    Ref<Texture> MainTexture() const override;

private:
    void Populate(MeshBuffer& mesh) override;

    // Saved.
    Ref<Texture> texture;
    Rect coordinates{0, 0, 1, 1};
};

}  // namespace Engine
