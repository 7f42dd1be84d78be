#pragma once

#include <bitset>

namespace Engine::Detail {

/// The buttons of one device in the present frame.
template <std::size_t count>
class ButtonStates {
public:
    bool IsHeld(auto button) const { return held[std::size_t(button)]; }
    bool WasPressed(auto button) const { return pressed[std::size_t(button)]; }
    bool WasReleased(auto button) const { return released[std::size_t(button)]; }

    void BeginFrame() {
        pressed.reset();
        released.reset();
    }
    /// False when the button has changed in this frame already, so that the change has to wait.
    bool TrySet(auto button, bool isHeld) {
        auto index = std::size_t(button);
        if (held[index] == isHeld) return true;
        if (pressed[index] || released[index]) return false;
        held[index] = isHeld;
        (isHeld ? pressed : released)[index] = true;
        return true;
    }

    bool TryReleaseAll() {
        if ((held & pressed).any()) return false;
        released |= held;
        held.reset();
        return true;
    }

private:
    std::bitset<count> held;
    std::bitset<count> pressed;
    std::bitset<count> released;
};

}  // namespace Engine::Detail
