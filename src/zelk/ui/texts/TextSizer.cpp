#include "zelk/ui/texts/TextSizer.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/FindObjects.h"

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
    Vector2 preferred = text->PreferredSize(bounds);
    for (int axis : {0, 1})
        if (controls(axis))
            size[axis] = std::max(minSize[axis], std::min(preferred[axis], maxSize[axis])) + padding[axis];
    rect.SetSize(size);

    lastText = text->GetText();
    lastSize = rect.Size();
    forceRefresh = false;
}

}  // namespace Zelk
