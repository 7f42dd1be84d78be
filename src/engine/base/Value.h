#pragma once

#include <concepts>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/base/Data.h"
#include "engine/base/Enumeration.h"
#include "engine/base/Function.h"
#include "engine/base/Object.h"

namespace Engine {

class TypeInfo;
template <class T>
class Type;
template <class T>
const Type<T>& TypeOf();

/// What reading a value may need beside its data.
class ReadContext {
public:
    virtual ~ReadContext() = default;
    /// The object, component or asset that the data names. Null is a valid answer; a name that leads nowhere
    /// fails.
    virtual Ref<Object> FindReference(const Data& data, const TypeInfo& wanted);
    /// Gives the members of a described object what the data says about them.
    virtual void ReadObject(const TypeInfo& type, void* instance, const Data& data);
    /// For a pointer to a base: the class of the object that the data describes, and where its members stand.
    /// `present` is the class of the object that is there already; null without one.
    virtual std::pair<const TypeInfo*, const Data*> FindClass(const Data& data, const TypeInfo& base,
                                                              const TypeInfo* present);
    /// Members that the class does not have are passed over and no mistake.
    bool ignoresUnknownMembers = false;
    /// A mistake is logged and costs one member, which keeps its value. Otherwise it ends the reading.
    bool goesOnAfterMistakes = false;
    /// Saved records hold tables as lists of pairs; elsewhere people write `{key: value}`.
    bool isSavedRecord = false;
    /// Where a number or a flag is wanted, it may stand in quotes.
    bool ignoresQuotes = false;
    /// What is there is a pattern: new elements of a list start as copies of its first one, and a new object
    /// behind a pointer as a copy of the old one, if that is of the same class.
    bool followsPattern = false;
};

/// What writing a value may need.
class WriteContext {
public:
    virtual ~WriteContext() = default;
    virtual Data WriteReference(const Ref<Object>& object);
    virtual Data WriteObject(const TypeInfo& type, const void* instance);
    /// The same behind a pointer to a base: the members stand below the name of their class.
    virtual Data WriteNamedObject(const TypeInfo& type, const void* instance);
    /// The shortest text that reads back as the same number.
    virtual Data WriteNumber(float number);
    virtual Data WriteNumber(double number);
    /// Saved records hold enumerations as numbers and tables as lists of pairs; files that people read hold
    /// names.
    bool isSavedRecord = false;
};

/// For copies: what replaces an object of the original. Without a function, the object itself stays.
using ReferenceMap = Function<Ref<Object>(const Ref<Object>&)>;

/// What can be done with values of one C++ type without knowing it. One for each type that a described
/// class has as a member.
struct ValueType {
    const std::type_info& runTimeType;
    /// The class behind a value, a pointer or a reference; null for numbers, texts and lists.
    const TypeInfo* (*described)();
    /// The class of the object that a pointer leads to, which may be derived from the described one. Null for
    /// a null pointer, and for a class without description.
    const TypeInfo* (*classOf)(const void* value);
    /// For shared pointers: another one to the same object. Null for all other types.
    std::shared_ptr<void> (*share)(const void* value);
    /// A copy that lives by itself.
    std::shared_ptr<void> (*box)(const void* value);
    void (*copy)(void* to, const void* from, const ReferenceMap& references);
    void (*read)(void* value, const Data& data, ReadContext& context);
    Data (*write)(const void* value, WriteContext& context);
};

/// How values of T are read, written and copied: `Read(T&, const Data&, ReadContext&)`,
/// `Write(const T&, WriteContext&)` and, where assignment is not enough, `Copy`. Specialised for each kind
/// of value below; a new kind is a new specialisation.
template <class T>
struct ValueRules;

template <class T>
const ValueType& ValueTypeOf();

/// Marks of members.
struct Former {
    std::string_view name;
};
/// The member is looked for by name below the instance's object.
///     {"title", &Dialog::title, Bind{"%Title"}}
///     {"content", &List::content, Bind{.path = "%Content", .oldnames = {"%Items"}, .optional = true}}
struct Bind {
    std::string path;
    /// Earlier paths of the same object, which are tried first.
    std::vector<std::string> oldnames = {};
    /// Takes an object that has the component already, in place of adding it to the first one found.
    bool noaddcomponent = false;
    /// May be missing.
    bool optional = false;
};
struct Unsaved {};

/// One row of a class's table: a field, a pair of functions, or a method that scene files may name.
/// Fields and pairs are saved, copied and read from files, unless they are bound to a child object or marked
/// Unsaved.
class Member {
public:
    const std::string& Name() const { return name; }
    bool IsCalled(std::string_view present) const;
    /// Null for members that are not bound.
    const Bind* TryGetBind() const { return bind ? &*bind : nullptr; }
    bool IsSaved() const { return isSaved; }
    bool IsMethod() const { return bool(method); }
    bool CanBeSet() const { return !method && (!get || set); }
    const ValueType& GetValueType() const { return *value; }
    /// A mark of a class that others have defined, and ask for. Null for members without it.
    template <class M>
    const M* TryGetMark() const {
        return static_cast<const M*>(FindMark(typeid(M)));
    }

