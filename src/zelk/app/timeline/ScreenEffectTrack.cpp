/*
 * Makes the weights of a track's clips the alpha of a UIEffect. The mixer asks the effect for a
 * token once a clip has weight, writes the strength into it at each frame, and gives it back when
 * the timeline stops.
 */
#include "zelk/app/timeline/ScreenEffectTrack.h"

#include <algorithm>

#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"
#include "zelk/ui/effects/UIEffect.h"

namespace Zelk {

const Type<ScreenEffectClip> ScreenEffectClip::type{"Zelk::ScreenEffectClip", TimelineClip::type};
const Type<ScreenEffectTrack> ScreenEffectTrack::type{"Zelk::ScreenEffectTrack", TimelineTrack::type};

namespace {

class ScreenEffectMixerBehaviour final : public TimelineMixer {
    void ProcessFrame(const std::vector<Input>& inputs, const Ref<SceneObject>& binding) override {
        Ref<UIEffect> effect = binding ? binding->TryGetComponent<UIEffect>() : nullptr;
        if (!effect) return;
        double weight = 0;
        // Weights do not add up: 0.3 and 0.7 give 0.7.
        for (const Input& input : inputs) weight = std::max(weight, input.weight);
        // Before the first clip nothing is registered, so the effect stays off.
        if (weight > 0 && !token) token = effect->Register(true);
        // Between two clips it goes on, invisible.
        if (token) token->SetParams([&](UIEffect::Params& params) { params.alpha = float(weight); });
    }
    void OnStop() override {
        // The member is emptied first, so a second stop finds nothing to dispose of.
        if (auto held = std::exchange(token, nullptr)) held->Dispose();
    }

    std::shared_ptr<ControlToken<UIEffect::Params>> token;
};

}  // namespace

std::unique_ptr<TimelineMixer> ScreenEffectTrack::MakeMixer() {
    for (const auto& clip : clips) clip->displayName = "UIEffect";
    return std::make_unique<ScreenEffectMixerBehaviour>();
}

}  // namespace Zelk
