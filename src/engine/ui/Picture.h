#pragma once

#include "engine/math/Shapes.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

/// Shows a sprite; without one, a plain rectangle in the graphic's colour.
class Picture : public Graphic, public LayoutItem {
public:
    static const Type<Picture> type;

    /// Stretched, or with the sprite's border unstretched.
    enum class Mode : unsigned char { Simple, Sliced };

    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& newSprite);
    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);
    bool KeepsAspect() const { return keepsAspect; }
    void SetKeepsAspect(bool keeps);

    Ref<Texture> MainTexture() const override;
    SizeWish Wish(Axis axis) const override;

protected:
    void Populate(MeshBuffer& mesh) override;

private:
    /// Where the sprite goes, without the padding that it lacks.
    Rect DrawnArea() const;

    // Saved.
    Ref<Sprite> sprite;
    Mode mode = Mode::Simple;
    bool keepsAspect = false;
};

template <>
inline const EnumerationNames<Picture::Mode> enumerationNames<Picture::Mode>{
    {{"Simple", Picture::Mode::Simple}, {"Sliced", Picture::Mode::Sliced}}};

}  // namespace Engine
