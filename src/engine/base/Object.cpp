#include "engine/base/Object.h"

#include <malloc.h>

#include <cstdlib>
#include <mutex>
#include <new>
#include <string>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Subscription.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(address, size)
#define ASAN_UNPOISON_MEMORY_REGION(address, size)
#endif

namespace Engine {

using Detail::HeaderOf;
using Detail::ObjectHeader;

namespace {

std::atomic<int> objectCount = 0;

std::vector<Ref<Object>> doomed;  // To be destroyed at the end of the frame.
std::vector<Object*> ended;       // Without existence, waiting for their destructors.

// Objects that lost their last outside reference, each with the reference that was dropped.
std::mutex unusedLock;
std::vector<Object*> unused;

void Free(ObjectHeader* header) {
    ASAN_UNPOISON_MEMORY_REGION(header, malloc_usable_size(header));
    std::free(header);
}

}  // namespace

void* Object::operator new(std::size_t size) {
    void* memory = std::malloc(size + sizeof(ObjectHeader));
    if (!memory) throw std::bad_alloc();
    objectCount++;
    return new (memory) ObjectHeader + 1;
}

// The destructor has run; others may still know the address.
void Object::operator delete(void* memory) {
    ObjectHeader* header = static_cast<ObjectHeader*>(memory) - 1;
    objectCount--;
    header->flags = 0;
    if (ObjectHeader* unit = std::exchange(header->unit, nullptr)) {
        if (unit->references.fetch_sub(1) == 1) Free(unit);
    }
    if (header->references.fetch_sub(1) == 1)
        Free(header);
    else
        ASAN_POISON_MEMORY_REGION(memory, malloc_usable_size(header) - sizeof(ObjectHeader));
}

Object::~Object() { delete lifetime; }

Lifetime& Object::GetLifetime() {
    if (!lifetime) {
        lifetime = new Lifetime;
        if (!Exists()) lifetime->End();
    }
    return *lifetime;
}

void Object::JoinUnit(const Object& other) {
    ObjectHeader& header = HeaderOf(&other);
    ObjectHeader* unit = header.unit ? header.unit : &header;
    unit->references++;
    HeaderOf(this).unit = unit;
}

void Detail::ThrowNullReference(const char* function) {
    // "... Ref<Turntable>::operator->() ... [T = Turntable]"
    std::string_view name(function);
    name = name.substr(name.rfind("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    throw NullReferenceError("A reference to " + std::string(name) +
                             " was used that holds nothing or something destroyed.");
}

void Detail::ReleaseLast(Object* object) {
    ObjectHeader& header = HeaderOf(object);
    int count = header.references.load(std::memory_order_acquire);
    for (;;) {
        if (count == 2 && header.Is(ObjectHeader::Counted) && header.Is(ObjectHeader::Exists)) {
            std::lock_guard guard(unusedLock);
            unused.push_back(object);  // Our reference goes with it.
            return;
        }
        if (header.references.compare_exchange_weak(count, count - 1, std::memory_order_acq_rel)) break;
    }
    if (count == 1) Free(&header);
}

void Destroy(const Ref<Object>& object) {
    if (object == nullptr) return;
    ObjectHeader& header = HeaderOf(object.Get());
    if (header.Is(ObjectHeader::Queued) || header.Is(ObjectHeader::Ending)) return;
    header.flags |= ObjectHeader::Queued;
    doomed.push_back(object);
}

struct ObjectGraveyard {
    static void End(Object& object) {
        ObjectHeader& header = HeaderOf(&object);
        if (!header.Is(ObjectHeader::Exists) || header.Is(ObjectHeader::Ending)) return;
        header.flags |= ObjectHeader::Ending;
        Log::Guard("Destroying an object", [&] { object.OnEnd(); });
        header.flags &= ~ObjectHeader::Exists;
        if (object.lifetime) Log::Guard("What followed an object's end", [&] { object.lifetime->End(); });
        ended.push_back(&object);
    }

    static bool EndDoomed() {
        if (doomed.empty()) return false;
        std::vector<Ref<Object>> batch;
        batch.swap(doomed);
        for (const Ref<Object>& object : batch) DestroyNow(object);
        return true;
    }

    /// Ends what was not taken up again since its last reference went.
    static bool EndUnused() {
        std::vector<Object*> batch;
        {
            std::lock_guard guard(unusedLock);
            batch.swap(unused);
        }
        for (Object* object : batch) {
            Ref<Object> reference(object);
            HeaderOf(object).references--;  // The one that stood in the list.
            if (HeaderOf(object).references == 2) End(*object);
        }
        return !batch.empty();
    }

    static bool FreeUnpinned() {
        std::vector<Object*> batch;
        batch.swap(ended);
        bool anyFreed = false;
        for (Object* object : batch) {
            ObjectHeader& header = HeaderOf(object);
            if ((header.unit ? header.unit : &header)->pins > 0) {
                ended.push_back(object);
            } else {
                delete object;
                anyFreed = true;
            }
        }
        return anyFreed;
    }
};

void DestroyNow(const Ref<Object>& object) {
    if (Object* existing = object.Get()) ObjectGraveyard::End(*existing);
}

void SweepObjects() {
    bool anythingHappened = true;
    while (anythingHappened) {
        anythingHappened = ObjectGraveyard::EndDoomed();
        anythingHappened |= ObjectGraveyard::EndUnused();
        anythingHappened |= ObjectGraveyard::FreeUnpinned();
    }
}

int CountObjects() { return objectCount; }

}  // namespace Engine
