#include "zelk/rendering/capture/ScreenWithUIRequests.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/rendering/capture/detail/SubscribeOnce.h"

namespace Zelk {
namespace {

/// All that belongs to a frame has run, but the player does not see it yet.
Subject<>& BeforeShowing() {
    static Subject<> moment;
    return moment;
}
const FrameStep serveLateRequests(FrameMoment::Present, -1, [] { BeforeShowing().Push(); });

}  // namespace

ScreenWithUIRequests::ScreenWithUIRequests() {
    ApplicationUtil::OnEndOfFrame().Subscribe(this, [this] {
        if (IsTiming() || requests.HasSubscribers()) requests.Push(Picture());
        frameCount = Time::Frame();
    });
    BeforeShowing().Subscribe(this, [this] {
        frameCountShown = Time::Frame();
        if (lateRequests.HasSubscribers()) lateRequests.Push(Picture());
    });
}

void ScreenWithUIRequests::OnEnd() {
    requests.Complete();
    lateRequests.Complete();
}

Size2D ScreenWithUIRequests::TargetSize() { return ScreenResolutionManager::RawSize(); }

bool ScreenWithUIRequests::IsFrameOver() const { return frameCount == Time::Frame(); }

const Ref<Texture>& ScreenWithUIRequests::Picture() {
    if (frameCountRendered == Time::Frame()) return picture;
    picture = Take();
    frameCountRendered = Time::Frame();
    renderedChanged.Inc();
    return picture;
}

Subscription ScreenWithUIRequests::RequestRender(Function<void(const Ref<Texture>&)> callback) {
    if (!IsFrameOver()) return Detail::SubscribeOnce(requests.Stream(), std::move(callback));
    // A request that the callback makes is served with the next frame.
    frameCount = -1;
    Log::Guard("A request for a copy of the screen", [&] { callback(Picture()); });
    frameCount = Time::Frame();
    return {};
}

Task<Ref<Texture>> ScreenWithUIRequests::WaitRenderAsync() {
    bool isLate = IsFrameOver() && frameCountShown != frameCount;
    Ref<Texture> taken = co_await First((isLate ? lateRequests : requests).Stream());
    if (!taken) throw OperationCancelled();  // This object is gone.
    co_return taken;
}

}  // namespace Zelk
