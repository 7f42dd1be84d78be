/*
 * Answers for a Linux desktop by asking SDL, the environment and /proc when a question comes, and
 * hands orders on to SDL. Questions about the display begin with the current window; without one,
 * a size kept in the object stands in, and without SDL's video a kept clipboard does. A change of
 * that kept size is told to Application from here, while a real window is merely given its new
 * size. Folders are made when they are asked for.
 */
#include "engine/device/detail/DesktopDevice.h"

#include <SDL.h>
#include <unistd.h>

#include <cctype>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/device/detail/DesktopFolders.h"

// Last, as it brings Xlib, whose macros have everyday names.
#include <SDL_syswm.h>

namespace Engine::Detail {
namespace {

/// The one in which the game draws. Null without a window.
SDL_Window* TryGetWindow() { return SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GL_GetCurrentWindow() : nullptr; }

// SDL reports a failure as a negative index; the first display, 0, then stands in.
int DisplayOf(SDL_Window* window) { return window ? std::max(SDL_GetWindowDisplayIndex(window), 0) : 0; }

DisplayMode ToDisplayMode(const SDL_DisplayMode& mode, int id) {
    return {id, {mode.w, mode.h}, float(mode.refresh_rate)};
}

// The path comes back even when the folder cannot be made, so callers learn of that from the log
// alone. For a folder that exists, create_directories returns false, and its permissions stay as
// they are.
std::string MakeFolder(const std::string& path) {
    std::error_code error;
    // Other users need not look into a new one.
    if (std::filesystem::create_directories(path, error))
        std::filesystem::permissions(path, std::filesystem::perms::owner_all, error);
    if (error) Log::Error("The folder " + path + " cannot be made: " + error.message());
    return path;
}

/// Where the desktop has no service for it, SDL asks X to keep the display awake, and never takes that back.
void LetXSleep(SDL_Window* window) {
    SDL_SysWMinfo system;
    // SDL fills the structure only for a caller that has stated its version here.
    SDL_VERSION(&system.version);
    // The X11 part of the structure holds nothing useful under another system, such as Wayland.
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
    // Looked up at run time, so the program also starts where the library is missing. The result
    // is kept, a failure too, and the library stays loaded.
    static void* const library = SDL_LoadObject("libXss.so.1");
    if (!library) return;
    auto isThere = reinterpret_cast<int (*)(Display*, int*, int*)>(
        SDL_LoadFunction(library, "XScreenSaverQueryExtension"));
    auto suspend =
        reinterpret_cast<void (*)(Display*, int)>(SDL_LoadFunction(library, "XScreenSaverSuspend"));
    int event = 0, error = 0;
    // The X server has to know the extension before it may be used. The two numbers are required
    // by the query and not needed afterwards.
    if (isThere && suspend && isThere(system.info.x11.display, &event, &error))
        suspend(system.info.x11.display, false);
}

/// With what addresses may not contain written as %XX. Empty when it is no address of the web.
std::string ToWebAddress(std::string_view link) {
    // Without "://" the search gives npos, and adding 3 wraps round to 2. The scheme is then two
    // characters at most and is refused below.
    std::size_t host = link.find("://") + 3;
    std::string scheme(link.substr(0, host));
    std::ranges::transform(scheme, scheme.begin(), [](char c) { return char(std::tolower(c)); });
    if ((scheme != "http://" && scheme != "https://") || host >= link.size()) return "";
    std::string address;
    for (unsigned char c : link) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", c);
        // strchr would also find the zero at the end of its list, hence the test of c. A percent
        // sign stays, so "%20" does not become "%2520", while a space becomes "%20".
        bool isAllowed = std::isalnum(c) || (c && std::strchr("-._~:/?#[]@!$&'()*+,;=%", c));
        address += isAllowed ? std::string(1, char(c)) : code;
    }
    return address;
}

}  // namespace

