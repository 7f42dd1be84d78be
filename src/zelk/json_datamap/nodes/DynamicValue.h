#pragma once

#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"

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
        return contracts.EnabledCount() > 0 ? contracts.Params() : AnyValue();
    }
    Observable<DataMapValue> OnChangedImpl(const Target& target, int) override {
        return AtEach(Merge(contracts.OnAnyTokenChanged(), contracts.OnParams().Skip(1).Events()), target);
    }

    ControlTokenTable<AnyValue> contracts;
};

}  // namespace Zelk::Flags
