/*
 * Keeps the state of a pretended device in plain fields and writes orders such as Vibrate as text
 * into a list, which a test takes and compares. Orders that change the size of the picture update
 * the fields first and then tell Application, so that a subscriber who asks back gets the new
 * size. The folders lie in one new temporary folder, which the destructor removes.
 */
#include "engine/device/RecordingDevice.h"

#include <algorithm>
#include <filesystem>

#include "engine/device/Application.h"

namespace Engine {
namespace {

// In the order of the enumeration, whose values are the indices here.
constexpr const char* orientationNames[] = {"Portrait", "PortraitUpsideDown", "LandscapeLeft",
                                            "LandscapeRight"};

std::string NameOf(Orientation orientation) { return orientationNames[int(orientation)]; }
// Relies on both portrait values coming first in the enumeration.
bool IsPortrait(Orientation orientation) { return orientation <= Orientation::PortraitUpsideDown; }

}  // namespace

RecordingDevice::RecordingDevice() {
    std::string name = (std::filesystem::temp_directory_path() / "device-XXXXXX").string();
    folder = mkdtemp(name.data());
    // The three paths begin with the new folder's name, so it has to be known by now.
    for (const std::string& each : {PersistentFolder(), CacheFolder(), TemporaryFolder()})
        std::filesystem::create_directory(each);
}

RecordingDevice::~RecordingDevice() {
    // Otherwise Current would go on handing out a destroyed device. Another one put in place since
    // then stays.
    if (&Current() == this) Replace(nullptr);
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

void RecordingDevice::SetDisplayMode(int id) { calls.push_back("SetDisplayMode " + std::to_string(id)); }

void RecordingDevice::SetResolution(PixelSize size, bool isFullScreen) {
    calls.push_back("SetResolution " + std::to_string(size.width) + " x " + std::to_string(size.height) +
                    (isFullScreen ? " full screen" : ""));
    // The same size twice makes two lines in the list, but is told once at most.
    if (std::exchange(screenSize, size) != size) Application::TellResize();
}

Rect RecordingDevice::SafeArea() const {
    return safeArea == Rect() ? Rect{0, 0, float(screenSize.width), float(screenSize.height)} : safeArea;
}

void RecordingDevice::SetOrientation(Orientation newOrientation) {
    calls.push_back("SetOrientation " + NameOf(newOrientation));
    // Compared before the field changes. Portrait to LandscapeLeft makes 1080 x 2340 into 2340 x
    // 1080; Portrait to PortraitUpsideDown keeps the size and tells nobody.
    bool turnsPicture = IsPortrait(orientation) != IsPortrait(newOrientation);
    orientation = newOrientation;
    if (!turnsPicture) return;
    std::swap(screenSize.width, screenSize.height);
    Application::TellResize();
}

void RecordingDevice::AllowRotation(std::vector<Orientation> allowed) {
    std::string call = "AllowRotation";
    for (Orientation each : allowed) call += " " + NameOf(each);
    calls.push_back(call);
}

void RecordingDevice::SetMaySleep(bool maySleep) {
    calls.push_back(maySleep ? "SetMaySleep true" : "SetMaySleep false");
}

void RecordingDevice::SetWindowFlags(int flags, int mask) {
    calls.push_back("SetWindowFlags " + std::to_string(flags) + " of " + std::to_string(mask));
}

void RecordingDevice::Vibrate(int milliseconds) {
    calls.push_back("Vibrate " + std::to_string(milliseconds));
}

bool RecordingDevice::HasPermission(std::string_view permission) const {
    return std::ranges::find(permissions, permission) != permissions.end();
}

bool RecordingDevice::OpenLink(std::string_view link) {
    calls.push_back("OpenLink " + std::string(link));
    // The attempt is in the list even when the answer is false.
    return canLeave;
}

bool RecordingDevice::ShareFile(const std::string& path, std::string_view text) {
    calls.push_back("ShareFile " + path + " " + std::string(text));
    return canLeave;
}

bool RecordingDevice::ShareText(std::string_view text) {
    calls.push_back("ShareText " + std::string(text));
    return canLeave;
}

}  // namespace Engine
