#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Value.h"

namespace Engine {

/// What a class tells about itself: its name and base, its members, how it is made, and marks that others ask
/// for. It serves scene and template files, cloning, binding, saved records, factories and start-up. Each
/// described class has one, as a table in its source file:
///
///     const Type<Turntable> Turntable::type{"Turntable", Component::type, {
///         {"degreesPerSecond", &Turntable::degreesPerSecond, Former{"speed"}},
///         {"bridge", &Turntable::bridge, Bind{"%Bridge"}},
///     }, {.order = 100}};
///
/// and in the class: `static const Type<Turntable> type;`. Names in files and messages come from here.
class TypeInfo {
public:
    /// "Turntable", or "Zelk::Turntable" with its namespace.
    const std::string& Name() const { return name; }
    const std::string& Namespace() const { return space; }
    std::string FullName() const { return space.empty() ? name : space + "::" + name; }
    const TypeInfo* Base() const { return base; }
    const std::type_info& RunTimeType() const { return runTimeType; }
    /// The same class or one derived from it.
    bool Is(const TypeInfo& other) const;

    /// Own members, in the order of the table.
    const std::vector<Member>& Members() const { return members; }
    /// The bases' members first. The list is made once.
    const std::vector<const Member*>& AllMembers() const;
    /// By its present or a former name; own members before the bases'.
    const Member* TryFindMember(std::string_view memberName) const;

    bool CanCreate() const { return bool(create); }
    /// A new instance of exactly this class, which the caller then owns.
    void* CreateInstance() const;
    /// The same in a shared pointer. Not for engine objects.
    std::shared_ptr<void> CreateShared() const;

    // Marks, from the table's last part.
    /// Where the class stands among the updates of a frame; inherited.
    int Order() const;
    /// Component that must stand on the same object, and is added if need be.
    const TypeInfo* Needs() const { return needs; }
    bool IsOnePerObject() const { return onePerObject; }
    /// Made once after the first scene, in ascending order; not inherited.
    std::optional<int> StartUp() const { return startUp; }
    /// Released at the very end of the program, after all singletons without this mark; not inherited.
    bool OutlivesQuit() const { return outlivesQuit; }
    /// Asks for the class's one instance by its static `Instance`. False when it has none.
    bool TryCallInstance() const;

    void RunBeforeSave(void* instance) const;
    void RunAfterLoad(void* instance) const;

    /// By name, with or without namespace. Null when there is no such class, or several in different
    /// namespaces and none outside them.
    static const TypeInfo* TryFind(std::string_view typeName);
    /// Of the exact class; null when it is not described.
    static const TypeInfo* TryFind(const std::type_info& runTimeType);
    /// Sorted by name.
    static const std::vector<const TypeInfo*>& All();

    TypeInfo(const TypeInfo&) = delete;

protected:
    friend struct TypeRegistry;
    TypeInfo(std::string_view fullName, const TypeInfo* base, const std::type_info& runTimeType);

    std::string name;
    std::string space;
    const TypeInfo* base;
    const std::type_info& runTimeType;
    std::vector<Member> members;
    Function<void*()> create;
    std::shared_ptr<void> (*share)(void* instance) = nullptr;
    std::optional<int> order;
    const TypeInfo* needs = nullptr;
    bool onePerObject = false;
    std::optional<int> startUp;
    bool outlivesQuit = false;
    void (*callInstance)() = nullptr;
    Function<void(void*)> beforeSave;
    Function<void(void*)> afterLoad;

private:
    mutable std::vector<const Member*> allMembers;  // Filled by the registry.
};

namespace Detail {
void CheckFirstBase(bool isFirst, std::string_view name);
}

template <class T>
struct TypeOptions {
    std::optional<int> order = {};
    const TypeInfo* needs = nullptr;
    bool onePerObject = false;
    std::optional<int> startUp = {};
    bool outlivesQuit = false;
    /// For constructors that are not public.
    T* (*create)() = nullptr;
    /// Run on an object before its members are saved, and after they were loaded.
    void (T::*beforeSave)() = nullptr;
    void (T::*afterLoad)() = nullptr;
};

template <class T>
class Type final : public TypeInfo {
public:
    Type(std::string_view name, std::initializer_list<MemberOf<T>> members = {}, TypeOptions<T> options = {})
        : Type(name, nullptr, members, options) {}
    template <class B>
    Type(std::string_view name, const Type<B>& base, std::initializer_list<MemberOf<T>> members = {},
         TypeOptions<T> options = {})
        : Type(name, static_cast<const TypeInfo*>(&base), members, options) {
        // Members of the base are found at the same address.
        static_assert(std::derived_from<T, B>);
        Detail::CheckFirstBase(
            static_cast<B*>(reinterpret_cast<T*>(0x10000)) == reinterpret_cast<B*>(0x10000), name);
    }

private:
    Type(std::string_view name, const TypeInfo* base, std::initializer_list<MemberOf<T>> list,
         const TypeOptions<T>& options)
        : TypeInfo(name, base, typeid(T)) {
        members.assign(list.begin(), list.end());
        order = options.order;
        needs = options.needs;
        onePerObject = options.onePerObject;
        startUp = options.startUp;
        outlivesQuit = options.outlivesQuit;
        if constexpr (requires { T::Instance(); }) callInstance = [] { (void)T::Instance(); };
        if (options.beforeSave)
            beforeSave = [hook = options.beforeSave](void* instance) {
                (static_cast<T*>(instance)->*hook)();
            };
        if (options.afterLoad)
            afterLoad = [hook = options.afterLoad](void* instance) { (static_cast<T*>(instance)->*hook)(); };
        if constexpr (std::is_destructible_v<T> && !std::derived_from<T, Object>)
            share = [](void* instance) -> std::shared_ptr<void> {
                return std::shared_ptr<T>(static_cast<T*>(instance));
            };
        if (options.create)
            create = [make = options.create]() -> void* { return make(); };
        else if constexpr (std::is_default_constructible_v<T>)
            create = []() -> void* { return new T; };
    }
};

/// The description of a class. Refuses a class that has forgotten to describe itself and would show its
/// base's.
template <class T>
const Type<T>& TypeOf() {
    static_assert(sizeof(T) > 0, "The header of this class is needed here, not only its name.");
    static_assert(std::is_same_v<decltype(T::type), const Type<T>>,
                  "This class has no `static const Type<...> type` of its own.");
    return T::type;
}

}  // namespace Engine
