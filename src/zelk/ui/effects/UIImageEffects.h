#pragma once

#include <optional>

#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/geometry/fields/WaveField.h"
#include "zelk/rendering/passes/GaussianBlur.h"
#include "zelk/ui/effects/UIImageEffectBase.h"

namespace Zelk {

/// The UI leaves ink behind, which the movements of the UI stir.
class InkUIEffect final : public UIImageEffectBase {
public:
    static const Type<InkUIEffect> type;

private:
    void Begin() override;
    void Draw(CommandBuffer& commands) override;
    void End() override;

    RenderTarget flowAddTex{"InkUIEffect.flowAddTex"};
    std::optional<FlowField> flowField;
    std::optional<InkField> inkField;
};

/// The UI lies in water: where it moves, there are ripples.
class WaveUIEffect final : public UIImageEffectBase {
public:
    static const Type<WaveUIEffect> type;

private:
    void Begin() override;
    void Draw(CommandBuffer& commands) override;
    void End() override { waveField.reset(); }

    RenderTarget canvasTex{"WaveUIEffect.canvasTex"};
    std::optional<WaveField> waveField;
};

/// All of the UI has a soft shadow.
class ShadowUIEffect final : public UIImageEffectBase {
public:
    static const Type<ShadowUIEffect> type;

private:
    void Begin() override;
    void Draw(CommandBuffer& commands) override;

    GaussianBlur gblur;
    RenderTarget canvasTex{"ShadowUIEffect.canvasTex"};
};

/// Tells shaders where there was UI a moment ago, as `_Zelk_UIEffectFactorTex`.
class UIEffectAlpha final : public UIImageEffectBase {
public:
    static const Type<UIEffectAlpha> type;
    static const Ref<UIEffectAlpha>& Instance();

private:
    void Begin() override;
    void Draw(CommandBuffer& commands) override;

    RenderTarget alphaTex{"UIEffectAlpha.alphaTex"};
};

}  // namespace Zelk
