#include "zelk/ui/texts/TextSizer.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace Zelk {

const Type<TextSizer> TextSizer::type{"Zelk::TextSizer",
                                      Component::type,
                                      {{"padding", &TextSizer::padding},
                                       {"maxSize", &TextSizer::maxSize},
                                       {"minSize", &TextSizer::minSize},
                                       {"controlAxes", &TextSizer::controlAxes}}};

void TextSizer::OnUpdate() {
    Ref<Text> text = GetSceneObject()->TryGetComponent<Text>();
    if (!text) return;
    RectTransform& rect = text->GetRect();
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
