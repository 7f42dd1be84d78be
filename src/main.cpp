// The program: reads its options, starts the engine, and runs frame after frame until the player quits.
#include <cstdio>
#include <optional>
#include <string>

#include "engine/assets/Assets.h"
#include "engine/audio/AudioOutput.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/input/SystemEvents.h"
#include "engine/rendering/Profiler.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "game/common/tutorials/TutorialButton.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

constexpr const char* help = R"(Toy Railway

  --scene NAME      starts in another scene
  --size WxH        the size of the picture, 1280x720 if left out
  --frames N        ends after N frames, once everything is saved
  --picture FILE    saves the last frame as a PNG file
  --profile         prints at the end where the time of the last frames went
  --headless        runs without a window and without sound, at 60 steps for each second of the game, and
                    leaves the player's saved data alone; no tutorial opens by itself
  --help            shows this
)";

struct Options {
    bool wantsHelp = false;
    bool isHeadless = false;
    bool isProfiled = false;
    std::int64_t frames = 0;  // 0 until the player quits.
    PixelSize size{1280, 720};
    std::string picture;
    std::string scene;
};

std::int64_t ReadCount(std::string_view text, const std::string& option) {
    std::int64_t number = 0;
    if (!ParseNumber(text, number) || number <= 0)
        throw ArgumentError(option + " wants a number above 0, not '" + std::string(text) + "'.");
    return number;
}

PixelSize ReadSize(const std::string& text) {
    std::size_t cross = text.find('x');
    std::int64_t width = 0, height = 0;
    bool isSize = cross != std::string::npos && ParseNumber(std::string_view(text).substr(0, cross), width) &&
                  ParseNumber(std::string_view(text).substr(cross + 1), height);
    if (!isSize || width < 1 || height < 1 || width > Image::maxSide || height > Image::maxSide)
        throw ArgumentError("--size wants a size like 1280x720, not '" + text + "'.");
    return {int(width), int(height)};
}

Options ReadOptions(std::span<char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); i++) {
        std::string name = arguments[i];
        auto value = [&]() -> std::string {
            if (i + 1 == arguments.size()) throw ArgumentError(name + " wants a value after it.");
            return arguments[++i];
        };
        if (name == "--help")
            options.wantsHelp = true;
        else if (name == "--headless")
            options.isHeadless = true;
        else if (name == "--profile")
            options.isProfiled = true;
        else if (name == "--frames")
            options.frames = ReadCount(value(), name);
        else if (name == "--size")
            options.size = ReadSize(value());
        else if (name == "--picture")
            options.picture = value();
        else if (name == "--scene")
            options.scene = value();
        else
            throw ArgumentError("There is no option '" + name + "'; --help shows those that there are.");
    }
    return options;
}

/// False when the first scene cannot be shown.
bool Play(const Options& options, const std::string& firstScene) {
    static ManualClock steadyClock;  // Also serves those who are still there afterwards.
    if (options.isHeadless) Clock::Replace(&steadyClock);

    Zelk::ApplicationUtil::Start();
    Subscription afterFirstScene = Scenes::OnLoaded().First().Subscribe([&options](const auto&) {
        Zelk::ApplicationUtil::Initialize();
        TutorialButton::SetOpensByItself(!options.isHeadless);
    });
    std::shared_ptr<SceneLoad> first = Scenes::Load(firstScene);

    Profiler::SetOn(options.isProfiled);
    Application::QuitOnSignals();
    Application::RequestQuitAfter(options.frames);
    while (!Application::IsQuitting() && !first->HasFailed()) {
        FrameLoop::Step();
        steadyClock.Advance(1 / 60.0);
        SystemEvents::Rest();
    }
    if (!options.picture.empty() && !first->HasFailed())
        Graphics::ReadFrame().Converted(PixelFormat::Rgb8).SavePng(options.picture);
    if (options.isProfiled) std::fputs(Profiler::Report().c_str(), stdout);
    return !first->HasFailed();
}

/// Ends everything. False when something was left behind.
bool Finish() {
    Application::Quit();
    FrameLoop::Shutdown();
    Zelk::SingletonUtil::FinishAll();
    Graphics::Reset();
    int left = FrameLoop::Shutdown();
    if (left > 0) Log::Error(std::to_string(left) + " objects are left at the end of the program.");
    AudioOutput::CloseDevice();
    GraphicsDevice::Shutdown();
    return left == 0;
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    try {
        options = ReadOptions({arguments + 1, std::size_t(count - 1)});
    } catch (const ArgumentError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
    if (options.wantsHelp) {
        std::fputs(help, stdout);
        return 0;
    }

    std::optional<TemporaryDataFolder> data;
    bool isFine = false;
    try {
        if (options.isHeadless) data.emplace();
        std::string content = Assets::FolderOfProgram();
        Assets::SetFolders({content});
        Shader::SetFolder(content + "/shaders");
        std::string firstScene = Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
        if (options.isHeadless) Device::Current().SetResolution(options.size, false);
        GraphicsDevice::Start(
            {.hasWindow = !options.isHeadless, .width = options.size.width, .height = options.size.height});
        if (!options.isHeadless) AudioOutput::OpenDevice();
        isFine = Play(options, options.scene.empty() ? firstScene : options.scene);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    return Finish() && isFine ? 0 : 1;
}
