#pragma once

namespace Engine {

class CapsuleCollider;
class CharacterController;
class Collider;
class MeshCollider;
class CollisionMesh;
class Physics;
class Rigidbody;
struct Solid;

}  // namespace Engine
