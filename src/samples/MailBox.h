#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"

/// Waits for a letter; then it hops, sparkles and rings with its own note, from where it stands.
class MailBox final : public Engine::Component {
public:
    static const Engine::Type<MailBox> type;

    bool HasLetter() const { return hasLetter; }
    void TakeLetter();
    void Empty();

private:
    // Saved.
    Engine::Ref<Engine::SceneObject> sparkles;

    // This run only.
    bool hasLetter = false;
    Engine::Tween hop;
};
