#pragma once

#include <optional>
#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"
#include "game/master_data/Fwd.h"
#include "game/railway/Fwd.h"

/// A car of a train, on the root object of its model. The object's origin is at the car's rear end on top of
/// the rails, and the car lies ahead of it, along +z. A TrainController moves it.
///
/// The body is one object right below the car's, with parts named "Bogie" if it stands on bogies. Objects
/// further below that are named "HeadLight", "TailLamp" and "TailLampQuad" are its lamps. Those that carry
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

    /// Puts the car onto its bogies, where a curve runs beside the straight line between the car's ends. The
    /// pose is that of the car's origin when its rear end is at that distance along the track.
    void FollowTrack(const IRail& rail, float rear, Engine::Vector3 position, Engine::Quaternion rotation);
    /// As on a straight track.
    void StandStraight();

    /// For tools that make models: moves everything in the car ahead by that much, and makes the car longer.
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

    /// What turns and shifts in curves: the object right below the car's own, and the parts named "Bogie".
    struct RunningGear {
        struct Bogie {
            Engine::Ref<Engine::Transform> transform;
            /// Metres from the car's rear end.
            float along;
        };
        Engine::Ref<Engine::Transform> body;
        Engine::Vector3 bodyPosition;
        Engine::Quaternion bodyRotation;
        /// The rear one first.
        std::vector<Bogie> bogies;
    };

    void OnEnable() override;
    void DrawGizmos();
    const RunningGear& GetRunningGear();

    std::optional<RunningGear> gear;
    Engine::Ref<Engine::AudioSource> audioSource;
    Lamps tailLamps;  // Found when they are first switched.
    Lamps headLights;
    bool areTailLampsOn = false;
};
