#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/cameras/Fwd.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

// Steps of scripted scenes, one after the other in a task:
//
//     co_await AsyncUtil::Fadein(1);
//     co_await AsyncUtil::ChangeCamera(station, 2);
//     co_await AsyncUtil2::PlayText(panel, text, TextUtil::Localized(welcome));
//
// Seconds are real ones unless said otherwise. What a step has asked for ends with it, also when it is
// cancelled by the task or the token. Main thread only.

namespace Zelk::AsyncUtil {

/// A touch anywhere. Nothing else takes one meanwhile.
Task<> WaitForTouch();
/// Until the tween stops, which is killed then.
Task<> WaitTween(Tween tween, CancellationToken token = {});
/// For so many seconds of game time; of real time when that stands still.
Task<> ChangeTimeScale(float scale, float sec, CancellationToken token = {});

// The game becomes visible, or black, in seconds of game time. The UI stays.
Task<> Fadein(float sec, CancellationToken token = {});
Task<> Fadeout(float sec, CancellationToken token = {});

/// Until the view has gone over to that camera.
Task<> ChangeCamera(Ref<VirtualCamera> camera, float sec, CancellationToken token = {});

}  // namespace Zelk::AsyncUtil

namespace Zelk::AsyncUtil2 {

/// Starts a task that ends with the component's object. Until it has ended, the player sees that something is
/// on its way, and can touch nothing.
void AsyncForgetWithScreenCover(const Ref<Component>& component, Function<Task<>()> function);

/// Until a finger leaves the world behind the UI.
Task<> WaitTouch(CancellationToken token = {});
/// Until that transition, or whatever follows it, is over.
Task<> Transition(std::string name, CancellationToken token = {});

/// Writes a text letter by letter, page by page. `skip` is asked in each frame whether to show all of the
/// page at once, and `finish` after each page whether to go on. An object without a Text, whose text others
/// show, gets it word by word.
Task<> PlayText2(Ref<SceneObject> text, std::string textString, Function<bool()> skip,
                 Function<bool()> finish, CancellationToken token = {});
/// The same in a panel that comes and goes: a touch shows the page, the next one turns it.
Task<> PlayText(Ref<SceneObject> panel, Ref<SceneObject> text, std::string textString,
                CancellationToken token = {});
/// A touch shows the page, and the next one follows by itself.
Task<> PlayText(Ref<SceneObject> text, std::string textString, CancellationToken token = {});

}  // namespace Zelk::AsyncUtil2
