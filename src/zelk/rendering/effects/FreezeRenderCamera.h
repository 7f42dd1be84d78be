#pragma once

#include "engine/rendering/Camera.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Draws what stands still only once: objects on the layer "Freeze" go into a picture, over which its
/// object's camera then draws all others, also behind frozen ones. When something freezes or thaws, the old
/// picture fades into the new one. Made for a camera that does not move; call SetDirty when it has.
///
/// One frame shows and stores the frozen objects, under the faded picture; those after it show the rest.
class FreezeRenderCamera final : public Component, public IPass {
public:
    static const Type<FreezeRenderCamera> type;

    // At the end of the frame, with everything below the object. Also while this is switched off.
    void FreezeObject(const Ref<SceneObject>& object) { freezeObjects.push_back(object); }
    void UnfreezeObject(const Ref<SceneObject>& object) { unfreezeObjects.push_back(object); }
    void DestroyObject(const Ref<SceneObject>& object) { destroyObjects.push_back(object); }
    /// What is frozen is drawn anew.
    void SetDirty() { dirtyFlag = true; }

    void GetPasses(std::vector<RenderPassBase*>& passes) override;

private:
    struct BeforePass final : RenderPassBase {
        explicit BeforePass(FreezeRenderCamera& parent)
            : RenderPassBase(PassEvent::BeforeOpaques), parent(parent) {}
        void Execute(PassContext& context) override;
        FreezeRenderCamera& parent;
    };
    struct AfterPass final : RenderPassBase {
        explicit AfterPass(FreezeRenderCamera& parent)
            : RenderPassBase(PassEvent::AfterTransparents), parent(parent) {}
        void Execute(PassContext& context) override;
        FreezeRenderCamera& parent;
    };

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;
    void MakeTextures();
    void FinishFrame();
    void Capture();
    void MoveObjects();
    bool IsPending() const {
        return dirtyFlag || !freezeObjects.empty() || !unfreezeObjects.empty() || !destroyObjects.empty();
    }

    Ref<Camera> mainCamera;
    unsigned defaultCullingMask = 0;
    ClearMode clearFlags{};
    std::vector<Ref<SceneObject>> freezeObjects;
    std::vector<Ref<SceneObject>> unfreezeObjects;
    std::vector<Ref<SceneObject>> destroyObjects;
    bool dirtyFlag = false;
    /// The next frame shows what is frozen, and stores it.
    bool capture = false;
    float fadeAlpha = 1;
    RenderTarget screenTex{"ScreenTex"};
    RenderTarget screenDepthTex{"ScreenDepthTex"};
    RenderTarget fadeTex{"FadeTex"};
    BeforePass beforePass{*this};
    AfterPass afterPass{*this};
};

/// The same for the camera of the scene, which must have one.
namespace FreezeRenderCameraExtension {

void FreezeRenderObject(const Ref<SceneObject>& object);
void UnfreezeRenderObject(const Ref<SceneObject>& object);
void DestroyFreezeRenderObject(const Ref<SceneObject>& object);

}  // namespace FreezeRenderCameraExtension

}  // namespace Zelk
