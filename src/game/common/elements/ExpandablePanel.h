#pragma once

#include "engine/scene/Component.h"

/// A view that one button unfolds and another one folds up again.
class ExpandablePanel final : public Engine::Component {
public:
    static const Engine::Type<ExpandablePanel> type;

private:
    void OnStart() override;
    void Show(bool on);

    // Saved.
    Engine::Ref<Engine::SceneObject> onButton;
    Engine::Ref<Engine::SceneObject> offButton;
    Engine::Ref<Engine::SceneObject> view;
    /// In place of the view. May be null.
    Engine::Ref<Engine::SceneObject> showObjectWhenOff;
    bool firstOn = true;
};
