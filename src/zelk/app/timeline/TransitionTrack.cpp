/*
 * Lets a clip drive a TransitionCanvas from the timeline's clock. ProcessFrame hands a clip of
 * full weight to Play, which begins a canvas if there is none and then sets its time outright.
 * That is why the transition can stand still or run backwards. OnStop finishes the canvas, and
 * serves a change of clip, a gap and the end of a clip as well as the stop of the timeline.
 */
#include "zelk/app/timeline/TransitionTrack.h"

#include <algorithm>

#include "engine/base/Type.h"
#include "zelk/app/scenes/SceneTransitionManager.h"

namespace Zelk {

const Type<TransitionBehaviour> TransitionBehaviour::type{
    "Zelk::TransitionBehaviour",
    {{"transition", &TransitionBehaviour::transition},
     {"fadeinTransition", &TransitionBehaviour::fadeinTransition},
     {"effect", &TransitionBehaviour::effect},
     {"fadeoutWeight", &TransitionBehaviour::fadeoutWeight},
     {"fadeingWeight", &TransitionBehaviour::fadeingWeight},
     {"fadeinWeight", &TransitionBehaviour::fadeinWeight},
     {"startPoint", &TransitionBehaviour::startPoint}}};
const Type<TransitionClip> TransitionClip::type{
    "Zelk::TransitionClip", TimelineClip::type, {{"template", &TransitionClip::behaviour}}};
const Type<TransitionTrack> TransitionTrack::type{"Zelk::TransitionTrack", TimelineTrack::type};

namespace {

class TransitionMixerBehaviour final : public TimelineMixer {
    void ProcessFrame(const std::vector<Input>& inputs, const Ref<SceneObject>&) override {
        bool isAnyPlaying = false;
        for (const Input& input : inputs) {
            if (input.weight < 1) continue;
            isAnyPlaying = true;
            Play(static_cast<const TransitionClip&>(*input.clip), input.time);
        }
        if (!isAnyPlaying) OnStop();
    }

    void Play(const TransitionClip& clip, double time) {
        // Another clip needs a canvas with its own materials and times. The same clip keeps its
        // canvas, or gets a new one if the timeline runs back into it after its end.
        if (prev != &clip) OnStop();
        prev = &clip;
        const TransitionBehaviour& behaviour = clip.behaviour;
        float sum = behaviour.fadeoutWeight + behaviour.fadeingWeight + behaviour.fadeinWeight;
        // Nothing can be seen of such a one.
        if (clip.duration <= 0 || sum <= 0) return;
        // Of the last moment there is nothing left, also where the timeline rests on it.
        if (time >= clip.duration) return OnStop();
        // A clip of 3 seconds with weights 1, 0.5 and 1 has 3 / 2.5 = 1.2 seconds per weight, so
        // its parts last 1.2, 0.6 and 1.2 seconds.
        if (!canvas) Begin(behaviour, float(clip.duration) / sum);
        // One that has come to its end would begin anew.
        canvas->SetTime(std::min(float(time), canvas->Length() * 0.999f));
    }

    void Begin(const TransitionBehaviour& behaviour, float secondsPerWeight) {
        canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(
            {.transition = behaviour.transition,
             .fadeinTransition = behaviour.fadeinTransition,
             .effect = behaviour.effect,
             .fadeStartTime = 0,
             .fadeoutTime = behaviour.fadeoutWeight * secondsPerWeight,
             .fadeingTime = behaviour.fadeingWeight * secondsPerWeight,
             .fadeinTime = behaviour.fadeinWeight * secondsPerWeight,
             .startPoint = behaviour.startPoint,
             .audioSource = nullptr,
             .skippable = TransitionCanvasParams::Skippable::None});
        canvas->Begin();
        // The mixer decides when the canvas is finished, and after the pause its time comes from
        // Play.
        canvas->SetAutoFinish(false);
        canvas->SetPunctual(true);
        canvas->Pause();
    }

    void OnStop() override {
        // Emptied before Finish, so a repeated call does nothing.
        if (Ref<TransitionCanvas> held = std::exchange(canvas, nullptr)) held->Finish();
    }

    Ref<TransitionCanvas> canvas;
    const TimelineClip* prev = nullptr;
};

}  // namespace

std::unique_ptr<TimelineMixer> TransitionTrack::MakeMixer() {
    for (const auto& clip : clips) {
        const std::string& name =
            static_cast<const TransitionClip&>(*clip).behaviour.transition.DisplayName();
        // "UI/Fade" becomes "Fade". Without a slash, rfind gives npos, and adding 1 wraps to 0,
        // which keeps the whole name.
        clip->displayName = name.substr(name.rfind('/') + 1);
    }
    return std::make_unique<TransitionMixerBehaviour>();
}

}  // namespace Zelk
