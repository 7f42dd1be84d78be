#pragma once

namespace Engine {

class CharacterController;
class Collider;
class CollisionMesh;
class Physics;
class Rigidbody;
struct Solid;

}  // namespace Engine
