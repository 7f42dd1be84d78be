#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/capture/ScreenCopyRenderTexture.h"

namespace Zelk {

/// Puts a blurred still in place of the game while any request is enabled, so that the UI over it stands out
/// and the game need not be drawn.
class BluredAndFreezedGameScreen final : public Component {
public:
    static const Type<BluredAndFreezedGameScreen> type;
    static const Ref<BluredAndFreezedGameScreen>& Instance();

    std::shared_ptr<ControlToken<>> Register(bool enable) { return brpc.Register(enable); }

private:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override { target.Dispose(); }
    void Begin();

    ControlTokenTable<> brpc;
    ScreenStrongBluredCopyRenderTexture target;
    std::shared_ptr<IControlToken> copies;  // Of the scene, until there is one.
    Ref<RawImage> img;
    Ref<Material> colorAlphaZeroMat;
    Ref<Material> shutoutMat;
    Ref<Camera> cam;  // Switched off. Null while the game can be seen.
    float alpha = 0;
    int counter = 100;  // Frames without a request.
};

}  // namespace Zelk
