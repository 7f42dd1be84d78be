#pragma once

#include "engine/scene/Component.h"
#include "layout_mode/LayoutTime.h"

/// What belongs to some times of day: asked when the time of the layout changes.
class ISwitchTimeObject {
public:
    virtual ~ISwitchTimeObject() = default;
    virtual LayoutTimeMask ShowTime() const = 0;
};

/// Shows its object at some times of day only: street lamps, lit windows, the lamps of trains.
class SwitchTimeObject final : public Engine::Component, public ISwitchTimeObject {
public:
    static const Engine::Type<SwitchTimeObject> type;

    LayoutTimeMask ShowTime() const override { return showTime; }

    /// Whoever owns the object may keep it hidden at all times.
    bool Display() const { return display; }
    void SetDisplay(bool displays);

private:
    void OnCreate() override;
    void Follow();
    void Show(LayoutTime time);

    // Saved.
    LayoutTimeMask showTime = LayoutTimeMask::None;

    // This run only.
    bool display = true;
    bool isFollowing = false;
};
