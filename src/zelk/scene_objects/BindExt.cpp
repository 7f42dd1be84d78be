/*
 * Walks the members that a type describes, finds a scene object or component for each one with a
 * Bind, and writes it into the holder. BindMembers drives the walk: for each marked member
 * BindMember decides whether a search is needed, and FindMember turns the path into an object or
 * component. With nestCall a found component goes through the same walk by way of
 * BindPropertiesAnyType. A BindMark on the object remembers which types got through, and so
 * decides whether InitializeBinded is called.
 */
#include "zelk/scene_objects/BindExt.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/scene_objects/FindObjects.h"

namespace Zelk {
namespace {

/// For the log: "NameDialog.title".
std::string NameOf(const TypeInfo& holder, const Member& member) {
    return holder.Name() + "." + member.Name();
}

/// A missing component is added. On an object that has another control or graphic instead, that is hardly
/// what the class or the scene means.
Ref<Component> RequireMember(const TypeInfo& holder, const Member& member, const Ref<SceneObject>& object,
                             const TypeInfo& type) {
    if (Ref<Component> present = object->TryGetComponent(type)) return present;
    // A wanted control is compared with controls only, and a wanted graphic with graphics only, so
    // a control added beside a plain graphic logs nothing.
    for (const TypeInfo* kind :
         {static_cast<const TypeInfo*>(&Selectable::type), static_cast<const TypeInfo*>(&Graphic::type)}) {
        Ref<Component> other = type.Is(*kind) ? object->TryGetComponent(*kind) : nullptr;
        if (other)
            Log::Error(NameOf(holder, member) + ": " + object->NameInLog() + " has a " +
                       other->GetType().Name() + " and got a " + type.Name() + " beside it");
    }
    return RequireComponent(object, type);
}

Ref<Object> FindMember(const TypeInfo& holder, const Member& member, const Bind& mark,
                       const Ref<SceneObject>& object) {
    const TypeInfo* type = member.GetValueType().described();
    if (type == &SceneObject::type) return Find(object, mark.path, mark.oldnames);
    if (!type || !type->Is(Component::type))
        throw InvalidOperationError("'" + member.Name() + "' is no scene object and no component.");
    // Searches every match for one that has the component. The line below instead settles on the
    // first object and adds to it, even if a later match has the component already.
    if (mark.noaddcomponent) return Find(object, *type, mark.path, mark.oldnames);
    return RequireMember(holder, member, Find(object, mark.path, mark.oldnames), *type);
}

void BindMember(const TypeInfo& type, const Member& member, const Bind& mark, void* holder,
                const Ref<SceneObject>& object, BindOptions options) {
    // Copying a member onto itself shows what it refers to, and lets something else take its place.
    Ref<Object> present;
    if (!options.overwrite)
        member.Copy(holder, holder, [&](const Ref<Object>& reference) { return present = reference; });
    // A kept member ends here, so nestCall does not reach into its component either.
    if (present) return;
    Ref<Object> found;
    try {
        found = FindMember(type, member, mark, object);
    } catch (const Error&) {
        if (!mark.optional) Log::Error(NameOf(type, member) + " cannot be bound to '" + mark.path + "'");
        throw;
    }
    // Written only after the search succeeded; a failed one leaves the old value in place.
    member.Copy(holder, holder, [&](const Ref<Object>&) { return found; });
    if (auto* component = dynamic_cast<Component*>(found.Get()); component && options.nestCall)
        BindPropertiesAnyType(component, options);
}

}  // namespace

// The walk covers what `members` describes, the type the caller knows, while the log, the mark and
// InitializeBinded go by `exact`.
void Detail::BindMembers(const TypeInfo& members, const TypeInfo& exact, void* holder,
                         const Ref<SceneObject>& object, BindOptions options) {
    for (const Member* member : members.AllMembers()) {
        const Bind* mark = member->TryGetBind();
        if (!mark) continue;
        try {
            BindMember(exact, *member, *mark, holder, object, options);
        } catch (const Error&) {
            // This also swallows an error from binding the found component's own members; the
            // member itself is set by then.
            if (!mark->optional) throw;
        }
    }
    // Marked after the loop, so a pass that threw leaves the type unmarked and a later complete
    // one still calls InitializeBinded.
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

bool BindMark::CheckNoMarked(const TypeInfo& holder) {
    if (std::ranges::find(Marked, &holder) != Marked.end()) return false;
    Marked.push_back(&holder);
    return true;
}

}  // namespace Zelk
