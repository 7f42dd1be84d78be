#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/Picture.h"
#include "game/common/Fwd.h"
#include "zelk/ui/dialogs/DialogLayer.h"
#include "zelk/ui/layers/CanvasManagerBase.h"

/// Tells the player something, or asks, from any task of the game:
///
///     if (co_await MirokDialogManager::ShowWarningDialogOKCancel(text)) ClearLayout();
///
/// The answer comes when the dialog has gone. For a dialog of your own see DialogLayer, and show it on
/// MirokDialogsLayer.
class MirokDialogManager final : public Zelk::CanvasManagerBase<MirokDialogManager> {
public:
    static const Engine::Type<MirokDialogManager> type;
    static constexpr Zelk::CanvasPlace place{.order = 70};

    template <class T = void>
    using Task = Engine::Task<T>;

    static Task<> ShowMessageDialog(std::string text);
    /// The title is for whoever reads the code: no dialog shows it.
    static Task<> ShowMessageDialog(std::string title, std::string text);
    /// With a photo that the player has just taken.
    static Task<> ShowPhotoDialog(Engine::Ref<Engine::Texture2D> photo, std::string text);
    /// False also when the dialog went away by itself.
    static Task<bool> ShowMessageDialogOKCancel(std::string text);
    /// The same before something that cannot be undone.
    static Task<bool> ShowWarningDialogOKCancel(std::string text);
    /// The place of the chosen one, or -1.
    static Task<int> ShowSortDialog(std::string title, std::vector<std::string> texts);

    /// What the player has written, without < and >. Nothing when he did not want to.
    using Written = std::optional<std::string>;
    static Task<Written> ShowInputCommentDialog(std::string value);
    /// Takes no empty name. By force, it takes no "no" either.
    static Task<Written> ShowInputNameDialog(std::string value, bool force = false);

    /// The picture flies out of its place and fills the screen, until the player touches it.
    static Task<> ShowThumbnailExpandView(Engine::Ref<Engine::Picture> aimage);

    class OKCancelBase;
};

/// For the root of any dialog with the usual two buttons, "OKButton" and "CancelButton". Either may be
/// missing.
class MirokDialogManager::OKCancelBase final : public Engine::Component {
public:
    static const Engine::Type<OKCancelBase> type;

    /// What the buttons do. One without an action is hidden; then the back key presses the other.
    void InitOKCancel(Engine::Function<void()> ok, Engine::Function<void()> cancel);

private:
    // Bound.
    Engine::Ref<ButtonElement> OKButton;
    Engine::Ref<CancelButtonElement> CancelButton;
};

/// The layer of the game's dialogs.
class MirokDialogsLayer final : public Zelk::DialogLayer {
public:
    static const Engine::Type<MirokDialogsLayer> type;
    static const Engine::Ref<MirokDialogsLayer>& Instance();
    MirokDialogsLayer() : DialogLayer(false) {}
};
