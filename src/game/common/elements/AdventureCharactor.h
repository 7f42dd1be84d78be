#pragma once

#include <string>
#include <string_view>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/scene/Component.h"

/// Somebody who speaks to the player. The children of "Images" are the faces that he can make; one of them is
/// called "Default". Nobody sees him until he is shown.
class AdventureCharactor final : public Engine::Component {
public:
    static const Engine::Type<AdventureCharactor> type;

    /// The default one when there is no such face.
    void ChangeImage(std::string_view name);
    // These wait until he has come or gone.
    Engine::Task<> Show();
    Engine::Task<> Hide();
    /// Makes him hop.
    void Speak();

private:
    void OnCreate() override;
    const Engine::Ref<Engine::SceneObject>& Images();

    Engine::Ref<Engine::SceneObject> images;
    std::string currentImage;
    bool isCalled = false;  // Somebody has shown him, maybe before he was ever active.
    Engine::Tween hop;
};