    /// Where the field lies in an instance; null for pairs of functions.
    void* TryGetAddress(void* instance) const {
        return get ? nullptr : static_cast<char*>(instance) + offset;
    }

    /// Hands its value to the function, for that call only.
    void Get(const void* instance, const Function<void(const void*)>& use) const;
    void Copy(void* to, const void* from, const ReferenceMap& references) const;
    void Read(void* instance, const Data& data, ReadContext& context) const;
    Data Write(const void* instance, WriteContext& context) const;
    void Call(void* instance) const { method(instance); }

protected:
    Member(std::string_view name) : name(name) {}
    void Mark(Former mark) { formerNames.emplace_back(mark.name); }
    void Mark(Bind mark) {
        bind = std::move(mark);
        isSaved = false;
    }
    void Mark(Unsaved) { isSaved = false; }
    /// Any other class. One with a `Check` looks at what is going to be read, and may refuse it.
    template <class M>
    void Mark(M mark) {
        if constexpr (requires(const Data& data) { mark.Check(data); })
            check = [mark](const Data& data) { mark.Check(data); };
        otherMarks.emplace_back(&typeid(M), std::make_shared<M>(std::move(mark)));
    }
    const void* FindMark(const std::type_info& kind) const;

    std::string name;
    std::vector<std::string> formerNames;
    std::optional<Bind> bind;
    bool isSaved = true;
    std::vector<std::pair<const std::type_info*, std::shared_ptr<const void>>> otherMarks;
    Function<void(const Data&)> check;
    const ValueType* value = nullptr;
    std::ptrdiff_t offset = 0;
    // For pairs of functions: `get` hands a temporary value to `use`, `set` takes the one that `fill` has
    // filled.
    Function<void(const void* instance, const Function<void(const void*)>& use)> get;
    Function<void(void* instance, const Function<void(void*)>& fill)> set;
    Function<void(void*)> method;
};

template <class T>
class MemberOf : public Member {
public:
    template <class C, class V, class... Marks>
        requires(std::derived_from<T, C> && !std::is_function_v<V>)
    MemberOf(std::string_view name, V C::* field, Marks... marks) : Member(name) {
        value = &ValueTypeOf<V>();
        // Any address serves to measure the distance.
        T* somewhere = reinterpret_cast<T*>(0x10000);
        offset = reinterpret_cast<char*>(&(somewhere->*field)) - reinterpret_cast<char*>(somewhere);
        (Mark(marks), ...);
    }

    template <class C, class D, class Got, class Given, class... Marks>
    MemberOf(std::string_view name, Got (C::*getter)() const, void (D::*setter)(Given), Marks... marks)
        : Member(name) {
        using V = std::remove_cvref_t<Got>;
        value = &ValueTypeOf<V>();
        get = [getter](const void* instance, const Function<void(const void*)>& use) {
            const V& present = (static_cast<const T*>(instance)->*getter)();
            use(&present);
        };
        set = [getter, setter](void* instance, const Function<void(void*)>& fill) {
            V present = (static_cast<const T*>(instance)->*getter)();
            fill(&present);
            (static_cast<T*>(instance)->*setter)(std::move(present));
        };
        (Mark(marks), ...);
    }

    /// A value that is worked out: others may ask for it, but it is neither saved nor read.
    template <class C, class Got>
        requires(std::derived_from<T, C> && !std::is_void_v<Got>)
    MemberOf(std::string_view name, Got (C::*getter)() const) : Member(name) {
        value = &ValueTypeOf<std::remove_cvref_t<Got>>();
        isSaved = false;
        get = [getter](const void* instance, const Function<void(const void*)>& use) {
            const std::remove_cvref_t<Got>& present = (static_cast<const T*>(instance)->*getter)();
            use(&present);
        };
    }

    template <class C, class... Marks>
        requires std::derived_from<T, C>
    MemberOf(std::string_view name, void (C::*called)(), Marks... marks) : Member(name) {
        isSaved = false;
        method = [called](void* instance) { (static_cast<T*>(instance)->*called)(); };
        (Mark(marks), ...);
    }
};

/// Reads, writes and copies all saved members of a described class, the bases' first.
void ReadMembers(const TypeInfo& type, void* instance, const Data& data, ReadContext& context);
Data WriteMembers(const TypeInfo& type, const void* instance, WriteContext& context);
void CopyMembers(const TypeInfo& type, void* to, const void* from, const ReferenceMap& references);

}  // namespace Engine

#include "engine/base/detail/ValueRules.h"
