#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/base/Enumeration.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/ui/effects/AttentionPoint.h"

namespace Zelk {

/// How one transition of the screen looks and how long it takes. Copies share materials and sound.
struct TransitionCanvasParams {
    static const Type<TransitionCanvasParams> type;
    /// What a touch does: Touch makes the rest ten times faster.
    enum class Skippable { None, Touch, Button };

    /// Draws the whole transition, or its first half when there is another one for the second.
    MaterialOrShader transition;
    MaterialOrShader fadeinTransition;
    /// What the picture goes through before that.
    MaterialOrShader effect;

    // In seconds.
    float fadeStartTime = 0.1f;
    float fadeoutTime = 0.5f;
    /// The screen stays covered at least so long.
    float fadeingTime = 0;
    float fadeinTime = 0.5f;

    AttentionPoint startPoint = AttentionPoint::FromTouching();
    Ref<AudioSource> audioSource;
    Skippable skippable = Skippable::None;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::TransitionCanvasParams::Skippable>
    Engine::enumerationNames<Zelk::TransitionCanvasParams::Skippable>{
        {{"None", Zelk::TransitionCanvasParams::Skippable::None},
         {"Touch", Zelk::TransitionCanvasParams::Skippable::Touch},
         {"Button", Zelk::TransitionCanvasParams::Skippable::Button}}};
