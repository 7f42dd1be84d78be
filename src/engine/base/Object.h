#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <functional>
#include <string>
#include <utility>

namespace Engine {

class Lifetime;
class Object;
class TypeInfo;
template <class T>
class Type;

namespace Detail {

/// Stands in memory right before every object and stays, with the object's bytes, until the last reference
/// has gone: so an address is an identity that is never reused while a Ref holds it.
struct ObjectHeader {
    enum Flag : unsigned char { Exists = 1, Ending = 2, Counted = 4, Queued = 8 };

    std::atomic<int> references = 1;  // One is the object's own, until its destructor has run.
    std::atomic<unsigned char> flags = Exists;
    unsigned pins : 24 = 0;        // Counted at the unit.
    ObjectHeader* unit = nullptr;  // What is pinned together; null means the object itself.

    bool Is(Flag flag) const { return flags.load(std::memory_order_relaxed) & flag; }
};
static_assert(sizeof(ObjectHeader) == 16);

inline ObjectHeader& HeaderOf(const Object* object) {
    return reinterpret_cast<ObjectHeader*>(const_cast<Object*>(object))[-1];
}
void ReleaseLast(Object* object);
[[noreturn]] void ThrowNullReference(const char* type);

}  // namespace Detail

/// What errors can name, as "LevelCrossing of 'Depot'": the owners of tasks and tweens.
class Named {
public:
    virtual std::string NameInLog() const = 0;

protected:
    ~Named() = default;
};

/// Base of everything that can be destroyed while others still refer to it: scene objects, components and
/// assets. Made by New or by the engine, always on the heap, and held by others as Ref.
///
/// Destroying an object ends its existence: each Ref to it reads as null from then on. Its memory and its
/// destructor come later, at the end of a frame, so a method may destroy its own object and go on to its last
/// line. Object must be the first base class.
class Object : public Named {
public:
    static const Type<Object> type;

    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// False from the moment of its destruction, true inside its own destroy callback.
    bool Exists() const { return Detail::HeaderOf(this).Is(Detail::ObjectHeader::Exists); }
    /// Subscriptions and callbacks that end with this object's existence.
    Lifetime& GetLifetime();
    /// The description of the object's exact class; that of Object when it has none.
    const TypeInfo& GetType() const;
    /// The name of its class, here.
    std::string NameInLog() const override;

    static void* operator new(std::size_t size);
    static void operator delete(void* memory);

protected:
    Object() = default;

    /// Runs once, when the object is destroyed and still exists.
    virtual void OnEnd() {}
    /// Pinning either of the two keeps both in memory.
    void JoinUnit(const Object& other);

private:
    friend struct ObjectGraveyard;
    Lifetime* lifetime = nullptr;
};

/// A reference to an engine object: 8 bytes, free to copy on any thread. `== nullptr` asks whether the object
/// exists; `==` between two compares identity, which outlasts the object and makes a good key. `->` on null
/// throws NullReferenceError. T may be an interface that engine objects implement.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(U* object) : object(ToObject(object)) {
        Acquire();
    }
    Ref(const Ref& other) : object(other.object) { Acquire(); }
    Ref(Ref&& other) noexcept : object(other.object) { other.object = nullptr; }
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : object(other.object) {
        Acquire();
    }
    Ref& operator=(const Ref& other) {
        Ref copy(other);
        std::swap(object, copy.object);
        return *this;
    }
    Ref& operator=(Ref&& other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~Ref() {
        if (!object) return;
        std::atomic<int>& references = Detail::HeaderOf(object).references;
        int count = references.load(std::memory_order_relaxed);
        while (count > 2) {
            if (references.compare_exchange_weak(count, count - 1, std::memory_order_release)) return;
        }
        Detail::ReleaseLast(object);
    }

    /// Null when the object was destroyed. The pointer is good until the end of the frame.
    T* Get() const { return Exists() ? FromObject() : nullptr; }
    T* operator->() const {
        if (!Exists()) Detail::ThrowNullReference(__PRETTY_FUNCTION__);
        return FromObject();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Exists(); }

    bool operator==(std::nullptr_t) const { return !Exists(); }
    template <class U>
    bool operator==(const Ref<U>& other) const {
        return object == other.object;
    }
    template <class U>
        requires std::convertible_to<U*, const T*> || std::convertible_to<T*, const U*>
    bool operator==(U* other) const {
        return object == ToObject(other);
    }

    /// Identity as a number, for hashing and for messages.
    std::size_t Id() const { return reinterpret_cast<std::size_t>(object); }

private:
    template <class U>
    friend class Ref;

    bool Exists() const { return object && Detail::HeaderOf(object).Is(Detail::ObjectHeader::Exists); }
    void Acquire() {
        if (object) Detail::HeaderOf(object).references.fetch_add(1, std::memory_order_relaxed);
    }
    template <class U>
    static Object* ToObject(U* other) {
        if constexpr (std::convertible_to<U*, const Object*>)
            return const_cast<Object*>(static_cast<const Object*>(other));
        else
            return const_cast<Object*>(dynamic_cast<const Object*>(other));
    }
    T* FromObject() const {
        if constexpr (std::derived_from<T, Object>)
            return static_cast<T*>(object);
        else
            return dynamic_cast<T*>(object);
    }

    Object* object = nullptr;
};

