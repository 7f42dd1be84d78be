/*
 * Works out how many pixels the screen and the game get, in steps of pixels per inch. InitDPI
 * builds the list of steps and picks one; SetDPIIndex applies a step to the screen and to the
 * game's scale, and TellSizes then passes the sizes on to subscribers. ChangeResolution starts
 * ChangingResolution, which covers a change of the screen with black. All steps rest on
 * originalSize and modeRate, so these must be set before InitDPI runs.
 */
#include "zelk/app/display/ScreenResolutionManager.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/RectTransform.h"
#include "zelk/app/display/BlackScreen.h"
#include "zelk/app/display/DisplayAndroidExt.h"
#include "zelk/app/display/ScreenResolutionSettings.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {

const Type<ScreenResolutionManager> ScreenResolutionManager::type{
    "Zelk::ScreenResolutionManager", Object::type, {}, {.startUp = 0}};

const Ref<ScreenResolutionManager>& ScreenResolutionManager::Instance() {
    return SingletonUtil::Require<ScreenResolutionManager>();
}

/// More than that is hardly seen.
constexpr float baseDPI = 320;

float ScreenResolutionManager::OriginalDPI() {
    float dpi = Device::Current().Dpi();
    auto manager = SingletonUtil::TryGet<ScreenResolutionManager>();
    // A device that reports 1 or less counts as 320. Without a manager the rate is 1, which is
    // also its first value.
    return (dpi > 1 ? dpi : baseDPI) * (manager ? manager->modeRate : 1);
}

void ScreenResolutionManager::InitializeInstance() {
    if (Device::Current().IsHandheld()) DisplayAndroidExt::CollectDisplayModes();
    originalSize = RawSize();
    InitDPI();
    // The last step is OriginalDPI as it was when the list was built, so comparing the two exactly
    // shows whether the list is out of date.
    Application::OnResize().Subscribe(this, [this] {
        // A window may have come to another display.
        if (dpiList.back() != OriginalDPI()) InitDPI();
        TellSizes();
    });
}

void ScreenResolutionManager::InitDPI() {
    constexpr float step = 40;
    dpiList.clear();
    // With 440 the steps are 440, 400 and so on down to 120, as 80 is below a fifth, 88. The first
    // value always passes, so the list is never empty.
    for (float dpi = OriginalDPI(); dpi > 0.2f * OriginalDPI(); dpi -= step) dpiList.push_back(dpi);
    std::ranges::reverse(dpiList);
    // In that example 320 is step 5 of 0 to 8. A mode with more pixels than the usual one starts
    // at the last step instead.
    SetDPIIndex(GetDPIIndex(modeRate > 1 ? OriginalDPI() : baseDPI), true);
}

void ScreenResolutionManager::ChangeDisplayMode(const DisplayMode& usual, const DisplayMode& mode) {
    auto [width, height] = mode.size;
    Log::Information(Format("ChangeDisplayMode {0}x{1} : {2}x{3}", originalSize.width, originalSize.height,
                            width, height));
    if (originalSize == Size2D(width, height)) return;
    Log::Information("ChangeDisplayMode!");
    // Going from 1920x1080 to 3840x2160 makes modeRate 2, and going back makes it 1 again. InitDPI
    // reads both values, so it comes last.
    originalSize = {width, height};
    // Some modes lie, others stand.
    modeRate = float(std::max(width, height)) / float(std::max(usual.size.width, usual.size.height));
    InitDPI();
}

Size2D ScreenResolutionManager::RawSize() {
    PixelSize size = Device::Current().ScreenSize();
    return {size.width, size.height};
}

Size2D ScreenResolutionManager::GameSize() { return Size2D(ScreenPicture::Size()); }

void ScreenResolutionManager::TellSizes() {
    screenResolution.Set(RawSize());
    gameResolution.Set(GameSize());
    safeAreaResolution.Set(Size2D(GetSafeArea().Size()));
}

Size2D ScreenResolutionManager::OriginalSize() const {
    Size2D now = RawSize();
    if (!Device::Current().IsHandheld()) return now;
    // A phone that started at 1080x2400 and now shows a wide picture gets 2400x1080.
    bool isTurned = (now.width < now.height) != (originalSize.width < originalSize.height);
    return isTurned ? Size2D(originalSize.height, originalSize.width) : originalSize;
}

float ScreenResolutionManager::Dpi() { return CalcDPI(float(RawSize().width)); }

float ScreenResolutionManager::DpiRate() { return Dpi() / OriginalDPI(); }

float ScreenResolutionManager::CalcDPI(float pixelWidth) {
    auto manager = SingletonUtil::TryGet<ScreenResolutionManager>();
    Size2D original = manager ? manager->OriginalSize() : RawSize();
    // If 1080 pixels across are 440 per inch, a picture 720 wide has about 293. On a desktop the
    // original is the window itself, so Dpi equals OriginalDPI.
    return OriginalDPI() * (pixelWidth / float(original.width));
}

float ScreenResolutionManager::GetScreenMaxinumAspect(Vector2 size) {
    return std::max(size.x, size.y) / std::min(size.x, size.y);
}

