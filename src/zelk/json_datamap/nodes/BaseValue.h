#pragma once

#include "engine/ui/Fwd.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"

namespace Zelk::Flags {

/// Base of variables that know more about themselves than their value, which another node holds. Without one
/// they have no value, and setters do nothing.
class BaseValue : public IDataMapWritableValue {
public:
    static const Type<BaseValue> type;

    bool IsPersistent() const override { return baseValue && baseValue->IsPersistent(); }
    void SetBool(bool newValue) override { Base().SetBool(newValue); }
    void SetInt(std::int32_t newValue) override { Base().SetInt(newValue); }
    void SetString(const std::string& newValue) override { Base().SetString(newValue); }
    std::string Serialize() const override { return Base().Serialize(); }
    void Deserialize(const std::string& text) override { Base().Deserialize(text); }
    void GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const override;
    void Dispose() override;

protected:
    BaseValue() = default;
    AnyValue GetValueImpl(const Target& target, int depth) override { return Base(target).GetValue(depth); }
    Observable<DataMapValue> OnChangedImpl(const Target& target, int depth) override {
        return AtEach(Base(target).OnChanged(depth), target);
    }

private:
    DataMapValue Base(const Target& target = nullptr) const { return {target, baseValue}; }

    std::shared_ptr<IDataMapWritableValue> baseValue;  // Saved.
};

/// Something that the player finds in an escape game, with what is shown of it.
class EscapeGameItem final : public BaseValue {
public:
    static const Type<EscapeGameItem> type;

private:
    // Saved, for the game's own screens.
    std::string name;
    Engine::Ref<Sprite> sprite;
    std::string noreactionText;
};

}  // namespace Zelk::Flags
