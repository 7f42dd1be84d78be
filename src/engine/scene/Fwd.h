/*
 * Declares scene classes for headers that need only their names.
 */
#pragma once

namespace Engine {

class Component;
class RectTransform;
class Scene;
class SceneLoad;
class SceneObject;
class Transform;

}  // namespace Engine
