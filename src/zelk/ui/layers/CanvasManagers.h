#pragma once

#include "zelk/ui/layers/CanvasManagerBase.h"

namespace Zelk {
enum class AdPriority { ADBanner, AdDialog, Notch };
enum class TopLevelPriority { Tips, ProgressMark, TouchEffect };
}  // namespace Zelk
template <>
inline const Engine::EnumerationNames<Zelk::AdPriority> Engine::enumerationNames<Zelk::AdPriority>{
    {{"ADBanner", Zelk::AdPriority::ADBanner},
     {"AdDialog", Zelk::AdPriority::AdDialog},
     {"Notch", Zelk::AdPriority::Notch}}};
template <>
inline const Engine::EnumerationNames<Zelk::TopLevelPriority>
    Engine::enumerationNames<Zelk::TopLevelPriority>{{{"Tips", Zelk::TopLevelPriority::Tips},
                                                      {"ProgressMark", Zelk::TopLevelPriority::ProgressMark},
                                                      {"TouchEffect", Zelk::TopLevelPriority::TouchEffect}}};

// The layers of the UI. Those of mode Overlay lie over all that cameras draw; within a mode, the first in
// this file is the topmost. Only the touch panel's lies behind all others.

namespace Zelk {

/// Advertisements, and what covers a notch.
class AdCanvasManager final : public CanvasManagerBase<AdCanvasManager, AdPriority> {
public:
    static const Type<AdCanvasManager> type;
    using Priority = AdPriority;
    static constexpr CanvasPlace place{.order = 0, .staysVisible = true};
};

/// For makers of the game.
class DebugCanvasManager final : public CanvasManagerBase<DebugCanvasManager> {
public:
    static const Type<DebugCanvasManager> type;
    static constexpr CanvasPlace place{.order = 50, .staysVisible = true};
};

/// Keeps touches from everything below while the game waits.
class GuardCanvasManager final : public CanvasManagerBase<GuardCanvasManager> {
public:
    static const Type<GuardCanvasManager> type;
    static constexpr CanvasPlace place{.order = 60, .staysVisible = true};
};

/// Dialogs of the library itself.
class SystemDialogCanvasManager final : public CanvasManagerBase<SystemDialogCanvasManager> {
public:
    static const Type<SystemDialogCanvasManager> type;
    static constexpr CanvasPlace place{.order = 70};
};

/// Tips, busy marks, and what a finger leaves behind.
class TopLevelCanvasManager final : public CanvasManagerBase<TopLevelCanvasManager, TopLevelPriority> {
public:
    static const Type<TopLevelCanvasManager> type;
    using Priority = TopLevelPriority;
    static constexpr CanvasPlace place{.order = 80, .staysVisible = true};
};

/// The shade over everything below.
class CoverCanvasManager final : public CanvasManagerBase<CoverCanvasManager> {
public:
    static const Type<CoverCanvasManager> type;
    static constexpr CanvasPlace place{.order = 90};
};

/// Changes of scene. Of several at once, the later lies above.
class TransitionCanvasManager final : public CanvasManagerBase<TransitionCanvasManager> {
public:
    static const Type<TransitionCanvasManager> type;
    static constexpr CanvasPlace place{.order = 200, .staysVisible = true};
};

/// Effects over UI and game.
class ScreenEffectOverUICanvasManager final : public CanvasManagerBase<ScreenEffectOverUICanvasManager> {
public:
    static const Type<ScreenEffectOverUICanvasManager> type;
    static constexpr CanvasPlace place{.order = 250};
};

/// The game's dialogs.
class DialogCanvasManager final : public CanvasManagerBase<DialogCanvasManager> {
public:
    static const Type<DialogCanvasManager> type;
    static constexpr CanvasPlace place{.order = 300};
};

/// Below the UI of the scenes.
class UnderOverlayRenderCanvasManager final : public CanvasManagerBase<UnderOverlayRenderCanvasManager> {
public:
    static const Type<UnderOverlayRenderCanvasManager> type;
    static constexpr CanvasPlace place{.order = -100};
};

/// Behind the whole scene: takes the touches that nothing else wants.
class TouchPanelCanvasManager final : public CanvasManagerBase<TouchPanelCanvasManager> {
public:
    static const Type<TouchPanelCanvasManager> type;
    static constexpr CanvasPlace place{.mode = CanvasMode::Camera, .order = -10};
};

/// A still picture of the game in place of the game.
class BluredAndFreezedGameScreenCanvasManager final
    : public CanvasManagerBase<BluredAndFreezedGameScreenCanvasManager> {
public:
    static const Type<BluredAndFreezedGameScreenCanvasManager> type;
    static constexpr CanvasPlace place{.mode = CanvasMode::Camera, .order = 1};
};

/// Effects over the game, under the UI.
class ScreenEffectUnderUICanvasManager final : public CanvasManagerBase<ScreenEffectUnderUICanvasManager> {
public:
    static const Type<ScreenEffectUnderUICanvasManager> type;
    static constexpr CanvasPlace place{.mode = CanvasMode::Camera, .order = 2500};
};

/// What darkens the game, but not the UI.
class UnderUICanvasManager final : public CanvasManagerBase<UnderUICanvasManager> {
public:
    static const Type<UnderUICanvasManager> type;
    static constexpr CanvasPlace place{.mode = CanvasMode::Camera, .order = 3000};
};

}  // namespace Zelk
