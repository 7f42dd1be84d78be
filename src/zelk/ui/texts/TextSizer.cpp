#include "zelk/ui/texts/TextSizer.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/texts/TextSegments.h"

namespace Zelk {

const Type<TextSizer> TextSizer::type{"Zelk::TextSizer",
                                      UiComponent::type,
                                      {{"text", &TextSizer::text},
                                       {"padding", &TextSizer::padding},
                                       {"maxSize", &TextSizer::maxSize},
                                       {"minSize", &TextSizer::minSize},
                                       {"controlAxes", &TextSizer::controlAxes}}};

void TextSizer::OnUpdate() {
    if (!BindComponent(this, text)) return;
    RectTransform& rect = GetRect();
    bool hasSize = AreClose(rect.Size(), lastSize);
    if (hasSize && !forceRefresh && text->GetText() == lastText) return;

    auto controls = [this](int axis) { return (int(controlAxes) >> axis & 1) != 0; };
    Vector2 size = rect.Size(), bounds = size - padding;
    for (int axis : {0, 1})
        if (controls(axis)) bounds[axis] = maxSize[axis];
    // AutomaticLineBreak ends the lines where the rectangle does. So that is as wide as it may be first, then
    // as those lines are, and then as high.
    constexpr float widest = 10000;
    if (controls(0) && text->GetSceneObject()->TryGetComponent<AutomaticLineBreak>())
        rect.SetSize({std::min(bounds.x, widest) + padding.x, size.y});
    for (int axis : {0, 1}) {
        if (!controls(axis)) continue;
        bounds[axis] = std::max(minSize[axis], std::min(text->PreferredSize(bounds)[axis], maxSize[axis]));
        size[axis] = bounds[axis] + padding[axis];
        rect.SetSize(size);
    }

    lastText = text->GetText();
    lastSize = rect.Size();
    forceRefresh = false;
}

}  // namespace Zelk
