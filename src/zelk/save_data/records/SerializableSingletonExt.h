#pragma once

#include <string>

#include "engine/base/Object.h"
#include "engine/base/Stream.h"
#include "zelk/save_data/boxes/HandlerList.h"

namespace Zelk {

/// For tools that want to follow saved records: code that has a record to show calls CallTrackSaveData with
/// it, with a stream of its changes and with a name.
struct SerializableSingletonExt {
    using Handlers =
        HandlerList<const Engine::Ref<Engine::Object>&, const Engine::Observable<>&, const std::string&>;

    static Handlers& TrackSaveData() {
        static Handlers handlers;
        return handlers;
    }
    static void CallTrackSaveData(const Engine::Ref<Engine::Object>& obj, const Engine::Observable<>& obs,
                                  const std::string& text) {
        TrackSaveData().Call(obj, obs, text);
    }
};

}  // namespace Zelk
