#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What fills a dialog before the player sees it: a function of the dialog's object, which may also be a
/// task.
class DialogSetup {
public:
    DialogSetup() = default;
    template <std::invocable<const Ref<SceneObject>&> Fill>
    DialogSetup(Fill fill)
        : function([fill](const Ref<SceneObject>& dialog) {
              if constexpr (std::is_void_v<std::invoke_result_t<Fill, const Ref<SceneObject>&>>)
                  return Run(fill, dialog);
              else
                  return fill(dialog);
          }) {}

private:
    friend class DialogLayer;
    template <class Fill>
    static Task<> Run(Fill fill, Ref<SceneObject> dialog) {
        fill(dialog);
        co_return;
    }
    Function<Task<>(const Ref<SceneObject>&)> function;
};

/// For the root of a template: tells what the player has chosen.
template <class T>
class IDialogResult {
public:
    /// Ends when there is an answer, at the latest with the dialog.
    virtual Task<T> Result() = 0;

protected:
    ~IDialogResult() = default;
};

/// Asks the player something, in any task:
///
///     if (co_await OverlayDialogLayer::Instance()->ShowMessageOKCancelDialog("Clear everything?")) Clear();
///
/// With a template of one's own, the answer is whatever the buttons write down before they close it:
///
///     bool isRed = false;
///     co_await layer->ShowFromResources("PaintDialog", [&](const Ref<SceneObject>& dialog) {
///         OnClick(Find(dialog, "%Red")).Subscribe(dialog, [&, dialog] {
///             isRed = true;
///             DialogLayer::Close(dialog);
///         });
///     });
///
/// All else happens by itself. Game time stands still; a cover lies below the newest dialog and keeps touches
/// from everything else; the dialog comes and goes with an animation; a gamepad moves within it, and is back
/// where it was afterwards. The back key presses the button that has a BackButton. When the task that asks is
/// cancelled, the dialog closes. A template that cannot be loaded fails the task, and nothing stays behind.
class DialogLayer : public Component {
public:
    static const Type<DialogLayer> type;
    explicit DialogLayer(bool boundSafeArea = true) : boundSafeArea(boundSafeArea) {}

    /// Shows the template of that name until it is destroyed or, when its root has an IDialogResult<T>, until
    /// that has an answer. Without an answer it gives T's default.
    template <class T = void>
    Task<T> ShowFromResources(std::string name, DialogSetup onLoaded = {}, bool stopTime = true);
    /// The same with any object as the template.
    template <class T = void>
    Task<T> ShowFromPrototype(Ref<SceneObject> prototype, DialogSetup onLoaded = {}, bool stopTime = true);
    /// The same with a template that a task brings. The player sees that he has to wait for it.
    using Source = Function<Task<Ref<SceneObject>>()>;
    template <class T = void>
    Task<T> ShowFromPrototype(Source source, DialogSetup onLoaded = {}, bool stopTime = true);

    // Messages. The first and the last close at any touch.
    Task<> ShowMessageDialog(std::string text);
    Task<> ShowMessageOKDialog(std::string text);
    Task<bool> ShowMessageOKCancelDialog(std::string text);
    Task<> ShowFullTextDialog(std::string text);

    // What the player may share, in the template "ScreenShotDialog", whose root is an IScreenShotDialog.
    /// Of the screen as it is now.
    Task<> ShowScreenShotDialog();
    Task<> ShowYoutubeDialog(std::string url);
    /// The film that was recorded last.
    Task<> ShowRecordedVideoDialog(std::string text = {});

    /// What dialogs do at their end: goes away, and is destroyed then.
    static void Close(const Ref<SceneObject>& dialog);

    /// From the request for a dialog until the last one and the cover have gone.
    ReadOnlyValue<bool> IsCover() const { return isCover; }

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    static Task<Ref<SceneObject>> Load(std::string name);
    static Task<Ref<SceneObject>> Ready(Ref<SceneObject> prototype) { co_return prototype; }
    Task<Ref<SceneObject>> Open(Source source, DialogSetup onLoaded, bool stopTime);
    Ref<SceneObject> AddHolder(bool stopTime);
    Ref<SceneObject> Place(const Ref<SceneObject>& prototype, const Ref<SceneObject>& holder);
    void MoveCover(const Ref<SceneObject>& top);
    void FadeCover(bool isWanted);

    bool boundSafeArea;
    ObservableValue<bool> isCover;
    Ref<RawImage> cover;
    int wait = 1;  // Frames, before the cover goes: another dialog may follow.
};

template <class T>
Task<T> DialogLayer::ShowFromResources(std::string name, DialogSetup onLoaded, bool stopTime) {
    return ShowFromPrototype<T>([name] { return Load(name); }, std::move(onLoaded), stopTime);
}

template <class T>
Task<T> DialogLayer::ShowFromPrototype(Ref<SceneObject> prototype, DialogSetup onLoaded, bool stopTime) {
    return ShowFromPrototype<T>([prototype] { return Ready(prototype); }, std::move(onLoaded), stopTime);
}

template <class T>
Task<T> DialogLayer::ShowFromPrototype(Source source, DialogSetup onLoaded, bool stopTime) {
    Ref<SceneObject> dialog = co_await Open(std::move(source), std::move(onLoaded), stopTime);
    try {
        if (auto result = dialog ? dialog->TryGetComponent<IDialogResult<T>>() : nullptr)
            co_return co_await result->Result();
        co_await WaitWhile([dialog] { return bool(dialog); });
    } catch (...) {
        Close(dialog);
        throw;
    }
    if constexpr (!std::is_void_v<T>) co_return T();
}

}  // namespace Zelk
