#pragma once

#include <unordered_map>
#include <vector>

#include "engine/graphics/Fwd.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/Component.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/geometry/fields/MarchingCubes.h"

/// A sample: a ball of jelly, made of thousands of small ones that melt into each other. An unseen box pushes
/// in those at its border, from another side in each frame, and they swing back; a large one goes round them.
/// The jelly fills a box of one metre; the object's scale makes it larger.
class TestMCBlob final : public Engine::Component {
public:
    static const Engine::Type<TestMCBlob> type;

    /// In the space of the object.
    void MoveBlob(int index, Engine::Vector3 pos, float radius);

private:
    struct Blob {
        Engine::Vector3 pos;
        float radius = 0;
        Engine::Ref<Engine::SphereCollider> collider;
        Engine::Vector3 home;
        Engine::Vector3 offset;  // From there. `pos` follows in steps that can be seen.
        Engine::Vector3 velocity;
    };

    void OnStart() override;
    void OnUpdate() override;
    void Push();
    void Swing();

    // Saved.
    int count = 10000;
    float threshold = 0.01f;

    // This run only.
    std::unique_ptr<Zelk::MarchingCubes> field;
    std::vector<Blob> blobs;
    std::unordered_map<Engine::Ref<Engine::Collider>, int> colliderMap;
    Engine::Ref<Engine::Mesh> mesh;
    Zelk::Xor128 random{3};
};
