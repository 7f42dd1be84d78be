/*
 * Names the rendering types for headers that need no full definition.
 */
#pragma once

namespace Engine {

class Camera;
class LineRenderer;
class MeshRenderer;
class Model;
class ParticleSystem;
class Renderer;
class RenderList;
class RenderPass;
struct CameraSettings;
struct PassContext;

}  // namespace Engine
