#pragma once

#include "engine/device/Device.h"

namespace Engine {

/// A device for tests: answers with its fields and writes down what it is asked to do, one line for each
/// call: "Vibrate 20", "OpenLink https://example.com/". Its folders are new and go with it.
class RecordingDevice final : public Device {
public:
    RecordingDevice();
    ~RecordingDevice() override;
    RecordingDevice(const RecordingDevice&) = delete;

    /// What was asked since the last call.
    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

    bool isHandheld = true;
    std::vector<DisplayMode> displayModes{{1, {1080, 2340}, 60}};
    PixelSize screenSize{1080, 2340};
    float dpi = 320;
    /// The whole screen when empty.
    Rect safeArea;
    Orientation orientation = Orientation::Portrait;
    int apiLevel = 34;
    std::vector<std::string> permissions;
    Locale locale{"en", "US"};
    MemoryFigures memory{100 << 20, 1000 << 20};
    std::string clipboard;
    /// Whether links open and files can be shared.
    bool canLeave = true;

    bool IsHandheld() const override { return isHandheld; }
    DisplayMode GetDisplayMode() const override { return displayModes.at(0); }
    std::vector<DisplayMode> DisplayModes() const override { return displayModes; }
    void SetDisplayMode(int id) override;
    PixelSize ScreenSize() const override { return screenSize; }
    void SetResolution(PixelSize size, bool isFullScreen) override;
    float Dpi() const override { return dpi; }
    Rect SafeArea() const override;
    Orientation GetOrientation() const override { return orientation; }
    void SetOrientation(Orientation newOrientation) override;
    void AllowRotation(std::vector<Orientation> allowed) override;
    void SetMaySleep(bool maySleep) override;
    void RaiseWindow() override { calls.push_back("RaiseWindow"); }
    void SetWindowFlags(int flags, int mask) override;
    void Vibrate(int milliseconds) override;
    int ApiLevel() const override { return apiLevel; }
    bool HasPermission(std::string_view permission) const override;
    Locale GetLocale() const override { return locale; }
    MemoryFigures Memory() const override { return memory; }
    std::string PersistentFolder() const override { return folder + "/persistent"; }
    std::string CacheFolder() const override { return folder + "/cache"; }
    std::string TemporaryFolder() const override { return folder + "/temporary"; }
    std::string Clipboard() const override { return clipboard; }
    void SetClipboard(std::string_view text) override { clipboard = text; }
    bool OpenLink(std::string_view link) override;
    bool ShareFile(const std::string& path, std::string_view text) override;
    bool ShareText(std::string_view text) override;

private:
    std::vector<std::string> calls;
    std::string folder;
};

}  // namespace Engine
