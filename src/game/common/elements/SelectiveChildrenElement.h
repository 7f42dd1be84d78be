#pragma once

#include <string_view>

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

/// Shows some of its object's children, like the stars that a player has won. Children are counted from 0;
/// one that is not there changes nothing. Those with OnOff switch what is called "On" below each child, and
/// leave the child itself alone.
class SelectiveChildrenElement final : public Engine::Component {
public:
    static const Engine::Type<SelectiveChildrenElement> type;

    /// The first ones, so many.
    void SetLessThen(int count);
    void SetLessThen_OnOff(int count);
    /// Only this one.
    void SetExclusive(int index);
    /// See FindObjects.h for what a path may be.
    void SetExclusive(std::string_view path);
    void SetOn(int index, bool on);
    void SetOn_OnOff(int index, bool on);
};
