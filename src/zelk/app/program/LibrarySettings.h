#pragma once

#include <string>
#include <vector>

#include "engine/base/Enumeration.h"
#include "engine/base/Task.h"
#include "engine/base/Type.h"
#include "engine/graphics/Fwd.h"
#include "engine/text/Fwd.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/Fwd.h"
#include "zelk/save_data/values/SerializableDateTime.h"

namespace Zelk {

class ColorPalette;

/// How the game is held: always one way, or at first, until the player decides otherwise.
enum class ScreenOrientationState { PortraitOnly, LandscapeOnly, StartPortrait, StartLandscape };

/// Templates, and other such lists.
class AssetList final : public Object {
public:
    static const Type<AssetList> type;

    /// All that is in it and in its lists, but for what is gone.
    std::vector<Ref<Object>> Flatten() const;

    std::vector<Ref<Object>> values;
};

/// What the makers of a game have decided about it for the whole library, in
/// content/settings/LibrarySettings.yaml.
class LibrarySettings final : public Object {
public:
    struct UIStyle {
        static const Type<UIStyle> type;
        /// Of texts that name none.
        Ref<Font> fontAsset;
        /// Shaders of the UI may show the game blurred: `_Zelk_ScreenTex` is always there.
        bool bluredBG = true;

        // For the game's own use.
        Ref<Sprite> circleSprite;
        Ref<Material> material;
    };
    /// Templates of the small signs that the library shows by itself. Each may be null.
    struct Marks {
        static const Type<Marks> type;
        Ref<SceneObject> loadingMark;
        Ref<SceneObject> savingMark;
        Ref<SceneObject> processingMark;
        /// Where a finger touches the screen.
        Ref<SceneObject> touchMark;
    };

    static const Type<LibrarySettings> type;

    /// Loads them at the first use. Without the file all have their defaults.
    static const Ref<LibrarySettings>& Instance();
    static bool IsLoaded();
    /// Loads them without a long frame. A game may do without the file.
    static Task<> LoadAsyncInstance();

    ScreenOrientationState screenOrientaion = ScreenOrientationState::PortraitOnly;
    bool enableScreenRecording = false;
    /// Templates of which there is one copy each from the start of the program to its end.
    Ref<AssetList> autoLoadList;
    /// Null without one: then the library's images are white.
    Ref<ColorPalette> colorPalette;
    UIStyle uistyle;
    Marks marks;

    // For the game's own use: the library does not ask for them.
    bool enableBeatDetectorManager = false;
    int defaultFramerate = 60;
    int lowerLimitUpdateFramerate = 15;
    bool fixedFramerate = false;
    int defaultDPI = 260;
    std::string twitterURL;
    Ref<AssetList> creditTextList;
    SerializableDateTime lastDateTime;
};

/// Makes the copies of `autoLoadList`.
class FirstLoadObjects final : public Object {
public:
    static const Type<FirstLoadObjects> type;
    FirstLoadObjects();
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ScreenOrientationState>
    Engine::enumerationNames<Zelk::ScreenOrientationState>{
        {{"PortraitOnly", Zelk::ScreenOrientationState::PortraitOnly},
         {"LandscapeOnly", Zelk::ScreenOrientationState::LandscapeOnly},
         {"StartPortrait", Zelk::ScreenOrientationState::StartPortrait},
         {"StartLandscape", Zelk::ScreenOrientationState::StartLandscape}}};
