#pragma once

#include "engine/base/Time.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Works out how many frames a second are wanted now, from requests and from what the fingers do. Belongs to
/// FramerateManager. The rate rises at once; it falls after half a second, and slowly.
class DynamicFramerateAdjuster {
public:
    float CurrentFramerate() const { return currentFramerate; }
    /// At least once a frame. Without a request for less it is the most.
    void UpdateFramerate(float most);

    /// There has been a request for less.
    bool IsDynamic() const { return dynamicValue; }
    /// The requests have changed.
    Observable<> OnValue() const { return Merge(upperList.OnAnyChanged(), lowerList.OnAnyChanged()); }

    /// For the next call of UpdateFramerate only.
    void RegisterUpper(float framerate) { upperFramerate = std::max(upperFramerate, framerate); }

    ControlTokenTable<float> upperList{[](float framerate) { return framerate; }};
    ControlTokenTable<float> lowerList{[](float framerate) { return framerate; }};

private:
    float currentFramerate = 60;
    float upperFramerate = 0;
    float waitTime = 0;  // In seconds, before it may fall.
    double lastTime = Time::UnscaledNow();
    bool dynamicValue = false;
};

}  // namespace Zelk
