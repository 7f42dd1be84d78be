/*
 * Registers the descriptions of classes and finds them by name, by C++ run-time type or along the
 * chain of bases. Each description adds its address to a list while it is constructed. The first
 * lookup sorts that list into a registry with two indexes and gives each class its full member
 * list; later lookups reuse it until the number of descriptions has changed.
 */
#include "engine/base/Type.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <typeindex>

#include "engine/base/Errors.h"

namespace Engine {

const Type<Object> Object::type{"Object"};

// Without a description of the exact class the answer is Object's, even if a nearer base has one.
const TypeInfo& Object::GetType() const {
    const TypeInfo* described = TypeInfo::TryFind(typeid(*this));
    return described ? *described : type;
}

std::string Object::NameInLog() const { return GetType().Name(); }

namespace {

// Descriptions register themselves before main and stay until its end.
std::vector<const TypeInfo*>& Registered() {
    // Made at the first call, so descriptions in different source files may register in whatever
    // order their statics are constructed.
    static std::vector<const TypeInfo*> types;
    return types;
}

struct Registry {
    std::vector<const TypeInfo*> sorted = Registered();
    std::multimap<std::string_view, const TypeInfo*> byName;
    std::unordered_map<std::type_index, const TypeInfo*> byRunTimeType;
    std::size_t count = Registered().size();
};

}  // namespace

struct TypeRegistry {
    static const Registry& Get() {
        static Registry registry = Make();
        // A description added after the first lookup makes the counts differ, say 3 against 4, and
        // everything is built anew. This refills the lists behind All() and AllMembers(), so no
        // loop over them may span it.
        if (registry.count != Registered().size()) registry = Make();
        return registry;
    }

private:
    static Registry Make() {
        Registry registry;
        // An empty namespace sorts first among equal names, and the multimap keeps that order.
        // TryFind relies on it.
        auto key = [](const TypeInfo* type) {
            return std::pair<std::string_view, std::string_view>(type->name, type->space);
        };
        std::ranges::sort(registry.sorted, {}, key);
        for (const TypeInfo* type : registry.sorted) {
            ListMembers(*type);
            registry.byName.emplace(type->name, type);
            // Also classes of different sources that only these can name.
            if (auto [other, isNew] = registry.byRunTimeType.emplace(type->runTimeType, type); !isNew)
                throw InvalidOperationError("The classes of " + other->second->name + " and " + type->name +
                                            " have the same name in C++: one of them wants another.");
        }
        return registry;
    }

    static void ListMembers(const TypeInfo& type) {
        std::vector<const Member*>& all = type.allMembers;
        all.clear();
        for (const TypeInfo* each = &type; each; each = each->base) {
            std::size_t ofSubclasses = all.size();
            for (const Member& member : each->members) all.push_back(&member);
            // Own members a, b and a base's c stand as a, b, c; rotating by 2 gives c, a, b.
            std::rotate(all.begin(), all.begin() + std::ptrdiff_t(ofSubclasses), all.end());
        }
    }
};

TypeInfo::TypeInfo(std::string_view fullName, const TypeInfo* base, const std::type_info& runTimeType)
    : base(base), runTimeType(runTimeType) {
    std::size_t colons = fullName.rfind("::");
    name = colons == std::string_view::npos ? fullName : fullName.substr(colons + 2);
    space = colons == std::string_view::npos ? "" : fullName.substr(0, colons);
    // Type's constructor fills the members only after this. A lookup in between would list none of
    // them, and the count would not prompt another build.
    Registered().push_back(this);
}

bool TypeInfo::Is(const TypeInfo& other) const {
    for (const TypeInfo* type = this; type; type = type->base)
        if (type == &other) return true;
    return false;
}

const std::vector<const Member*>& TypeInfo::AllMembers() const {
    TypeRegistry::Get();
    return allMembers;
}

bool TypeInfo::TryCallInstance() const {
    if (callInstance) callInstance();
    return callInstance;
}

const Member* TypeInfo::TryFindMember(std::string_view memberName) const {
    for (const TypeInfo* type = this; type; type = type->base)
        for (const Member& member : type->members)
            if (member.IsCalled(memberName)) return &member;
    return nullptr;
}

void* TypeInfo::CreateInstance() const {
    if (!create) throw InvalidOperationError("No " + name + " can be made: the class is abstract.");
    return create();
}

std::shared_ptr<void> TypeInfo::CreateShared() const {
    // Asked before the instance is made, as nobody would own it after the throw.
    if (!share) throw InvalidOperationError("A " + name + " cannot be shared.");
    return share(CreateInstance());
}

// The nearest class with an order decides, and an explicit 0 counts as one; without any it is 0.
int TypeInfo::Order() const { return order ? *order : base ? base->Order() : 0; }

// Bases go first, so a hook finds their part already prepared. All get the same pointer, which
// CheckFirstBase makes possible.
void TypeInfo::RunBeforeSave(void* instance) const {
    if (base) base->RunBeforeSave(instance);
    if (beforeSave) beforeSave(instance);
}

void TypeInfo::RunAfterLoad(void* instance) const {
    if (base) base->RunAfterLoad(instance);
    if (afterLoad) afterLoad(instance);
}

// With "Thing" and "Zelk::Thing" described, "Thing" finds the first. With only "A::Thing" and
// "B::Thing" it finds null. A namespace must be given whole, and "::Thing" asks for the class
// outside them.
const TypeInfo* TypeInfo::TryFind(std::string_view typeName) {
    std::size_t colons = typeName.rfind("::");
    std::string_view plain = colons == std::string_view::npos ? typeName : typeName.substr(colons + 2);
    const TypeInfo* found = nullptr;
    auto [first, last] = TypeRegistry::Get().byName.equal_range(plain);
    for (auto it = first; it != last; ++it) {
        if (colons != std::string_view::npos && it->second->space != typeName.substr(0, colons)) continue;
        // Sorted by namespace, and without one "Thing" is the whole name.
        if (found) return found->space.empty() && !it->second->space.empty() ? found : nullptr;
        found = it->second;
    }
    return found;
}

const TypeInfo* TypeInfo::TryFind(const std::type_info& runTimeType) {
    const auto& types = TypeRegistry::Get().byRunTimeType;
    auto it = types.find(runTimeType);
    return it == types.end() ? nullptr : it->second;
}

const std::vector<const TypeInfo*>& TypeInfo::All() { return TypeRegistry::Get().sorted; }

// Hooks and member offsets of a base are applied to the derived object's address unchanged, so a
// base further in would have the wrong memory read and written.
void Detail::CheckFirstBase(bool isFirst, std::string_view name) {
    if (isFirst) return;
    std::fprintf(stderr, "%s: the described base must be the first base class.\n", std::string(name).c_str());
    std::abort();
}

}  // namespace Engine
