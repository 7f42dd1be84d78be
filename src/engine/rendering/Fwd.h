#pragma once

namespace Engine {

class Camera;
class MeshRenderer;
class Renderer;
class RenderPass;
struct CameraSettings;
struct PassContext;

}  // namespace Engine
