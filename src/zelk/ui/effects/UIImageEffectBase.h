#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Takes the canvas picture's alpha away, so that from here on it tells only of the UI that lies above.
/// Stands on an object as large as the screen, below that UI.
class EffectUIClearAlpha final : public Component {
public:
    static const Type<EffectUIClearAlpha> type;
    std::shared_ptr<ControlToken<>> Register(bool enabled) { return cttable.Register(enabled); }

private:
    void OnCreate() override;

    ControlTokenTable<> cttable;
};

/// Base of effects that the shapes of the UI set off: ink, waves, shadows. They see where the UI is by the
/// alpha of the finished frame, and show a picture of their own on an object as large as the screen. It plays
/// while any request is enabled, and costs nothing otherwise.
///
/// Works only where the frame has an alpha: see GraphicsUtil.
class UIImageEffectBase : public Component {
public:
    static const Type<UIImageEffectBase> type;

    std::shared_ptr<ControlToken<>> Register(bool enabled) { return cttable.Register(enabled); }
    bool PlaysOnAwake() const { return playOnAwake.Get(); }
    void SetPlayOnAwake(bool plays) { playOnAwake.Set(plays); }
    bool IsPlaying() const { return created; }

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override { Delete(); }

    /// The effect's own work. `Begin` makes its textures and records into `updateCmd` what goes on in each
    /// step; `Draw` then adds what the UI does to it.
    virtual void Begin() = 0;
    virtual void Draw(CommandBuffer& commands) = 0;
    virtual void End() {}

    /// For Begin. `shown` and its shader are null for an effect without a picture.
    void CreateBase(Size2D alphaSize, const Ref<Texture>& shown, std::string_view shader, bool doubleBuffer);

    /// Where the UI is now; and in the step before, behind it, when it has a double buffer.
    RenderTarget withUIAlpha{"withUIAlpha"};
    CommandBuffer updateCmd{"UIImageEffect"};

private:
    void Create();
    void Delete();

    // Saved.
    Ref<EffectUIClearAlpha> clearAlphaLayer;
    int updateFramerate = 20;
    ObservableValue<bool> playOnAwake;

    // This run only.
    Ref<RawImage> img;
    FramerateTimingWatch updateFlowTiming{15};
    ControlTokenTable<> cttable;
    bool created = false;
};

}  // namespace Zelk
