#pragma once

#include <box2d/b2_body.h>
#include <box2d/b2_world.h>
#include <box2d/b2_world_callbacks.h>

#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/physics/flat/Fwd.h"

namespace Engine {

inline b2Vec2 ToBox2D(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromBox2D(b2Vec2 v) { return {v.x, v.y}; }
/// Throws for what is no number or enormous: Box2D would end the program over it.
b2Vec2 ToBox2D(Vector2 v, const char* function);

/// All that the flat physics knows, and Box2D, which moves it. For the sources of this folder.
class FlatWorld final : b2ContactFilter, b2DestructionListener {
public:
    static FlatWorld& Get();

    // Each is called when the component is enabled or disabled.
    void Add(Rigidbody2D& body);
    void Remove(Rigidbody2D& body);
    void Add(Collider2D& collider);
    void Remove(Collider2D& collider);
    void Add(Joint2D& joint);
    void Remove(Joint2D& joint);

    void Step();
    /// The joint is made anew with the next step.
    void Forget(Joint2D& joint);

    b2World world{{0, -9.81f}};

private:
    FlatWorld();
    void Follow(Rigidbody2D& body);
    void Update(Collider2D& collider);
    void Attach(Collider2D& collider, Rigidbody2D* owner);
    void Detach(Collider2D& collider);
    void Update(Joint2D& joint);
    void MoveTransform(Rigidbody2D& body);

    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void SayGoodbye(b2Joint* joint) override;
    void SayGoodbye(b2Fixture* fixture) override;

    std::vector<Rigidbody2D*> bodies;
    std::vector<Collider2D*> colliders;
    std::vector<Joint2D*> joints;
    b2Body* ground;  // Of all colliders that stand still. It lies at the origin.
};

}  // namespace Engine