DisplayMode DesktopDevice::GetDisplayMode() const {
    SDL_Window* window = TryGetWindow();
    SDL_DisplayMode mode{};
    // Returns before DisplayModes is asked, which without a window asks back here; otherwise the
    // two would call each other forever.
    if (!window || SDL_GetDesktopDisplayMode(DisplayOf(window), &mode) != 0) return {0, sizeWithoutWindow, 0};
    // SDL gives the desktop's mode without an index. Each candidate lends its id to the
    // comparison, so size and rate decide, and the first match wins.
    for (const DisplayMode& each : DisplayModes())
        if (each == ToDisplayMode(mode, each.id)) return each;
    // An id of -1 marks a mode that is not in the list.
    return ToDisplayMode(mode, -1);
}

std::vector<DisplayMode> DesktopDevice::DisplayModes() const {
    SDL_Window* window = TryGetWindow();
    if (!window) return {GetDisplayMode()};
    std::vector<DisplayMode> modes;
    for (int i = 0; i < SDL_GetNumDisplayModes(DisplayOf(window)); i++) {
        SDL_DisplayMode mode{};
        // The id is SDL's index and not the place in the result: a mode that cannot be read leaves
        // a gap. A negative count, SDL's sign of failure, gives an empty list.
        if (SDL_GetDisplayMode(DisplayOf(window), i, &mode) == 0) modes.push_back(ToDisplayMode(mode, i));
    }
    return modes;
}

PixelSize DesktopDevice::ScreenSize() const {
    PixelSize size = sizeWithoutWindow;
    if (SDL_Window* window = TryGetWindow()) SDL_GetWindowSizeInPixels(window, &size.width, &size.height);
    return size;
}

