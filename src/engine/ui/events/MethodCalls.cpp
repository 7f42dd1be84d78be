#include "engine/ui/events/MethodCalls.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/Guard.h"

namespace Engine {

void MethodCalls::Run() const {
    for (const Call& call : std::vector(calls))
        if (call.target)
            Detail::Guard(*call.target, call.method->Name().c_str(),
                          [&] { call.method->Call(call.target.Get()); });
}

void ValueRules<MethodCalls>::Read(MethodCalls& value, const Data& data, ReadContext& context) {
    std::vector<MethodCalls::Call> calls;
    auto read = [&](const Data& entry) {
        // Names of objects may have dots themselves.
        const std::string& text = entry.AsText();
        std::size_t beforeMethod = text.rfind('.');
        std::size_t beforeType = beforeMethod == std::string::npos || beforeMethod == 0
                                     ? std::string::npos
                                     : text.rfind('.', beforeMethod - 1);
        if (beforeType == std::string::npos) entry.Fail("'Object.Component.Method' is wanted here");
        Data path = Data::Text(text.substr(0, beforeType));
        path.SetPlace(entry, entry.Line());
        Ref<Object> found = context.FindReference(path, TypeOf<SceneObject>());
        auto* object = dynamic_cast<SceneObject*>(found.Get());
        std::string typeName = text.substr(beforeType + 1, beforeMethod - beforeType - 1);
        const TypeInfo* type = TypeInfo::TryFind(typeName);
        Ref<Component> target = object && type ? object->TryGetComponent(*type) : nullptr;
        if (!target) entry.Fail("'" + path.AsText() + "' has no " + typeName);
        const Member* method = target->GetType().TryFindMember(text.substr(beforeMethod + 1));
        if (!method || !method->IsMethod())
            entry.Fail("a " + typeName + " has no method '" + text.substr(beforeMethod + 1) + "'");
        calls.push_back({target, method});
    };
    if (data.IsList())
        for (const Data& entry : data.Items()) read(entry);
    else if (!data.IsNone())
        read(data);
    value.calls = std::move(calls);
}

Data ValueRules<MethodCalls>::Write(const MethodCalls& value, WriteContext&) {
    Data list = Data::List();
    for (const MethodCalls::Call& call : value.calls)
        if (call.target)
            list.Add(Data::Text(call.target->GetSceneObject()->Name() + "." + call.target->GetType().Name() +
                                "." + call.method->Name()));
    return list;
}

void ValueRules<MethodCalls>::Copy(MethodCalls& to, const MethodCalls& from, const ReferenceMap& references) {
    to.calls = from.calls;
    if (!references) return;
    for (MethodCalls::Call& call : to.calls)
        call.target = Ref<Component>(dynamic_cast<Component*>(references(call.target).Get()));
}

}  // namespace Engine
