#pragma once

#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A value that code attaches to a scene object, for other code to read.
template <class T>
class ListParamGameObject final : public Component {
public:
    static const Type<ListParamGameObject> type;
    T param{};
};

template <class T>
const Type<ListParamGameObject<T>> ListParamGameObject<T>::type{"Zelk::ListParamGameObject", Component::type};

/// T's default when the object has no such value.
template <class T>
T& GetListParam(const Ref<SceneObject>& object) {
    using Holder = ListParamGameObject<T>;
    Ref<Holder> holder = object->TryGetComponent<Holder>();
    return (holder ? holder : object->AddComponent<Holder>())->param;
}
template <class T>
void SetListParam(const Ref<SceneObject>& object, T param) {
    GetListParam<T>(object) = std::move(param);
}

}  // namespace Zelk
