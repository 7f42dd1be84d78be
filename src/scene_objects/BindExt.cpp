/*
 * Fills the marked members of a holder with the scene objects or components that their marks name
 * by path. BindMembers takes the members in turn, finds the target of each marked one and writes
 * it through Member::Copy; with nestCall it goes on into the component found. Once the members are
 * done, the holder's InitializeBinded is called, unless BindMark already lists its exact type.
 */
#include "scene_objects/BindExt.h"

#include "engine/base/Errors.h"
#include "scene_objects/FindObjects.h"

namespace Zelk {
namespace {

Ref<Object> FindMember(const Member& member, const Bind& mark, const Ref<SceneObject>& object) {
    const TypeInfo* type = member.GetValueType().described();
    if (type == &SceneObject::type) return Find(object, mark.path, mark.oldnames);
    if (!type || !type->Is(Component::type))
        throw InvalidOperationError("'" + member.Name() + "' is no scene object and no component.");
    if (mark.noaddcomponent) return Find(object, *type, mark.path, mark.oldnames);
    return RequireComponent(Find(object, mark.path, mark.oldnames), *type);
}

void BindMember(const Member& member, const Bind& mark, void* holder, const Ref<SceneObject>& object,
                BindOptions options) {
    // Copying a member onto itself shows what it refers to, and lets something else take its place.
    Ref<Object> present;
    if (!options.overwrite)
        member.Copy(holder, holder, [&](const Ref<Object>& reference) { return present = reference; });
    // A member that already refers to something keeps it, and nestCall does not go into it either.
    if (present) return;
    Ref<Object> found = FindMember(member, mark, object);
    member.Copy(holder, holder, [&](const Ref<Object>&) { return found; });
    if (auto* component = dynamic_cast<Component*>(found.Get()); component && options.nestCall)
        BindPropertiesAnyType(component, options);
}

}  // namespace

void Detail::BindMembers(const TypeInfo& members, const TypeInfo& exact, void* holder,
                         const Ref<SceneObject>& object, BindOptions options) {
    for (const Member* member : members.AllMembers()) {
        const Bind* mark = member->TryGetBind();
        if (!mark) continue;
        try {
            BindMember(*member, *mark, holder, object, options);
        } catch (const Error&) {
            // An optional mark also swallows an Error from binding the members of a nested
            // component.
            if (!mark->optional) throw;
        }
    }
    // The check also marks the type, so it waits until the members are bound: an error thrown
    // above leaves the type unmarked.
    if (!RequireComponent<BindMark>(object)->CheckNoMarked(exact)) return;
    const Member* initialize = exact.TryFindMember("InitializeBinded");
    if (initialize && initialize->IsMethod()) initialize->Call(holder);
}

const TypeInfo& Detail::ExactType(const std::type_info& runTimeType, const TypeInfo& known) {
    const TypeInfo* exact = TypeInfo::TryFind(runTimeType);
    return exact ? *exact : known;
}

void BindPropertiesAnyType(const Ref<Component>& component, BindOptions options) {
    const TypeInfo& type = component->GetType();
    Detail::BindMembers(type, type, component.Get(), component->GetSceneObject(), options);
}

const Type<BindMark> BindMark::type{"Zelk::BindMark", Component::type};

// Tests and marks in one step: the first call for a type answers true, the next false.
bool BindMark::CheckNoMarked(const TypeInfo& holder) {
    if (std::ranges::find(Marked, &holder) != Marked.end()) return false;
    Marked.push_back(&holder);
    return true;
}

}  // namespace Zelk
