#pragma once

#include "engine/base/Type.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

/// A class says in its description which objects and components it needs, by their paths (FindObjects.h):
///
///     const Type<NameDialog> NameDialog::type{"NameDialog", Component::type, {
///         {"title", &NameDialog::title, Bind{"%Title"}},                  // Ref<Text>
///         {"ok", &NameDialog::ok, Bind{"%Buttons%Ok"}},                   // Ref<Button>
///         {"help", &NameDialog::help, Bind{.path = "%Help", .optional = true}},
///         {"InitializeBinded", &NameDialog::InitializeBinded},
///     }};
///
/// and has them all found with `BindProperties(this)`. A component that the found object lacks is added; the
/// log tells when that stands beside a control or graphic of another kind. A path that leads nowhere fails
/// with the member's name in the log, and then nothing more is bound.
///
/// At the end its method `InitializeBinded`, if it describes one, is called: once for each object and class,
/// however often they are bound.
struct BindOptions {
    /// Binds the found components' own members, too.
    bool nestCall = false;
    /// False keeps members that refer to something that exists.
    bool overwrite = true;
};

namespace Detail {
void BindMembers(const TypeInfo& members, const TypeInfo& exact, void* holder, const Ref<SceneObject>& object,
                 BindOptions options);
const TypeInfo& ExactType(const std::type_info& runTimeType, const TypeInfo& known);
}  // namespace Detail

/// Binds what the holder's class and its bases describe to objects below this one.
template <class T>
void BindProperties(T* holder, const Ref<SceneObject>& object, BindOptions options = {}) {
    Detail::BindMembers(TypeOf<T>(), Detail::ExactType(typeid(*holder), TypeOf<T>()), holder, object,
                        options);
}
template <std::derived_from<Component> T>
void BindProperties(T* component, BindOptions options = {}) {
    BindProperties(component, component->GetSceneObject(), options);
}
/// The same for all that the component's exact class describes.
void BindPropertiesAnyType(const Ref<Component>& component, BindOptions options = {});

/// Remembers which classes have been bound to its object. Copies begin anew.
class BindMark final : public Component {
public:
    static const Type<BindMark> type;
    /// True the first time.
    bool CheckNoMarked(const TypeInfo& holder);

private:
    std::vector<const TypeInfo*> Marked;
};

}  // namespace Zelk
