#pragma once

namespace Zelk {

/// How the game is held: always one way, or at first, until the player decides otherwise.
enum class ScreenOrientationState { PortraitOnly, LandscapeOnly, StartPortrait, StartLandscape };

/// What the makers of a game have decided about it for the whole library.
class LibrarySettings {
public:
    static LibrarySettings& Instance() {
        static LibrarySettings settings;
        return settings;
    }

    ScreenOrientationState screenOrientaion = ScreenOrientationState::LandscapeOnly;
};

}  // namespace Zelk