float ScreenResolutionManager::GetDPIAt(int index) const {
    // A negative index gives the lowest step.
    return index < GetDPICount() ? dpiList[std::size_t(std::max(index, 0))] : OriginalDPI();
}

Size2D ScreenResolutionManager::GetSizeAt(int index) const {
    return OriginalSize() * (GetDPIAt(index) / OriginalDPI());
}

int ScreenResolutionManager::GetDPIIndex(float dpi) const {
    // The search needs the ascending order that InitDPI leaves. Among 120 to 440, 330 finds 360,
    // and 500 falls back to the last step.
    auto found = std::ranges::lower_bound(dpiList, dpi);
    return std::min(int(found - dpiList.begin()), GetDPICount() - 1);
}

Size2D ScreenResolutionManager::ScreenSizeFor(int gameIndex) const {
    if (!Device::Current().IsHandheld()) return RawSize();
    // The screen stops two steps below the one for 320. With steps from 120 to 440 that is 240,
    // even when the game goes down to 120.
    return GetSizeAt(std::max(gameIndex, GetDPIIndex(baseDPI) - 2));
}

void ScreenResolutionManager::SetDPIIndex(int index, bool changesScreen) {
    gameDPIIndex = std::clamp(index, 0, GetDPICount() - 1);
    Size2D size = ScreenSizeFor(gameDPIIndex);
    if (changesScreen && size != RawSize()) {
        Log::Information(Format("SetResolution {0}x{1}", size.width, size.height));
        Device::Current().SetResolution({size.width, size.height}, true);
    }
    // The scale is relative to the screen's present pixels: a game at 120 on a screen at 240 is
    // drawn at 0.5.
    ScreenPicture::SetScale(GetDPIAt(gameDPIIndex) / Dpi());
    TellSizes();
}

void ScreenResolutionManager::ChangeResolution(int index) {
    AsyncForget(this, [this, index] { return ChangingResolution(index); });
}

Task<> ScreenResolutionManager::ChangingResolution(int index) {
    // A change that is already running counts like a lock: a second call only sets the game's
    // step.
    bool changesScreen = CheckChangeResolution(index) && !resolutionLock.Enabled() && !isChanging;
    if (!changesScreen) {
        SetDPIIndex(index, false);
        co_return;
    }
    ObjectDestroyer untilEnd;
    // Both are undone when untilEnd goes out of scope, so the black and the mark last until the
    // coroutine ends.
    untilEnd.AddDispose(BlackScreen::Instance()->Register(true));
    untilEnd.AddPostProcess([this] { isChanging = false; });
    isChanging = true;
    // Stored before the wait, because a call during that frame may replace it and the later one
    // should win.
    gameDPIIndex = index;
    co_await WaitFrames(1);
    SetDPIIndex(gameDPIIndex, true);  // Another may be wanted by now.
    co_await WaitFrames(5);
}

void ScreenResolutionManager::ApplyFullScreen(bool first) {
    Ref<ScreenResolutionSettings> settings = ScreenResolutionSettings::Instance();
    PixelSize display = Device::Current().GetDisplayMode().size;
    if (settings->FullScreen()) {
        Device::Current().SetResolution(display, true);
        return;
    }
    // Without full screen, the newly opened window keeps the size it has.
    if (first) return;
    constexpr int barsOfTheSystem = 100;
    PixelSize size{settings->Size().width, settings->Size().height};
    // One side too long is enough to replace both: 2560x1440 on a 1920x1080 display becomes
    // 1920x980.
    if (display.width < size.width || display.height < size.height)
        size = {display.width, display.height - barsOfTheSystem};
    Device::Current().SetResolution(size, false);
}

Rect ScreenResolutionManager::GetSafeArea() {
    Rect area = Device::Current().SafeArea();
    // Some devices do not know theirs.
    if (area.width <= 100 || area.height <= 100)
        area = {0, 0, float(RawSize().width), float(RawSize().height)};
    if (auto manager = SingletonUtil::TryGet<ScreenResolutionManager>()) {
        // The area is measured from the bottom, so the banner lifts its lower edge and the upper
        // edge stays where it was.
        area.y += manager->adBannerSpace;
        area.height -= manager->adBannerSpace;
    }
    return area;
}

void ScreenResolutionManager::SetAdBannerSpace(float pixels) {
    adBannerSpace = pixels;
    TellSizes();
}

Rect ScreenResolutionManager::CalcSafeAreaRate() {
    Rect area = GetSafeArea();
    // On a free screen of 2400x1080 the width becomes 1920, centred, which gives fractions from
    // 0.1 to 0.9. An upright area is narrower than 16:9 and keeps its width.
    float width = std::min(area.width, area.height * 16 / 9);
    area.x += (area.width - width) / 2;
    area.width = width;
    Vector2 screen = RawSize().ToVector();
    return Rect::FromCorners(area.Min() / screen, area.Max() / screen);
}

void ScreenResolutionManager::ApplySafeArea(const Ref<RectTransform>& rect) {
    MatchParent(rect);
    Rect area = CalcSafeAreaRate();
    rect->SetAnchorMin(area.Min());
    rect->SetAnchorMax(area.Max());
}

}  // namespace Zelk