/// Keeps an object's memory, and that of its whole scene object, without keeping its existence: methods and
/// fields of something destroyed stay usable. Tasks pin by themselves; other code hardly ever needs to. Main
/// thread only.
template <class T>
class Pin {
public:
    Pin() = default;
    explicit Pin(T* object) : ref(object), raw(object) { Add(1); }
    Pin(const Pin& other) : ref(other.ref), raw(other.raw) { Add(1); }
    Pin(Pin&& other) noexcept : ref(std::move(other.ref)), raw(std::exchange(other.raw, nullptr)) {}
    Pin& operator=(Pin other) noexcept {
        std::swap(ref, other.ref);
        std::swap(raw, other.raw);
        return *this;
    }
    ~Pin() { Add(-1u); }

    T* operator->() const { return raw; }
    T& operator*() const { return *raw; }
    T* Get() const { return raw; }
    explicit operator bool() const { return raw != nullptr; }

private:
    void Add(unsigned change) {
        if (!raw) return;
        Detail::ObjectHeader& header = Detail::HeaderOf(raw);
        (header.unit ? *header.unit : header).pins += change;
    }

    Ref<T> ref;
    T* raw = nullptr;
};

/// Makes an object that no scene owns: an asset. It is destroyed at the end of the frame in which its last
/// Ref has gone, or before by hand. Assets that refer to each other in a circle must be destroyed by hand.
template <class T, class... Arguments>
Ref<T> New(Arguments&&... arguments) {
    static_assert(std::derived_from<T, Object>);
    T* object = new T(std::forward<Arguments>(arguments)...);
    Detail::HeaderOf(object).flags |= Detail::ObjectHeader::Counted;
    return Ref<T>(object);
}

/// Ends the object's existence at the end of the frame. Does nothing for null and for destroyed objects.
void Destroy(const Ref<Object>& object);
/// Ends the object's existence before it returns.
void DestroyNow(const Ref<Object>& object);

namespace Detail {
/// Null for an owner that has no name.
template <class Owner>
const Named* NamedOf(const Owner& owner) {
    if constexpr (std::derived_from<Owner, Object>)
        return static_cast<const Object*>(&owner);
    else if constexpr (std::derived_from<Owner, Named>)
        return &owner;
    else
        return nullptr;
}
}  // namespace Detail

/// What the frame loop calls last: ends what was to be destroyed and what nothing refers to any more, then
/// frees what ended and is not pinned.
void SweepObjects();
/// Objects whose memory is still in use; tests compare it to find leaks.
int CountObjects();

}  // namespace Engine

template <class T>
struct std::hash<Engine::Ref<T>> {
    std::size_t operator()(const Engine::Ref<T>& ref) const { return ref.Id() >> 4; }
};
