#pragma once

#include <vector>

#include "engine/base/Function.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/rendering/Fwd.h"

namespace Engine {

/// The moments of a camera's picture. A number between two of them is a moment as well: PassEvent(502).
enum class PassEvent {
    BeforeRendering = 0,
    BeforeOpaques = 250,
    Opaques = 300,
    BeforeSkybox = 350,
    Skybox = 400,
    Transparents = 450,
    AfterTransparents = 500,
    Finish = 550,
    AfterFinish = 600,
    AfterRendering = 1000,
};

/// What a pass works with. Colour and depth are bound before each pass, with the camera's view and viewport;
/// both can be read by later passes.
struct PassContext {
    Camera& camera;
    TargetId color;
    TargetId depth;
    /// Of the colour target.
    RenderTextureDescription target;
    /// What the camera sees.
    const RenderList& visible;
    /// Runs when the pass returns, in the camera's part of the target. A pass that needs its commands done
    /// earlier executes a buffer of its own.
    CommandBuffer& commands;
};

/// A step of a camera's picture. Made once by the RenderFeature that adds it, and used again in every frame.
class RenderPass {
public:
    explicit RenderPass(PassEvent event = PassEvent::AfterTransparents) : event(event) {}
    virtual ~RenderPass() = default;

    /// An error is logged, and the picture goes on without the pass.
    virtual void Execute(PassContext& context) = 0;
    /// When the camera's picture is done.
    virtual void Finish(Camera& /*camera*/) {}

    PassEvent event;
};

/// Adds passes to the pictures of cameras: each feature is one object of static life. It is asked for each
/// camera in every frame, before its target is cleared. Passes run by event; those of one event in the order
/// in which they were added, features by their order.
class RenderFeature {
public:
    using AddPasses = void(Camera& camera, std::vector<RenderPass*>& passes);
    RenderFeature(int order, Function<AddPasses> addPasses);
};

}  // namespace Engine
