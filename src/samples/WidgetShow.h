#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

/// A sample: the toy that the controls of the scene "Widgets" play with.
class WidgetShow final : public Engine::Component {
public:
    static const Engine::Type<WidgetShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Hop();
    void Turn();
    void ChooseToy();
    void WriteSign();

    // Saved.
    Engine::Ref<Engine::Slider> turning;
    Engine::Ref<Engine::Toggle> spinning;
    Engine::Ref<Engine::ToggleGroup> choice;
    Engine::Ref<Engine::TextField> name;
    Engine::Ref<Engine::Text> sign;
    /// Whose children are shown one at a time, in the order of the choices.
    Engine::Ref<Engine::Transform> toys;

    // This run only.
    float spin = 0;
    Engine::Tween hop;
};
