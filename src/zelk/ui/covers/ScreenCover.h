#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

class ScreenCoverHoles;

/// Lies over the whole UI while any request is enabled: takes all touches, and dims what is below as much as
/// the strongest request says. 0 is invisible, 1 black, and 2 black at once.
///
///     auto cover = ScreenCover::Instance()->Register(0, true);
///     ...
///     cover->Dispose();
class ScreenCover : public Component, public ClickHandler {
public:
    static const Type<ScreenCover> type;
    static const Ref<ScreenCover>& Instance();
    explicit ScreenCover(bool disablesGamepad = true) : disablesGamepad(disablesGamepad) {}

    std::shared_ptr<ControlToken<float>> Register(float alpha = 0.65f, bool enable = false) {
        return table.Register(alpha, enable);
    }
    /// While it is enabled, the target can be seen and used through the cover, and nothing else can.
    std::shared_ptr<ControlToken<Ref<SceneObject>>> RegisterHole(const Ref<SceneObject>& target,
                                                                 bool enable = false);

    /// Also while it is fading out, when touches go through again.
    ReadOnlyValue<bool> IsCover() const { return isCover; }
    /// The player has touched it where it covers something.
    Observable<> OnClicked() const { return clicked; }
    /// It takes all touches, and none of its holes shows the object. What only fades out covers nothing.
    bool Covers(const Ref<SceneObject>& object) const;

private:
    void OnCreate() override;
    void OnUpdate() override { Fade(true); }
    void OnPointerClick(PointerEvent&) override { clicked.Push(); }
    void Fade(bool hasTime);

    bool disablesGamepad;
    ControlTokenTable<float> table{[](float alpha) { return alpha; }};
    ObservableValue<bool> isCover;
    Subject<> clicked;
    Ref<RawImage> shade;
    Ref<ScreenCoverHoles> holes;
};

/// Lies above dialogs as well: for moments in which the game waits for a touch of its own.
class ScreenGuard final : public ScreenCover {
public:
    static const Type<ScreenGuard> type;
    static const Ref<ScreenGuard>& Instance();
};

/// The same, but the gamepad goes on working.
class ScreenProtect final : public ScreenCover {
public:
    static const Type<ScreenProtect> type;
    static const Ref<ScreenProtect>& Instance();
    ScreenProtect() : ScreenCover(false) {}
};

/// Darkens the game, but not its UI.
class ScreenFadeUnderUI final : public Component {
public:
    static const Type<ScreenFadeUnderUI> type;
    static const Ref<ScreenFadeUnderUI>& Instance();
    void SetAlpha(float alpha);

private:
    void OnCreate() override;
    Ref<RawImage> img;
};

}  // namespace Zelk
