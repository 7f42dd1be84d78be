#include "game/common/elements/HoppingToys.h"

#include "engine/base/Tween.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/tasks/AsyncUtilCore.h"

using namespace Zelk;

const Type<HoppingToys> HoppingToys::type{
    "HoppingToys", Component::type, {{"height", &HoppingToys::height}, {"pause", &HoppingToys::pause}}};

void HoppingToys::OnStart() {
    AsyncForget(this, [this] { return Run(); });
}

Task<> HoppingToys::Run() {
    constexpr float first = 1;
    co_await WaitSecUnscaled(first);
    while (true) {
        if (IsActiveAndEnabled()) Hop();
        co_await WaitSecUnscaled(pause);
    }
}

void HoppingToys::Hop() {
    constexpr float seconds = 0.35f, delay = 0.07f;
    float start = 0;
    for (Transform* child : GetTransform()->Children()) {
        Ref<RectTransform> toy = dynamic_cast<RectTransform*>(child);
        if (!toy) continue;
        Vector2 rest = toy->AnchoredPosition();
        Tween::To([] { return 0.f; },
                  [toy, rest, top = height](float way) {
                      toy->SetAnchoredPosition({rest.x, rest.y + top * 4 * way * (1 - way)});
                  },
                  1, seconds)
            .SetEase(Ease::Linear)
            .SetDelay(start)
            .SetUnscaled()
            .EndWith(toy);
        start += delay;
    }
}
