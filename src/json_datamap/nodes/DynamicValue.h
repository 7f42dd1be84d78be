#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "json_datamap/maps/IDataMapValue.h"

namespace Zelk::Flags {

/// A value that code decides while the game runs: that of the first enabled contract.
class DynamicValue final : public IDataMapReadableValue {
public:
    static const Type<DynamicValue> type;

    /// Counts once it is enabled, until it is disposed.
    std::shared_ptr<ControlToken<AnyValue>> Contract(AnyValue value) {
        return contracts.Register(std::move(value));
    }
    void Dispose() override { contracts.Dispose(); }

private:
    AnyValue GetValueImpl(const Target&, int) override {
        return contracts.Enabled() ? contracts.Params() : AnyValue();
    }
    /// Tells when the contracts begin and end, but only those who ask while there is one.
    Observable<DataMapValue> OnChangedImpl(const Target& target, int) override {
        return contracts.Enabled() ? AtEach(contracts.OnEnabled(), target) : Observable<DataMapValue>();
    }

    ControlTokenTable<AnyValue> contracts;
};

}  // namespace Zelk::Flags
