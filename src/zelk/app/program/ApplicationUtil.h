#pragma once

#include "engine/scene/Scene.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The moments in the program's life, for managers, which are mostly no components. Main thread only.
///
/// `main` calls Start before the first scene, and Initialize is called after it, with the making of the
/// managers.
class ApplicationUtil {
public:
    static void Start();
    /// From now on the streams of updates run. A second call does nothing.
    static void Initialize();

    /// Before all other updates of a frame.
    static Observable<> OnEarlyUpdate();
    /// Among the updates of components that have no execution order.
    static Observable<> OnUpdate();
    /// When everything has been updated, before it is drawn: time for what describes the frame, such as
    /// figures and shapes for finding faults.
    static Observable<> OnGUI();
    /// After drawing. A task says `co_await WaitEndOfFrame()`.
    static Observable<> OnEndOfFrame();

    /// True when the program goes to the background, false when it comes back.
    static Observable<bool> OnApplicationPause();
    /// Whenever the program is asked to quit: time to save.
    static Observable<> OnApplicationPreQuit();
    /// Once, before the managers are released.
    static Observable<> OnApplicationQuit();
    static Observable<Scenes::LoadedEvent> OnSceneLoaded();

    /// Calls the function once, in the next update.
    static void NextUpdate(Function<void()> callback);

    /// Checks for the program's end after a wait. The waits themselves end with the program, so there is
    /// nothing to throw here.
    static void ThrowExceptionIfQuitting() {}
};

}  // namespace Zelk
