#pragma once

#include "engine/scene/Component.h"

/// A sample: always lies exactly over another piece of the UI, wherever in the tree that is.
class TestFitToUI final : public Engine::Component {
public:
    static const Engine::Type<TestFitToUI> type;

    // Saved.
    Engine::Ref<Engine::RectTransform> target;

private:
    void OnLateUpdate() override;
};
