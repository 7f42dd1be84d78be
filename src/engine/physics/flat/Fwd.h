/*
 * Declares the flat physics classes, so that headers can refer to them without their definitions.
 */
#pragma once

namespace Engine {

class AnchoredJoint2D;
class BoxCollider2D;
class CircleCollider2D;
class Collider2D;
class DistanceJoint2D;
class FixedJoint2D;
class Joint2D;
class PolygonCollider2D;
class RelativeJoint2D;
class Rigidbody2D;
class SpringJoint2D;

}  // namespace Engine
