#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"

/// On the help button of a screen: opens its tutorial. The first time that the player sees the button, the
/// tutorial opens by itself, as soon as the screen has come to rest.
class TutorialButton final : public Engine::Component {
public:
    static const Engine::Type<TutorialButton> type;

    /// False for runs in which nobody is there to read.
    static void SetOpensByItself(bool opens) { opensByItself = opens; }

private:
    void OnStart() override;
    void OnEnable() override;
    Engine::Task<> OpenWhenCalm();
    void Open();

    static inline bool opensByItself = true;
    std::string tutorialKey;  // Saved. A row of MTutorial.
};
