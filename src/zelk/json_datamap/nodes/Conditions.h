#pragma once

#include "zelk/json_datamap/maps/DataMapKey.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"
#include "zelk/save_data/values/SerializableHashSet.h"

namespace Zelk::Flags {

/// The value of another key, as seen from where this node is.
class Ref final : public IDataMapReadableValue {
public:
    static const Type<Ref> type;
    void GetFlags(const Function<void(const DataMapKey&)>& visit) const override { visit(flag); }

private:
    AnyValue GetValueImpl(const Target& target, int depth) override;
    Observable<DataMapValue> OnChangedImpl(const Target& target, int depth) override;

    DataMapKey flag;  // Saved.
};

/// Compares a fixed value, on the left, with that of a key, on the right: with LT and 5 it is true for a key
/// that holds 7. The kind of the left one decides how; without one that can be compared it is false.
class Compare final : public IDataMapReadableValue {
public:
    static const Type<Compare> type;
    enum class Operation : std::int32_t { EQ, NE, LT, GT, LE, GE };

    bool Eval(const Target& target, int depth);
    void GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const override;
    void GetFlags(const Function<void(const DataMapKey&)>& visit) const override { visit(flag); }
    void Dispose() override;

private:
    AnyValue GetValueImpl(const Target& target, int depth) override { return Eval(target, depth); }
    Observable<DataMapValue> OnChangedImpl(const Target& target, int depth) override;

    // Saved.
    DataMapKey flag;
    Operation operation = Operation::EQ;
    std::shared_ptr<IDataMapReadableValue> criteriaValue;
};

/// Several conditions in one. Only a flag that is set counts as true.
class Combination : public IDataMapReadableValue {
public:
    void GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const override;
    void Dispose() override;

protected:
    /// Asks one after the other; the first that gives `decisive` decides.
    bool HasAny(bool decisive, const Target& target, int depth) const;
    Observable<DataMapValue> OnChangedImpl(const Target& target, int depth) override;

    SerializableHashSet2<IDataMapReadableValue> flags;  // Saved.
};

/// True when all are, and without any.
class And final : public Combination {
public:
    static const Type<And> type;

private:
    AnyValue GetValueImpl(const Target& target, int depth) override { return !HasAny(false, target, depth); }
};

/// False when all are, and without any.
class Or final : public Combination {
public:
    static const Type<Or> type;

private:
    AnyValue GetValueImpl(const Target& target, int depth) override { return HasAny(true, target, depth); }
};

}  // namespace Zelk::Flags

template <>
inline const Engine::EnumerationNames<Zelk::Flags::Compare::Operation>
    Engine::enumerationNames<Zelk::Flags::Compare::Operation>{{{"EQ", Zelk::Flags::Compare::Operation::EQ},
                                                               {"NE", Zelk::Flags::Compare::Operation::NE},
                                                               {"LT", Zelk::Flags::Compare::Operation::LT},
                                                               {"GT", Zelk::Flags::Compare::Operation::GT},
                                                               {"LE", Zelk::Flags::Compare::Operation::LE},
                                                               {"GE", Zelk::Flags::Compare::Operation::GE}}};
