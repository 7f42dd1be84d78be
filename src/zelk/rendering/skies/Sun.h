#pragma once

#include "zelk/rendering/skies/FlatSky.h"

namespace Zelk {

/// The light of a flat sky without the sky: for scenes whose shaders follow the time of day. Tells them in
/// every frame until it is paused.
class Sun final : public FlatSky {
public:
    static const Type<Sun> type;
    Sun();

    void Process(float deltaTime) override;
    /// Tells the shaders now.
    void Apply();

private:
    /// While it is paused, others have the word: it may not be the only one.
    void OnMade() override {}
};

}  // namespace Zelk
