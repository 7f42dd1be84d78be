#pragma once

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

namespace Zelk {
class UICapture;
}

/// A sample: a billboard in the toy world, whose posters are pieces of UI. A button puts up the next one.
/// Shows how a canvas becomes a picture, and how a task waits for tweens. Stands on the billboard's sprite.
class TestUICapture final : public Engine::Component {
public:
    static const Engine::Type<TestUICapture> type;

private:
    void OnStart() override;
    Engine::Task<> PutUpNext();
    Engine::Tween Turn(float angle);

    // Saved.
    Engine::Ref<Zelk::UICapture> capture;
    /// On the captured canvas. Each of its children is a poster.
    Engine::Ref<Engine::RectTransform> target;
    Engine::Ref<Engine::Button> button;

    // This run only.
    int present = 0;
};
