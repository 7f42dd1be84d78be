#pragma once

namespace Engine {

class CharacterController;
class Collider;
class MeshCollider;
class CollisionMesh;
class Physics;
class Rigidbody;
struct Solid;

}  // namespace Engine
