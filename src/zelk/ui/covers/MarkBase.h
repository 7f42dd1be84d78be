#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Base of the small signs in a corner of the screen that say why the game takes a moment. One shows itself
/// while any request is enabled, but not for what is over at once.
///
///     auto mark = LoadingMark::Instance()->Register(true);
///     co_await Load();
///     mark->Dispose();
class MarkBase : public Component {
public:
    static const Type<MarkBase> type;

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return enableList.Register(enable); }
    /// Keeps the mark away, whoever asks for it.
    std::shared_ptr<ControlToken<>> RegisterDisable(bool enable = false) {
        return disableList.Register(enable);
    }
    /// From the first moment in which it can be seen to the last.
    ReadOnlyValue<bool> OnShow() const { return onShow; }

protected:
    /// Derived classes go on from here: it hangs on the right lower corner, and nothing keeps it away.
    void OnCreate() override;
    void OnUpdate() override;

    // In seconds, and in parts of the whole per second.
    float wait = 0.2f;
    float showSpeed = 8;
    float unshowSpeed = 8;

private:
    Task<> Run();
    void ShowOrHide();

    float alpha = 0;
    double idleSince = 0;
    /// A request that is over at once still counts for so many frames.
    int linger = 0;
    ControlTokenTable<> enableList;
    ControlTokenTable<> disableList;
    ObservableValue<bool> onShow;
    Ref<CanvasGroup> group;
    Ref<Transform> ring;  // Turns. May be null.
};

/// Shows while anything that was saved is not on the disk yet: players are told to leave the game switched on
/// as long as they see it.
class SavingMark final : public MarkBase {
public:
    static const Type<SavingMark> type;
    static const Ref<SavingMark>& Instance();

private:
    void OnCreate() override;
};

/// The next scene is on its way. Comes only when that takes long.
class SceneLoadingMark final : public MarkBase {
public:
    static const Type<SceneLoadingMark> type;
    static const Ref<SceneLoadingMark>& Instance();

private:
    void OnCreate() override;
};

/// Something else is on its way.
class LoadingMark final : public MarkBase {
public:
    static const Type<LoadingMark> type;
    static const Ref<LoadingMark>& Instance();

private:
    void OnCreate() override;
};

/// In the middle of the screen: the player has to wait for this.
class ProcessingMark final : public MarkBase {
public:
    static const Type<ProcessingMark> type;
    static const Ref<ProcessingMark>& Instance();

private:
    void OnCreate() override;
};

}  // namespace Zelk
