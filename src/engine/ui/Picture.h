#pragma once

#include "engine/math/Shapes.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

/// Shows a sprite; without one, a plain rectangle in the graphic's colour.
class Picture : public Graphic, public LayoutItem {
public:
    static const Type<Picture> type;

    /// Stretched; with the sprite's border unstretched; repeated, with the border around it; or a part of it,
    /// as for gauges.
    enum class Mode : unsigned char { Simple, Sliced, Tiled, Filled };
    /// From a side; or clockwise around the middle, beginning at the top.
    enum class Fill : unsigned char { Right, Left, Up, Down, Clockwise, CounterClockwise };

    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& newSprite);
    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);
    bool KeepsAspect() const { return keepsAspect; }
    void SetKeepsAspect(bool keeps);
    /// Off leaves the middle of a sliced or tiled picture out.
    bool FillsCenter() const { return fillsCenter; }
    void SetFillsCenter(bool fills);
    Fill GetFill() const { return fill; }
    void SetFill(Fill newFill);
    /// How much of a filled picture is there, from 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float amount);

    /// Takes the sprite's own size.
    void FitToSprite();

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
    bool fillsCenter = true;
    Fill fill = Fill::Right;
    float fillAmount = 1;
};

template <>
inline const EnumerationNames<Picture::Mode> enumerationNames<Picture::Mode>{
    {{"Simple", Picture::Mode::Simple},
     {"Sliced", Picture::Mode::Sliced},
     {"Tiled", Picture::Mode::Tiled},
     {"Filled", Picture::Mode::Filled}}};
template <>
inline const EnumerationNames<Picture::Fill> enumerationNames<Picture::Fill>{
    {{"Right", Picture::Fill::Right},
     {"Left", Picture::Fill::Left},
     {"Up", Picture::Fill::Up},
     {"Down", Picture::Fill::Down},
     {"Clockwise", Picture::Fill::Clockwise},
     {"CounterClockwise", Picture::Fill::CounterClockwise}}};

}  // namespace Engine
