#pragma once

#include <optional>
#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/scene/Component.h"
#include "master_data/Fwd.h"

/// A car of a train, on the root object of its model. The object's origin is at the car's rear end on top of
/// the rails, and the car lies ahead of it, along +z. A TrainController moves it.
///
/// Objects below it that are named "HeadLight", "TailLamp" and "TailLampQuad" are its lamps. Those that carry
/// a SwitchTimeObject shine at their times of day only.
class TrainCoach final : public Engine::Component {
public:
    static const Engine::Type<TrainCoach> type;

    const MTrain& TrainRecord() const;
    /// May lead a train.
    bool IsHead() const;
    /// May run between others.
    bool IsMiddle() const;

    void SetTailLamp(bool shines);
    void SetHeadLight(bool shines);

    /// Made when first asked for.
    const Engine::Ref<Engine::AudioSource>& AudioSource();

    /// For whoever makes models: moves everything in the car ahead by that much, and makes it longer.
    void TranslateZ(float z);

    // Saved.
    /// In metres, with half of the gap to either neighbour.
    float Length = 10;
    /// Its row in MTrain.
    int Id = 0;

    // This run only.
    /// Where its rear end is, in metres along the track.
    float TrainPos = 0;

private:
    using Lamps = std::optional<std::vector<Engine::Ref<Engine::SceneObject>>>;

    void OnEnable() override;

    Engine::Ref<Engine::AudioSource> audioSource;
    Lamps lamps;  // Found when they are first switched.
    Lamps lights;
    bool lampsEnable = false;
};
