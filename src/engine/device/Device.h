#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Shapes.h"

namespace Engine {

struct PixelSize {
    int width = 0;
    int height = 0;
    bool operator==(const PixelSize&) const = default;
};

struct DisplayMode {
    int id = 0;
    PixelSize size;
    /// In pictures per second; 0 when unknown.
    float refreshRate = 0;
    bool operator==(const DisplayMode&) const = default;
};

enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// What the player has set for the whole device: "ja" and "JP".
struct Locale {
    std::string language;
    std::string country;
};

struct MemoryFigures {
    /// Bytes that the program holds.
    std::int64_t used = 0;
    /// What it could hold before the device runs short.
    std::int64_t limit = 0;
};

/// What a phone offers, and a desktop as far as it makes sense there. Like Clock, tests and other systems put
/// one of their own in its place. Main thread only; an implementation that has to work elsewhere sees to that
/// itself. What cannot be done has no effect, and is logged when the player might miss it.
class Device {
public:
    virtual ~Device() = default;

    static Device& Current();
    /// Null brings back the machine's own. The caller keeps a device of its own alive.
    static void Replace(Device* device);

    /// A phone or tablet: the picture always fills the display.
    virtual bool IsHandheld() const = 0;

    // The display.
    virtual DisplayMode GetDisplayMode() const = 0;
    /// All that it offers, in its own order.
    virtual std::vector<DisplayMode> DisplayModes() const = 0;
    virtual void SetDisplayMode(int id) = 0;
    /// Of the picture, in pixels.
    virtual PixelSize ScreenSize() const = 0;
    virtual void SetResolution(PixelSize size, bool isFullScreen) = 0;
    /// Pixels per inch; 1 or less when unknown.
    virtual float Dpi() const = 0;
    /// Free of notches and round corners, in pixels from the lower left corner.
    virtual Rect SafeArea() const = 0;
    virtual Orientation GetOrientation() const = 0;
    virtual void SetOrientation(Orientation orientation) = 0;
    /// Those between which the picture turns by itself when the device is turned.
    virtual void AllowRotation(std::vector<Orientation> allowed) = 0;
    /// Whether the display may go dark while the player touches nothing.
    virtual void SetMaySleep(bool maySleep) = 0;
    /// There is something that the player has to see now, also when he has minimised the window.
    virtual void RaiseWindow() = 0;

    // Around the picture.
    static constexpr int fullScreenFlag = 1024;
    static constexpr int notFullScreenFlag = 2048;
    /// Sets those of a phone's window that the mask names, in the phone's own numbers. Others stay.
    virtual void SetWindowFlags(int flags, int mask) = 0;
    void SetStatusBarVisible(bool visible) {
        SetWindowFlags(visible ? notFullScreenFlag : fullScreenFlag, fullScreenFlag | notFullScreenFlag);
    }

    virtual void Vibrate(int milliseconds) = 0;

    // The system.
    /// Version of the system's programming interface, as phones count it.
    virtual int ApiLevel() const = 0;
    /// By its full name, "android.permission.CAMERA".
    virtual bool HasPermission(std::string_view permission) const = 0;
    virtual Locale GetLocale() const = 0;
    virtual MemoryFigures Memory() const = 0;

    /// What the folders of this program are called.
    static constexpr std::string_view folderName = "toy-railway";
    // Folders of this program alone. They exist, if the disk allows it.
    /// For what must not get lost.
    virtual std::string PersistentFolder() const = 0;
    /// For what can be made again.
    virtual std::string CacheFolder() const = 0;
    /// For what is needed for a moment.
    virtual std::string TemporaryFolder() const = 0;

    /// What the player has copied, here or in another program. Empty when that is no text.
    virtual std::string Clipboard() const = 0;
    virtual void SetClipboard(std::string_view text) = 0;

    // Leaving the program.
    /// Shows a web page. Only http and https; false when that is refused or does not work.
    virtual bool OpenLink(std::string_view link) = 0;
    /// Hands a picture or film, with a text, to where the player wants it: on a desktop into his folder of
    /// pictures or films. True only when it got there.
    virtual bool ShareFile(const std::string& path, std::string_view text) = 0;
    /// On a desktop, to paste it elsewhere.
    virtual bool ShareText(std::string_view text) = 0;
};

}  // namespace Engine
