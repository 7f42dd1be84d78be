#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

/// A sample: drives a toy train round the oval of the model "board_oval" for ever. The object's children are
/// its cars, the last one in front; each has its rear end at the origin and its two axles on the rails.
class ToyTrainLoop final : public Engine::Component {
public:
    static const Engine::Type<ToyTrainLoop> type;

private:
    void OnCreate() override;
    void OnUpdate() override;

    /// On top of the rails; metres along the track from its beginning.
    Engine::Vector3 PlaceAt(float along) const;
    float Length() const { return distances.back(); }

    // Saved.
    /// How far to the left of the middle between both tracks, in metres.
    float offset = 1.6f;
    bool isReversed = false;
    /// Where the rear end begins, in metres.
    float start = 0;
    float metresPerSecond = 11;

    // This run only.
    std::vector<Engine::Vector3> points;
    std::vector<float> distances;
    float rear = 0;
};
