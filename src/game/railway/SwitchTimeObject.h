#pragma once

#include "engine/scene/Component.h"
#include "game/railway/LayoutTime.h"

/// A component that depends on the time of day: it is told when the time of the layout changes.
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

    /// False keeps the object hidden at all times.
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
