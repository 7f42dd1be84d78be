#pragma once

namespace Engine {

class Camera;
class MeshRenderer;
class Model;
class Renderer;
class RenderList;
class RenderPass;
struct CameraSettings;
struct PassContext;

}  // namespace Engine
