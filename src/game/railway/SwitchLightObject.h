#pragma once

#include "game/railway/SwitchTimeObject.h"

/// Shows its object in the evening and at night, where lamps can be shown at all.
class SwitchLightObject final : public Engine::Component, public ISwitchTimeObject {
public:
    static const Engine::Type<SwitchLightObject> type;

    LayoutTimeMask ShowTime() const override {
        return LayoutTimeMask(int(LayoutTimeMask::Evening) | int(LayoutTimeMask::Night));
    }

private:
    void OnCreate() override;
};
