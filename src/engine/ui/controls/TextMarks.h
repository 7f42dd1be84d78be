#pragma once

#include <vector>

#include "engine/math/Shapes.h"
#include "engine/ui/Graphic.h"

namespace Engine {

/// The caret and the selected part of a text field, and a line below what an input method is working on.
/// Fills the rectangle of the text that it belongs to.
class TextMarks final : public Graphic {
public:
    static const Type<TextMarks> type;

    /// In the text's layout: the origin is the top left corner.
    void Show(const std::vector<Rect>& newSelection, const std::vector<Rect>& newLines);

private:
    void Populate(MeshBuffer& mesh) override;

    Color selectionColor = Color::Hex(0x5E8E8A).WithAlpha(0.35f);  // Saved.

    std::vector<Rect> selection;
    std::vector<Rect> lines;
};

}  // namespace Engine
