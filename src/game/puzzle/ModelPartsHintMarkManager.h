#pragma once

#include <unordered_map>

#include "engine/math/Color.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"

/// Shows marks on the UI that stay over something in the world: where parts are glued together. A mark is
/// hidden while its target is. Stands on the UI's object for marks, with a pattern of them below it.
class ModelPartsHintMarkManager final : public Engine::Component {
public:
    static const Engine::Type<ModelPartsHintMarkManager> type;
    /// The latest one. Null when the scene has none.
    static const Engine::Ref<ModelPartsHintMarkManager>& Instance() { return instance; }

    /// One for each target. The angle is in degrees.
    void Add(const Engine::Ref<Engine::Transform>& target, float angle, Engine::Color color);
    void Remove(const Engine::Ref<Engine::Transform>& target);

private:
    void OnCreate() override;
    void OnUpdate() override;

    static inline Engine::Ref<ModelPartsHintMarkManager> instance;

    // Saved.
    Engine::Ref<Engine::Camera> targetCamera;  // Sees the targets.
    Engine::Ref<Engine::SceneObject> prototype;

    // This run only.
    std::unordered_map<Engine::Ref<Engine::Transform>, Engine::Ref<Engine::SceneObject>> dict;  // By target.
};
