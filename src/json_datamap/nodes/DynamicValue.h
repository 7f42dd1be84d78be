#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "json_datamap/maps/IDataMapValue.h"

namespace Zelk::Flags {

/// A value that code decides while the game runs: that of the first enabled contract, or none.
class DynamicValue final : public IDataMapReadableValue {
public:
    static const Type<DynamicValue> type;

    /// Counts once it is enabled, until it is disposed.
    std::shared_ptr<ControlToken<AnyValue>> Contract(AnyValue value) {
        return set.Register(std::move(value));
    }
    void Dispose() override { set.Dispose(); }

private:
    AnyValue GetValueImpl(const Target&, int) override { return set.Enabled() ? set.Params() : AnyValue(); }
    /// Tells when the contracts begin and end, but only those who ask while there is one.
    Observable<DataMapValue> OnChangedImpl(const Target& target, int) override {
        return set.Enabled() ? AtEach(set.OnEnabled(), target) : Observable<DataMapValue>();
    }

    ControlTokenTable<AnyValue> set;
};

}  // namespace Zelk::Flags
