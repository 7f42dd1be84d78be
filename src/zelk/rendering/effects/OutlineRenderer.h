#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/passes/GaussianBlur.h"
#include "zelk/rendering/passes/IPass.h"

namespace Zelk {

class OutlineTarget;

/// Lays a glowing rim around things in its object's camera's picture: around those that have an OutlineTarget
/// with the same key. Around something tiny it is wider, so that it is seen from afar.
class OutlineRenderer final : public Component, public IPass {
public:
    static const Type<OutlineRenderer> type;

    /// Null without one. Of several with the same key, the one that was enabled last.
    static Ref<OutlineRenderer> GetInstance(const std::string& key);

    std::shared_ptr<ControlToken<Ref<OutlineTarget>>> Register(const Ref<OutlineTarget>& target,
                                                               bool enable = false) {
        return list.Register(target, enable);
    }
    /// Looks anew for what the targets consist of. Happens by itself when a target comes or goes.
    void Rebuild();

    // What Rebuild does with each target. After it, others may add something, too, which is drawn with the
    // targets until one of them comes or goes.

    void Add(const Ref<OutlineTarget>& target);
    /// With everything below it; `forceShow` takes also what is not shown itself.
    void Add(const Ref<SceneObject>& object, bool forceShow);
    void Add(const Ref<Renderer>& renderer);

    void GetPasses(std::vector<RenderPassBase*>& passes) override;

    // Saved.
    std::string key;
    float blurScale = 1;
    MaterialOrShader drawDepthMat{"Zelk/Outline/DrawDepth"};
    MaterialOrShader drawTransparentDepthMat{"Zelk/Outline/DrawTransparentDepth"};
    MaterialOrShader blitMat{"Zelk/Outline/Blit"};

private:
    struct Part {
        Ref<SceneObject> whole;  // What the rim goes round.
        Ref<Renderer> renderer;
        int subMesh;
        Ref<Texture> mainTexture;
    };
    struct OutlinePass final : RenderPassBase {
        explicit OutlinePass(OutlineRenderer& parent)
            : RenderPassBase(PassEvent::AfterTransparents), parent(parent) {}
        void Execute(PassContext& context) override;
        OutlineRenderer& parent;
        GaussianBlur blur;
    };

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void Add(const Ref<Renderer>& renderer, const Ref<SceneObject>& whole);

    ControlTokenTable<Ref<OutlineTarget>> list;
    bool isStale = true;  // Targets may have come before this object was active.
    std::vector<Part> opaque;
    std::vector<Part> transparent;
    OutlinePass outlinePass{*this};
};

/// Has its object outlined while it is enabled, with everything below the object.
class OutlineTarget final : public Component {
public:
    static const Type<OutlineTarget> type;

    /// With the outline renderer of that key; later, when there is none yet.
    void Register();

    // Saved.
    std::string key;
    /// Also what is not shown itself.
    bool showForce = false;

private:
    void OnStart() override { Register(); }
    Ref<OutlineRenderer> instance;
};

}  // namespace Zelk
