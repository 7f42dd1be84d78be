#pragma once

#include "engine/graphics/Texture2D.h"
#include "zelk/rendering/capture/ScreenWithUIRequests.h"

namespace Zelk {

/// Reads the finished frame into ordinary memory, for devices that cannot copy it otherwise and for callers
/// that need its pixels. Pictures are upright.
class ScreenWithUIReadManager final : public ScreenWithUIRequests {
public:
    static const Type<ScreenWithUIReadManager> type;
    static const Ref<ScreenWithUIReadManager>& Instance();

    /// Reads the frame buffer now, into this texture or, when that does not fit, into a new one.
    static void Read(Ref<Texture2D>& texture);

private:
    Ref<Texture> Take() override;
    Ref<Texture2D> renderTargetCopy;
};

}  // namespace Zelk
