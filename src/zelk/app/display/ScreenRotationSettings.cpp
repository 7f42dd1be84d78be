/*
 * Keeps the choice between landscape and portrait and applies it to the device. The library's
 * settings give the first value and can rule out one of the two; SetOrientation then turns the
 * device and allows both orientations of that kind.
 */
#include "zelk/app/display/ScreenRotationSettings.h"

#include "engine/device/Device.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/LibrarySettings.h"

namespace Zelk {

const Type<ScreenRotationSettings> ScreenRotationSettings::type{
    "Zelk::ScreenRotationSettings", SavedRecord::type, {{"landscape", &ScreenRotationSettings::landscape}}};

void ScreenRotationSettings::InitializeData() {
    // PortraitOnly gives landscape here, too; ValidateData is what turns it into portrait.
    landscape = LibrarySettings::Instance()->screenOrientaion != ScreenOrientationState::StartPortrait;
}

void ScreenRotationSettings::ValidateData() {
    ScreenOrientationState state = LibrarySettings::Instance()->screenOrientaion;
    if (state == ScreenOrientationState::LandscapeOnly) landscape = true;
    if (state == ScreenOrientationState::PortraitOnly) landscape = false;
}

void ScreenRotationSettings::StartData() {
    // The present state comes at once, also when no request is there.
    forceLandscape.OnEnabled().Subscribe(
        this, [this](bool isForced) { isForced ? SetLandscape(true) : SetOrientation(); });
}

// A forced landscape also comes through here and overwrites the saved choice, which is why the
// game stays in landscape when the request ends.
void ScreenRotationSettings::SetLandscape(bool isLandscape) {
    landscape = isLandscape;
    SetOrientation();
    SetDirty();
}

void ScreenRotationSettings::SetOrientation() const {
    using enum Orientation;
    std::vector<Orientation> wanted =
        landscape ? std::vector{LandscapeLeft, LandscapeRight} : std::vector{Portrait, PortraitUpsideDown};
    // A device that already has either wanted orientation is not turned, so one held the other way
    // round stays so.
    if (std::ranges::find(wanted, Device::Current().GetOrientation()) == wanted.end())
        Device::Current().SetOrientation(wanted[0]);
    // The device first turns to the new orientation.
    ApplicationUtil::NextUpdate([wanted] { Device::Current().AllowRotation(wanted); });
}

}  // namespace Zelk
