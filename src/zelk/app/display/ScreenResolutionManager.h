#pragma once

#include "engine/base/Stream.h"
#include "engine/base/Task.h"
#include "engine/math/Shapes.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Engine {
struct DisplayMode;
}

namespace Zelk {

/// The sizes of the pictures that the game draws and shows, and the part of the screen that the UI may use.
///
/// Phones have more pixels than the eye tells apart, so there the game draws fewer: it starts with about 320
/// per inch, and ChangeResolution takes another of the steps, which lie 40 apart up to what the device has.
/// The screen itself, and with it the UI, follows the steps of the game only part of the way down. On a
/// desktop the screen has the pixels of the window. Main thread only.
class ScreenResolutionManager final : public Object, public ISingletonInitializable {
public:
    static const Type<ScreenResolutionManager> type;
    static const Ref<ScreenResolutionManager>& Instance();

    /// What the device shows, in pixels.
    static Size2D RawSize();
    /// What cameras draw: less than RawSize where the game draws less finely.
    static Size2D GameSize();
    // The same and SafeAreaResolution, now and after each change.
    ReadOnlyValue<Size2D> ScreenResolution() const { return screenResolution; }
    ReadOnlyValue<Size2D> GameResolution() const { return gameResolution; }

    /// Pixels of RawSize per inch.
    static float Dpi();
    /// Those for each one that the device could show.
    static float DpiRate();
    /// Of a picture that is so many pixels wide and fills the screen.
    static float CalcDPI(float pixelWidth);
    static float InchToScreen(float inches) { return inches * Dpi(); }
    static float ScreenToInch(float pixels) { return pixels / Dpi(); }
    static float CMToScreen(float centimetres) { return InchToScreen(centimetres / 2.54f); }
    static float ScreenToCM(float pixels) { return ScreenToInch(pixels) * 2.54f; }
    static Vector2 InchToScreen(Vector2 inches) { return inches * Dpi(); }
    static Vector2 ScreenToInch(Vector2 pixels) { return pixels / Dpi(); }
    static Vector2 CMToScreen(Vector2 centimetres) { return InchToScreen(centimetres / 2.54f); }
    static Vector2 ScreenToCM(Vector2 pixels) { return ScreenToInch(pixels) * 2.54f; }

    /// The longer side for each one of the shorter side.
    static float GetScreenMaxinumAspect(Vector2 size = RawSize().ToVector());

    // The steps, in pixels per inch, from the lowest on. Beyond the last there is only the device's own
    // resolution.

    int GetDPICount() const { return int(dpiList.size()); }
    float GetDPIAt(int index) const;
    Size2D GetSizeAt(int index) const;
    /// The first step that is as fine; the last when there is none.
    int GetDPIIndex(float dpi) const;
    int GameDPIIndex() const { return gameDPIIndex; }

    /// Whether the screen changes with that step, too, and not only the game.
    bool CheckChangeResolution(int index) const { return ScreenSizeFor(index) != RawSize(); }
    void ChangeResolution(int index);
    /// Black for a moment when the screen changes, too. While a request locks it, only the game does.
    Task<> ChangingResolution(int index);
    std::shared_ptr<ControlToken<>> RegisterResolutionLock(bool enable = false) {
        return resolutionLock.Register(enable);
    }

    /// For a phone whose display has gone over to another mode than its usual one: see
    /// DisplayAndroidExt::Set4KMode. A mode of more pixels is used to the full.
    void ChangeDisplayMode(const DisplayMode& usual, const DisplayMode& mode);

    /// Gives the window the size that the player has chosen. The first time, when it has just opened, it only
    /// changes to the full screen.
    void ApplyFullScreen(bool first);

    // The safe area: free of notches, round corners and banners.

    /// In pixels of RawSize from the bottom left.
    static Rect GetSafeArea();
    /// The part of the screen that the UI uses: within the safe area, and at most 16:9. In fractions of the
    /// screen.
    static Rect CalcSafeAreaRate();
    /// Fills that part of a parent that is as large as the screen.
    static void ApplySafeArea(const Ref<RectTransform>& rect);
    ReadOnlyValue<Size2D> SafeAreaResolution() const { return safeAreaResolution; }

    /// Kept free for a banner at the lower edge, in pixels.
    float AdBannerSpace() const { return adBannerSpace; }
    void SetAdBannerSpace(float pixels);

private:
    void InitializeInstance() override;
    /// Of the device, whatever resolution it has now.
    static float OriginalDPI();
    void InitDPI();
    /// That of the device, turned like the present picture.
    Size2D OriginalSize() const;
    Size2D ScreenSizeFor(int gameIndex) const;
    void SetDPIIndex(int index, bool changesScreen);
    void TellSizes();

    Size2D originalSize;  // Of the display's mode. It can only be changed on phones.
    float modeRate = 1;   // Pixels of that mode for each one of the usual mode.
    std::vector<float> dpiList;
    int gameDPIIndex = 0;
    ControlTokenTable<> resolutionLock;
    bool isChanging = false;
    float adBannerSpace = 0;
    ObservableValue<Size2D> screenResolution;
    ObservableValue<Size2D> gameResolution;
    ObservableValue<Size2D> safeAreaResolution;
};

}  // namespace Zelk
