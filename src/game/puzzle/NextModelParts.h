#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "game/puzzle/Fwd.h"

/// The ghost of a part: a copy of it that stands where it belongs, and of which the player sees only the
/// outline. It is there while the part may be placed.
class NextModelParts final : public Engine::Component {
public:
    static const Engine::Type<NextModelParts> type;
    /// Of the renderer that draws the outlines.
    static constexpr std::string_view outlineKey = "NextModelParts";

    /// What it is the ghost of.
    Engine::Ref<ModelParts> parts;

private:
    void OnCreate() override;
    void OnStart() override;
    /// Hidden objects get no updates, so this is a task.
    Engine::Task<> FollowRegistry();
    void Show();
};
