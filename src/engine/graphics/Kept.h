#pragma once

#include "engine/base/Object.h"

namespace Engine {

/// Something that drawing needs again and again: a material, a target. Made when it is first wanted;
/// Graphics::Reset lets go of it, so that the variable may be of static life.
///
///     Kept<Material> copy;
///     commands.Fill(copy.Require([] { return New<Material>(Shader::TryFind("Zelk/Util/CopyRGB")); }));
class KeptObject {
public:
    KeptObject(const KeptObject&) = delete;

protected:
    KeptObject();
    ~KeptObject();
    Ref<Object> object;

private:
    friend class Graphics;
    static void ForgetAll();
    KeptObject* previous = nullptr;
    KeptObject* next;
};

template <class T>
class Kept : KeptObject {
public:
    Kept() = default;
    /// Null before it is made, and after it was destroyed.
    Ref<T> Get() const { return static_cast<T*>(object.Get()); }
    Ref<T> Require(auto make) {
        if (!object) object = make();
        return Get();
    }
    void Set(const Ref<T>& newObject) { object = newObject; }
};

}  // namespace Engine
