#pragma once

#include "engine/base/Object.h"
#include "zelk/app/time/DynamicFramerateAdjuster.h"

namespace Zelk {

/// Decides how many frames a second there are. The game runs as fast as the player wants, unless a
/// request asks for less, as for a screen on which nothing moves. Canvases that change are then seen at once,
/// by themselves; what else moves asks for more:
///
///     FramerateManager::Instance()->RegisterUpper(30, true)->BindTo(effect);
class FramerateManager final : public Object {
public:
    static const Type<FramerateManager> type;
    static const Ref<FramerateManager>& Instance();
    FramerateManager();

    /// Of the display, in pictures a second.
    static int MaxRefreshRate() { return Instance()->maxRefreshRate; }

    /// At least so many while the request is enabled.
    std::shared_ptr<ControlToken<float>> RegisterUpper(float framerate, bool enable) {
        return dynamicFramerate.upperList.Register(framerate, enable);
    }
    /// As many as the display can show.
    std::shared_ptr<ControlToken<float>> RegisterUpper(bool enable = false) {
        return RegisterUpper(float(maxRefreshRate), enable);
    }
    /// At least so many in the next frame.
    void OneShotUpper(float framerate) { dynamicFramerate.RegisterUpper(framerate); }
    void OneShotUpper() { OneShotUpper(float(maxRefreshRate)); }
    /// No more than so many are needed.
    std::shared_ptr<ControlToken<float>> RegisterLower(float framerate, bool enable) {
        return dynamicFramerate.lowerList.Register(framerate, enable);
    }
    /// The game does not become slower than the highest of these, or LowerLimitFramerate. Where fewer
    /// pictures are wanted, not every frame is drawn.
    std::shared_ptr<ControlToken<float>> RegisterLowerLimitUpdateFramerate(float framerate, bool enable) {
        return lowerLimit.Register(framerate, enable);
    }

    static constexpr float LowerLimitFramerate = 20;

    /// Does at once what is asked for. Happens by itself in each frame.
    void Update();

    /// The most that there will be, which the player chooses.
    float TargetFramerate() const { return targetFramerate; }
    void SetTargetFramerate(float framerate) { targetFramerate = framerate; }
    /// The highest that is asked for now; 0 without a request.
    float UpperFramerate() const {
        return dynamicFramerate.upperList.Enabled() ? dynamicFramerate.upperList.Params() : 0;
    }
    float DynamicFramerate() const { return dynamicFramerate.CurrentFramerate(); }
    /// Pictures a second, which may be fewer than frames.
    float RenderFramerate() const { return updateFramerate / float(renderInterval); }

    // What the player can choose from: steps up to the display's own rate. An index beyond the end means the
    // last one.
    int RefreshRateListCount() const { return int(refreshRateList.size()); }
    int GetRefreshRateAt(int index) const;
    int CurrentRefreshRateListIndex() const;
    void SetCurrentRefreshRateListIndex(int index) { targetFramerate = float(GetRefreshRateAt(index)); }

private:
    void InitRefreshRate();

    DynamicFramerateAdjuster dynamicFramerate;
    ControlTokenTable<float> lowerLimit{[](float framerate) { return framerate; }};
    float targetFramerate = 60;
    float updateFramerate = 60;
    int renderInterval = 1;
    int maxRefreshRate = 60;
    std::vector<int> refreshRateList;
};

}  // namespace Zelk
