#pragma once

#include <limits>
#include <string>

#include "engine/base/Enumeration.h"
#include "engine/math/Vector.h"
#include "engine/ui/UiComponent.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Makes its rectangle as large as a text: that on the same object, unless another is given. The limits are
/// those of the text alone; the padding comes on top.
class TextSizer final : public UiComponent {
public:
    /// The sides that it changes. A text is as wide or high as the others let it be.
    enum class Mode { None = 0, Horizontal = 1, Vertical = 2, Both = 3 };

    static const Type<TextSizer> type;

    /// Measures in the next frame even if nothing has changed.
    void Refresh() { forceRefresh = true; }

private:
    void OnUpdate() override;

    // Saved.
    Ref<Text> text;
    Vector2 padding;
    Vector2 maxSize{1000, std::numeric_limits<float>::infinity()};
    Vector2 minSize;
    Mode controlAxes = Mode::Both;

    // This run only.
    std::string lastText;
    Vector2 lastSize;
    bool forceRefresh = true;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::TextSizer::Mode> Engine::enumerationNames<Zelk::TextSizer::Mode>{
    {{"None", Zelk::TextSizer::Mode::None},
     {"Horizontal", Zelk::TextSizer::Mode::Horizontal},
     {"Vertical", Zelk::TextSizer::Mode::Vertical},
     {"Both", Zelk::TextSizer::Mode::Both}}};
