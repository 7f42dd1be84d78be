#pragma once

#include "engine/device/Device.h"

namespace Engine::Detail {

/// A computer with a window, or without one: then the picture has the size that was set last. What only a
/// phone has is left alone, and the player decides about his display himself.
class DesktopDevice final : public Device {
public:
    bool IsHandheld() const override { return false; }

    DisplayMode GetDisplayMode() const override;
    std::vector<DisplayMode> DisplayModes() const override;
    void SetDisplayMode(int) override {}
    PixelSize ScreenSize() const override;
    void SetResolution(PixelSize size, bool isFullScreen) override;
    float Dpi() const override;
    Rect SafeArea() const override;
    Orientation GetOrientation() const override;
    void SetOrientation(Orientation) override {}
    void AllowRotation(std::vector<Orientation>) override {}
    void SetMaySleep(bool maySleep) override;
    void RaiseWindow() override;
    void SetWindowFlags(int, int) override {}
    void Vibrate(int) override {}

    /// That of a present phone, which allows what a desktop allows.
    int ApiLevel() const override { return 34; }
    bool HasPermission(std::string_view) const override { return true; }
    Locale GetLocale() const override;
    MemoryFigures Memory() const override;

    std::string PersistentFolder() const override;
    std::string CacheFolder() const override;
    std::string TemporaryFolder() const override;

    std::string Clipboard() const override;
    void SetClipboard(std::string_view text) override;

    bool OpenLink(std::string_view link) override;
    bool ShareFile(const std::string& path, std::string_view text) override;
    bool ShareText(std::string_view text) override;

private:
    PixelSize sizeWithoutWindow{1280, 720};
    std::string clipboardWithoutWindow;
};

}  // namespace Engine::Detail
