#pragma once

#include <vector>

#include "engine/base/Value.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Methods that a scene file binds to something that happens, by object, component and name:
///
///     +Button: {onClick: Gate.Turntable.Open}
///
/// or a list of such. Any method without parameters that a component's table names will do.
class MethodCalls {
public:
    bool IsEmpty() const { return calls.empty(); }
    /// In their order. Those whose component is gone are passed over; what one throws is logged.
    void Run() const;

private:
    friend struct ValueRules<MethodCalls>;
    struct Call {
        Ref<Component> target;
        const Member* method = nullptr;
    };
    std::vector<Call> calls;
};

template <>
struct ValueRules<MethodCalls> {
    static void Read(MethodCalls& value, const Data& data, ReadContext& context);
    static Data Write(const MethodCalls& value, WriteContext& context);
    static void Copy(MethodCalls& to, const MethodCalls& from, const ReferenceMap& references);
};

}  // namespace Engine
