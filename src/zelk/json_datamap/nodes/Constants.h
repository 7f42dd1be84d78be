#pragma once

#include "zelk/json_datamap/maps/IDataMapValue.h"
#include "zelk/json_datamap/nodes/TriBoolEnum.h"

namespace Zelk::Flags {

// Values that never change. Scene files compare others with them.

template <class T>
class Constant : public IDataMapReadableValue {
protected:
    AnyValue GetValueImpl(const Target&, int) override { return ToAnyValue(value); }

    T value{};  // Saved.
};

class ConstBool final : public Constant<bool> {
public:
    static const Type<ConstBool> type;
};

class ConstTriBool final : public Constant<TriBoolEnum> {
public:
    static const Type<ConstTriBool> type;
};

class ConstInt final : public Constant<std::int32_t> {
public:
    static const Type<ConstInt> type;
};

class ConstFloat final : public Constant<float> {
public:
    static const Type<ConstFloat> type;
};

class ConstString final : public Constant<std::string> {
public:
    static const Type<ConstString> type;
};

/// What code has registered; never part of a file.
class Value final : public Constant<AnyValue> {
public:
    explicit Value(AnyValue registered) { value = std::move(registered); }
};

}  // namespace Zelk::Flags
