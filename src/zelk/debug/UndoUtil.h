#pragma once

#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Changes to a scene that a program for making scenes could take back. Code that serves there and in the
/// game makes them by these functions; the game only carries them out and records nothing.
class UndoUtil {
public:
    /// From now on changes belong to one step of that name.
    static void EnableUndo(std::string_view name) {
        undoName = name;
        used = false;
    }
    /// True when something was recorded.
    static bool DisableUndo() {
        undoName.clear();
        return used;
    }
    static bool IsEnabled() { return !undoName.empty(); }

    // These give the object back.
    template <class T>
    static const Ref<T>& RegisterCreatedObjectUndo(const Ref<T>& obj) {
        return obj;
    }
    template <class T>
    static const Ref<T>& RecordObject(const Ref<T>& obj) {
        return obj;
    }
    static void DestroyObjectImmediate(const Ref<Object>& obj) { DestroyNow(obj); }
    template <class T>
    static Ref<T> AddComponent(const Ref<SceneObject>& obj) {
        return obj->AddComponent<T>();
    }

private:
    static inline std::string undoName;
    static inline bool used = false;
};

}  // namespace Zelk