void DesktopDevice::SetResolution(PixelSize size, bool isFullScreen) {
    // Checked before anything changes, with or without a window.
    if (size.width <= 0 || size.height <= 0)
        throw ArgumentOutOfRangeError("Device::SetResolution: " + std::to_string(size.width) + " x " +
                                      std::to_string(size.height) + " is no size.");
    SDL_Window* window = TryGetWindow();
    if (!window) {
        // There is no window whose events could tell of the change. Full screen means nothing
        // here.
        if (std::exchange(sizeWithoutWindow, size) != size) Application::TellResize();
        return;
    }
    // A full screen has the size of the display, and the system tells of the change.
    SDL_SetWindowFullscreen(window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (isFullScreen) return;
    int units = 0, pixels = 0;  // One unit of the system may be several pixels.
    SDL_GetWindowSize(window, &units, nullptr);
    SDL_GetWindowSizeInPixels(window, &pixels, nullptr);
    // The size is asked for in pixels but set in units. If 800 units show 1600 pixels, the scale
    // is 0.5, and 1920 x 1080 becomes 960 x 540 units. The width's scale serves for the height,
    // too.
    double scale = pixels > 0 ? double(units) / pixels : 1;
    SDL_SetWindowSize(window, int(std::lround(size.width * scale)), int(std::lround(size.height * scale)));
}

float DesktopDevice::Dpi() const {
    constexpr float usual = 96;  // Of a monitor that does not say.
    SDL_Window* window = TryGetWindow();
    if (!window) return 0;
    float dpi = 0;
    // A failure and figures of 1 or less both lead to the usual value; 0 is left for having no
    // window.
    return SDL_GetDisplayDPI(DisplayOf(window), &dpi, nullptr, nullptr) == 0 && dpi > 1 ? dpi : usual;
}

Rect DesktopDevice::SafeArea() const {
    PixelSize size = ScreenSize();
    return {0, 0, float(size.width), float(size.height)};
}

Orientation DesktopDevice::GetOrientation() const {
    PixelSize size = ScreenSize();
    // A square picture counts as landscape.
    return size.width < size.height ? Orientation::Portrait : Orientation::LandscapeLeft;
}

void DesktopDevice::SetMaySleep(bool maySleep) {
    SDL_Window* window = TryGetWindow();
    if (!window) return;
    maySleep ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
    if (maySleep) LetXSleep(window);
}

void DesktopDevice::RaiseWindow() {
    SDL_Window* window = TryGetWindow();
    if (!window) return;
    // The same would make a maximised one smaller.
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

Locale DesktopDevice::GetLocale() const {
    // The first that says something counts: "ja_JP.UTF-8", "sr_RS@latin", or "C" for no language at all.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        // An empty variable counts as one that is not set.
        if (!value || !*value) continue;
        std::string name(value, std::strcspn(value, ".@"));
        // Ends the search instead of going on: LC_ALL=C hides a LANG of "ja_JP", and the default
        // below is used.
        if (name == "C" || name == "POSIX") break;
        // Without an underscore the end is the whole length: "ja" gives the language "ja" and no
        // country.
        std::size_t end = std::min(name.find('_'), name.size());
        return {name.substr(0, end), end < name.size() ? name.substr(end + 1) : ""};
    }
    return {"en", "US"};
}

MemoryFigures DesktopDevice::Memory() const {
    MemoryFigures figures;
    std::int64_t pages = 0;
    // The first figure is the whole address space. The second overwrites it: the pages that are in
    // memory, 25600 of them at 4096 bytes being 100 MiB.
    std::ifstream("/proc/self/statm") >> pages >> pages;
    figures.used = pages * sysconf(_SC_PAGESIZE);
    std::ifstream system("/proc/meminfo");
    // The figure follows the 13 characters of the label, in units of 1024 bytes. What the program
    // already holds is added, as the limit includes it. Without such a line the limit stays 0.
    for (std::string line; std::getline(system, line);)
        if (line.starts_with("MemAvailable:")) figures.limit = figures.used + std::atoll(&line[13]) * 1024;
    return figures;
}

std::string DesktopDevice::PersistentFolder() const {
    return MakeFolder(FindBaseFolder("XDG_DATA_HOME", ".local/share") + "/" + std::string(folderName));
}

std::string DesktopDevice::CacheFolder() const {
    return MakeFolder(FindBaseFolder("XDG_CACHE_HOME", ".cache") + "/" + std::string(folderName));
}

std::string DesktopDevice::TemporaryFolder() const { return MakeFolder(CacheFolder() + "/temporary"); }

std::string DesktopDevice::Clipboard() const {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboardWithoutWindow;
    // SDL hands over the ownership of this text. It is freed after the result has been copied from
    // it.
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void DesktopDevice::SetClipboard(std::string_view text) {
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        clipboardWithoutWindow = text;
    else if (SDL_SetClipboardText(std::string(text).c_str()) != 0)
        Log::Error(std::string("The text cannot be copied: ") + SDL_GetError());
}

bool DesktopDevice::OpenLink(std::string_view link) {
    std::string address = ToWebAddress(link);
    if (address.empty())
        Log::Error("'" + std::string(link) + "' is no address of the web and is not opened.");
    else if (!HasProgram("xdg-open"))  // Otherwise the player would see no reason.
        Log::Error(address + " cannot be opened: there is no program xdg-open.");
    else if (SDL_OpenURL(address.c_str()) == 0)
        return true;
    else
        Log::Error(address + " cannot be opened: " + SDL_GetError());
    return false;
}

bool DesktopDevice::ShareFile(const std::string& path, std::string_view) {
    // The ending is compared exactly as written; whatever is not one of these two goes to the
    // films.
    std::string ending = std::filesystem::path(path).extension().string();
    bool isPicture = ending == ".png" || ending == ".jpg";
    try {
        std::string folder =
            isPicture ? FindUserFolder("PICTURES", "Pictures") : FindUserFolder("VIDEOS", "Videos");
        // Large films would hold up the game.
        Log::Information("Saved " + CopyInto(folder + "/" + std::string(folderName), path, isPicture));
        return true;
    } catch (const IoError& error) {
        Log::Error(error.what());
        return false;
    }
}

bool DesktopDevice::ShareText(std::string_view text) {
    // Unlike SetClipboard, this does not fall back on the kept text: other programs could not
    // paste it, so the answer is false.
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_SetClipboardText(std::string(text).c_str()) == 0) return true;
    Log::Error("The text cannot be copied: there is no clipboard.");
    return false;
}

}  // namespace Engine::Detail
