#pragma once

#include <string_view>

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

// What a singleton may implement to take part in its creation and release.

struct ISingletonInitializable {
    virtual ~ISingletonInitializable() = default;
    /// Once, when `Instance` already answers.
    virtual void InitializeInstance() = 0;
};
struct ISingletonByKeyInitializer {
    virtual ~ISingletonByKeyInitializer() = default;
    /// After InitializeInstance, for an instance that was asked for by a key.
    virtual void InitializeMultipleInstance(std::string_view key) = 0;
};
struct ISingletonFinalizable {
    virtual ~ISingletonFinalizable() = default;
    /// Once, when the instance is released. A component's scene object is gone by then; its members are not.
    virtual void FinalizeInstance() = 0;
};

/// Managers: one instance of a class, made when it is first asked for, and kept until the program quits. A
/// manager says where it is found:
///
///     static const Ref<TimeManager>& Instance() { return SingletonUtil::Require<TimeManager>(); }
///
/// It is an engine object with a description of its class. A component gets a persistent scene object of its
/// own, named after the class. Marks in the description: `startUp` has it made with the first scene, and
/// `outlivesQuit` keeps one that is no component while the others are released. Main thread only.
class SingletonUtil {
public:
    /// Null while the program quits and this one is gone already, or was never made.
    template <class T>
    static const Ref<T>& Require();
    /// A missing instance is made by the function.
    template <class T>
    static const Ref<T>& Require(const Function<Ref<T>()>& generator);
    /// What Require has found before, in one read; null when it would have to look or to make it. For classes
    /// whose instances need more than that.
    template <class T>
    static const Ref<T>& Present() {
        return present<T>;
    }
    /// One instance for each key. The empty key means the one of Require.
    template <class T>
    static Ref<T> RequireByKey(std::string_view key);

    // These make no instance; null when there is none.
    template <class T>
    static Ref<T> TryGet(std::string_view key = {});
    template <class T>
    static bool IsValid() {
        return TryGet<T>() != nullptr;
    }

    /// From now on Require finds this instance, which the caller has made and will destroy: it is neither
    /// initialised nor released here. With null, Require finds its own again.
    template <class T>
    static void Set(const Ref<std::type_identity_t<T>>& value) {
        present<T> = value;
    }

    /// Releases it now, so that the next call of Require makes a new one. Does nothing while all are
    /// released, or when it was put there by Set.
    template <class T>
    static void Delete() {
        if (Ref<T> instance = TryGet<T>()) Delete(*instance);
    }
    /// The same for one of several with keys.
    static void Delete(const Object& instance);

    /// Makes all that are marked `startUp` and do not exist yet, in the order of the marks.
    static void Initialize();
    /// False from the moment at which the program quits: no manager is made any more.
    static bool CreatableSingletonOnPlayMode();

    /// For the beginning of the program: has the managers made with the first scene, unless that is one of
    /// the scenes that call Initialize themselves, and released when the program quits.
    static void InitPlayMode();
    static void FinishPlayMode();
    /// Releases also those that outlive the quitting. The last thing to do.
    static void FinishAll();

private:
    template <class T>
    static inline Ref<T> present;  // What Require finds; reads as null when that was released.

    static Ref<Object> Require(const TypeInfo& type, std::string_view key,
                               const Function<Ref<Object>()>& generator = nullptr);
    static Ref<Object> TryGet(const TypeInfo& type, std::string_view key);
};

template <class T>
const Ref<T>& SingletonUtil::Require() {
    if (!present<T>) present<T> = Ref<T>(static_cast<T*>(Require(TypeOf<T>(), {}).Get()));
    return present<T>;
}

template <class T>
const Ref<T>& SingletonUtil::Require(const Function<Ref<T>()>& generator) {
    if (!present<T>) {
        auto make = [&]() -> Ref<Object> { return generator(); };
        present<T> = Ref<T>(static_cast<T*>(Require(TypeOf<T>(), {}, make).Get()));
    }
    return present<T>;
}

template <class T>
Ref<T> SingletonUtil::RequireByKey(std::string_view key) {
    return key.empty() ? Require<T>() : Ref<T>(static_cast<T*>(Require(TypeOf<T>(), key).Get()));
}

template <class T>
Ref<T> SingletonUtil::TryGet(std::string_view key) {
    if (key.empty() && present<T>) return present<T>;
    return Ref<T>(static_cast<T*>(TryGet(TypeOf<T>(), key).Get()));
}

}  // namespace Zelk
