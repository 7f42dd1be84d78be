#include "zelk/rendering/video/ScreenRecorder.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"

namespace Zelk {
namespace {

constexpr int thumbnailLimit = 60;
constexpr int mostFrames = 4500;
/// While it is stopping, a shorter film has nothing to show yet.
constexpr int lowerLimitFrame = 50;

/// The middle of the safe area, as large as there is room for that shape, between two corners of a picture
/// with its top row first.
Vector4 PartOfCopy(float shape) {
    Rect area = ScreenResolutionManager::GetSafeArea();
    Vector2 screen = ScreenResolutionManager::RawSize().ToVector();
    Vector2 size{std::min(area.width, area.height * shape), std::min(area.height, area.width / shape)};
    Vector2 min = (area.Center() - size / 2) / screen, max = (area.Center() + size / 2) / screen;
    return {min.x, 1 - max.y, max.x, 1 - min.y};
}

}  // namespace

ScreenRecorder::ScreenRecorder()
    : captureScreen(ScreenWithUICopyManager::Instance()->Register(20)),
      update(ApplicationUtil::OnEndOfFrame().Subscribe([this] { Update(); })) {
    for (int i = 0; i < thumbnailLimit; i++)
        thumbnail.push_back(std::make_unique<RenderTarget>("Thumnail" + std::to_string(i)));
}

ScreenRecorder::~ScreenRecorder() {
    recorder.CancelRecording();
    captureScreen->Dispose();
}

void ScreenRecorder::StartRecording(const Options& newOptions) {
    StopRecording2();
    Rect area = ScreenResolutionManager::GetSafeArea();
    shape = area.width / area.height;
    options = newOptions;
    ssize = options.videoSize.AdjustedAspectInnerMaxSize(shape).Aligned(8, 8);
    thumbssize = options.thumbnailSize.AdjustedAspectInnerMaxSize(shape);
    recorder.StartRecording(ssize, options.movieFPS, options.audio);

    target.Create({.width = ssize.width, .height = ssize.height, .colorSpace = ColorSpace::Srgb}, true);
    readable = New<Texture2D>(ssize.width, ssize.height);
    for (const auto& each : thumbnail) each->Create(thumbssize);
    thumbnailCount = frameIndex = lastStep = 0;
    writeThumbnail = false;
    captureScreen->SetParams(options.fps)->SetEnabled();
    lastRenderUICountChecker.Update(ScreenWithUICopyManager::Instance()->GetRenderedChangedCounter());
    lazyRecordingSec = options.delay;
    lazyRecordingFrame = 5;
    phase = Phase::LazyRecording;
}

void ScreenRecorder::StopRecording(float delay) {
    if (phase == Phase::None) return;
    if (delay <= 0 || phase == Phase::LazyRecording) return StopRecording2();
    lazyStoppingSec = phase == Phase::LazyStopping ? std::min(lazyStoppingSec, delay) : delay;
    phase = Phase::LazyStopping;
}

void ScreenRecorder::StopRecording2() {
    if (phase == Phase::None) return;
    Log::Information("StartConvertingTextureFinished");
    phase = Phase::None;
    captureScreen->SetEnabled(false);
    if (frameIndex == 0) return recorder.CancelRecording();
    Commit(target.Raw());
    ReadSound();
    tap.reset();
    recorder.StopRecording();
}

void ScreenRecorder::Update() {
    float passed = Time::UnscaledDelta();
    if (phase == Phase::LazyRecording) {
        lazyRecordingSec -= passed;
        lazyRecordingFrame--;
        if (lazyRecordingSec < 0 && lazyRecordingFrame < 0) phase = Phase::Recording;
    } else if (phase == Phase::LazyStopping) {
        lazyStoppingSec -= passed;
        if (lazyStoppingSec < 0) StopRecording2();
    }
    if (phase != Phase::None && !recorder.Error().empty()) StopRecording2();
    if (phase != Phase::Recording && phase != Phase::LazyStopping) return;
    Capture();
    ReadSound();
    // The film is full. Sound without pictures would wait for them.
    if (frameIndex == mostFrames) tap.reset();
    if (thumbnailTiming.IsTimingAndNext(false) && std::exchange(writeThumbnail, false)) thumbnailCount++;
}

void ScreenRecorder::Capture() {
    const Ref<ScreenWithUICopyManager>& screen = ScreenWithUICopyManager::Instance();
    bool isNew = lastRenderUICountChecker.IsChangedAndUpdate(screen->GetRenderedChangedCounter());
    if (!isNew || frameIndex == mostFrames || recorder.IsBehind()) return;
    double now = Clock::Current().Seconds();
    if (frameIndex == 0) {
        start = now;
        if (options.audio) tap.emplace();
    }
    int step = int(std::lround((now - start) * options.fps));
    if (frameIndex > 0 && step == lastStep) return;

    // The driver has long finished the picture before, so reading it keeps nobody waiting.
    if (frameIndex > 0) Commit(target.Raw());
    target.Flip();
    Ref<Material> upright = ScreenCopyManager::CopyRGBFlipVRect();
    upright->SetVector("_BlitRect", PartOfCopy(shape));
    Graphics::Blit(screen->GetRenderTarget(), target, upright);
    Graphics::Blit(target, *thumbnail[std::size_t(thumbnailCount % thumbnailLimit)]);
    writeThumbnail = true;
    lastStep = step;
    frameIndex++;
}

void ScreenRecorder::Commit(const Ref<RenderTexture>& picture) {
    GraphicsScope restore;
    RenderTexture::SetActive(picture);
    readable->ReadPixels({0, 0, float(ssize.width), float(ssize.height)});
    recorder.CommitFrame(readable->Pixels(), double(lastStep) / options.movieFPS);
}

void ScreenRecorder::ReadSound() {
    if (!tap) return;
    samples.resize(std::size_t(2 * AudioOutput::rate));
    while (int count = tap->Read(samples))
        recorder.CommitSamples(std::span(samples).first(std::size_t(count)));
}

bool ScreenRecorder::IsThumbnailAvailable() const {
    if (phase == Phase::None) return recorder.IsAvairableVideo();
    return phase != Phase::LazyStopping || frameIndex >= lowerLimitFrame;
}

Ref<RenderTexture> ScreenRecorder::GetThumbnail(int index) const {
    if (thumbnailCount == 0) return nullptr;
    return thumbnail[std::size_t(index % std::min(thumbnailCount, thumbnailLimit))]->Raw();
}

}  // namespace Zelk
