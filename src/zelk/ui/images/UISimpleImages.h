#pragma once

#include "engine/math/Gradient.h"
#include "engine/ui/TouchArea.h"
#include "zelk/ui/images/UISimpleImageBase.h"

namespace Zelk {

/// A sprite, or a plain rectangle.
class UISimpleFlatImage final : public UISimpleImageBase {
public:
    static const Type<UISimpleFlatImage> type;

private:
    void Populate(MeshBuffer& mesh) override { PopulateFlat(mesh); }
};

/// A sprite whose corners keep their size: with a disc, a plate with round corners.
class UISimpleSlicedImage : public UISimpleImageBase {
public:
    static const Type<UISimpleSlicedImage> type;

    /// In units; at most half of the shorter side.
    float CornerSize() const { return cornerSize; }
    void SetCornerSize(float size);
    bool FillCenter() const { return fillCenter; }
    void SetFillCenter(bool fills);

protected:
    void Populate(MeshBuffer& mesh) override { PopulateSliced(mesh, cornerSize, fillCenter); }

private:
    // Saved.
    float cornerSize = 16;
    bool fillCenter = true;
};

/// Coloured by two gradients, one from below and one from the left, which are multiplied.
class UISimpleGradientFlatImage final : public UISimpleImageBase {
public:
    static const Type<UISimpleGradientFlatImage> type;

private:
    void Populate(MeshBuffer& mesh) override;

    // Saved.
    Gradient vertical;
    Gradient horizon;

    // Where the gradients bend. Found at the first use.
    std::vector<float> verticalKeys;
    std::vector<float> horizonKeys;
};

/// Either of the first two, as its kind says.
class ImageEx final : public UISimpleSlicedImage {
public:
    static const Type<ImageEx> type;
    /// Only a sprite goes without corners.
    enum class Kind { Flat, Sprite, Spliced };

private:
    void Populate(MeshBuffer& mesh) override;

    Kind kind = Kind::Flat;  // Saved.
};

/// Shows nothing and takes touches.
class RaycastTarget final : public TouchArea {
public:
    static const Type<RaycastTarget> type;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ImageEx::Kind> Engine::enumerationNames<Zelk::ImageEx::Kind>{
    {{"Flat", Zelk::ImageEx::Kind::Flat},
     {"Sprite", Zelk::ImageEx::Kind::Sprite},
     {"Spliced", Zelk::ImageEx::Kind::Spliced}}};
