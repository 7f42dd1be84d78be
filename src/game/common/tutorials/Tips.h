#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"

/// Shows one of the game's tips, another one each time: on the template "Tips".
class Tips final : public Engine::Component {
public:
    static const Engine::Type<Tips> type;

private:
    void OnCreate() override;
    void OnEnable() override;

    Engine::Ref<Engine::SceneObject> BaseObj;  // Hidden when there are no tips.
    Engine::Ref<Engine::SceneObject> tutorialText;
    Engine::Ref<Engine::Picture> tutorialImage;
};
