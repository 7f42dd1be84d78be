/*
 * Lets headers name the camera types without including their full definitions.
 */
#pragma once

namespace Engine {

class CameraBrain;
class CameraExtension;
class CameraStep;
class VirtualCamera;
enum class CameraStage : unsigned char;
struct CameraBlend;
struct CameraLens;
struct CameraState;

}  // namespace Engine
