#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Texture.h"
#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/core/numbers/Size2D.h"

namespace Zelk {

/// Base of the managers that take pictures of whole frames, UI included. All requests of a frame share one
/// picture, which stays as it is until the next one is taken.
class ScreenWithUIRequests : public Object {
public:
    /// Calls the function with the picture of this frame: at the frame's end, or at once when that has
    /// passed. A request from inside the callback gets the next frame's picture. Dropping the subscription
    /// withdraws the request.
    Subscription RequestRender(Function<void(const Ref<Texture>&)> callback);
    /// The same for tasks, of which those that ask after the frame's end go on before it is shown. One that
    /// asks again gets the next frame's picture.
    Task<Ref<Texture>> WaitRenderAsync();

    /// The size of the screen.
    static Size2D TargetSize();
    StructChangeCounter GetRenderedChangedCounter() const { return renderedChanged; }

protected:
    ScreenWithUIRequests();

    void OnEnd() override;
    virtual Ref<Texture> Take() = 0;
    /// Asked at the end of each frame: whether a picture is due without a request.
    virtual bool IsTiming() { return false; }

    StructChangeCounter renderedChanged;

private:
    /// This frame's.
    const Ref<Texture>& Picture();
    bool IsFrameOver() const;

    Subject<Ref<Texture>> requests;
    Subject<Ref<Texture>> lateRequests;
    Ref<Texture> picture;
    std::int64_t frameCount = -1;  // The last that has ended and whose requests are served.
    std::int64_t frameCountRendered = -1;
    std::int64_t frameCountShown = -1;  // The last whose late requests are served, too.
};

}  // namespace Zelk
