#include "zelk/json_datamap/nodes/Conditions.h"

#include <compare>

#include "zelk/json_datamap/maps/DynamicDataMap.h"

namespace Zelk::Flags {
namespace {

using Operation = Compare::Operation;

bool Is(std::partial_ordering order, Operation operation) {
    switch (operation) {
        case Operation::EQ:
            return order == 0;
        case Operation::NE:
            return order != 0;
        case Operation::LT:
            return order < 0;
        case Operation::GT:
            return order > 0;
        case Operation::LE:
            return order <= 0;
        case Operation::GE:
            return order >= 0;
        default:
            return false;
    }
}

bool IsWhole(const AnyValue& value) {
    return value.ValueType() == AnyValueType::Int || value.ValueType() == AnyValueType::Long;
}

}  // namespace

const Type<Ref> Ref::type{"Zelk::Flags::Ref", IDataMapReadableValue::type, {{"flag", &Ref::flag}}};
const Type<Compare> Compare::type{"Zelk::Flags::Compare",
                                  IDataMapReadableValue::type,
                                  {{"flag", &Compare::flag},
                                   {"operation", &Compare::operation},
                                   {"criteriaValue", &Compare::criteriaValue}}};
const Type<And> And::type{"Zelk::Flags::And", IDataMapReadableValue::type, {{"flags", &And::flags}}};
const Type<Or> Or::type{"Zelk::Flags::Or", IDataMapReadableValue::type, {{"flags", &Or::flags}}};

AnyValue Ref::GetValueImpl(const Target& target, int depth) {
    return DynamicDataMap::Find(target, flag).GetValue(depth + 1);
}

Observable<DataMapValue> Ref::OnChangedImpl(const Target& target, int depth) {
    return AtEach(DynamicDataMap::Find(target, flag).OnChanged(depth + 1), target);
}

bool Compare::Eval(const Target& target, int depth) {
    AnyValue left = DataMapValue{target, criteriaValue}.GetValue(depth);
    AnyValueType kind = left.ValueType();
    if (kind < AnyValueType::Bool || kind > AnyValueType::String) return false;
    AnyValue right = DynamicDataMap::Find(target, flag).GetValue(depth + 1);

    bool isEquality = operation == Operation::EQ || operation == Operation::NE;
    if (kind == AnyValueType::String) return Is(left.ToString() <=> right.ToString(), operation);
    // Flags have no order: there they count as 0.
    if (kind == AnyValueType::Bool && isEquality) return Is(left.ToBool() <=> right.ToBool(), operation);
    if (IsWhole(left) && IsWhole(right)) return Is(left.ToLong() <=> right.ToLong(), operation);
    return Is(left.ToDouble() <=> right.ToDouble(), operation);
}

Observable<DataMapValue> Compare::OnChangedImpl(const Target& target, int depth) {
    return AtEach(Merge(DynamicDataMap::Find(target, flag).OnChanged(depth + 1),
                        DataMapValue{target, criteriaValue}.OnChanged(depth)),
                  target);
}

void Compare::GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const {
    if (criteriaValue) visit(*criteriaValue);
}

void Compare::Dispose() {
    if (criteriaValue) criteriaValue->Dispose();
}

bool Combination::HasAny(bool decisive, const Target& target, int depth) const {
    for (const auto& node : flags)
        if (node && node->GetValue(target, depth).ToBool() == decisive) return true;
    return false;
}

Observable<DataMapValue> Combination::OnChangedImpl(const Target& target, int depth) {
    Observable<DataMapValue> changes;
    for (const auto& node : flags)
        if (node) changes = Merge(changes, node->OnChanged(target, depth));
    return AtEach(changes, target);
}

void Combination::GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const {
    for (const auto& node : flags)
        if (node) visit(*node);
}

void Combination::Dispose() {
    for (const auto& node : flags)
        if (node) node->Dispose();
}

}  // namespace Zelk::Flags
