#pragma once

#include <string>

#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

class VideoPlayer;

/// Keeps a black strip at the lower edge of the screen free for a banner, while somebody asks for it; the UI
/// makes room by itself. There is no service that would put something there.
class AdBannerManager final : public Component {
public:
    static const Type<AdBannerManager> type;
    static const Ref<AdBannerManager>& Instance();

    /// Shows the strip, or hides it. Of several requests the first one counts.
    std::shared_ptr<ControlToken<bool>> Register(bool value, bool enable = false) {
        return table.Register(value, enable);
    }
    bool IsEnable() const { return table.Enabled() && table.Params(); }
    /// IsEnable may have changed.
    Observable<> OnValue() const { return table.OnAnyChanged(); }

    /// In pixels of the screen.
    Size2D Size() const { return size; }
    /// In pixels of a screen that has so many to the inch.
    void SetSize(int width, int height, float dpi);

    /// The area of a rectangle of the UI, in pixels: for a service that lays something over it.
    static Rect RectTransformToScreenSpace(const Ref<RectTransform>& rect);

    /// Shows a film from the web in the strip, from its first picture on: see VideoPlayer.
    void Video(const std::string& link);

private:
    void OnCreate() override;
    void Apply();

    ControlTokenTable<bool> table;
    Size2D size;
    Ref<RawImage> strip;
    Ref<RawImage> content;  // In the strip. Null before the first film.
    Ref<VideoPlayer> video;
};

}  // namespace Zelk
