#pragma once

#include <functional>
#include <string>

#include "engine/base/Type.h"
#include "zelk/json_datamap/Fwd.h"

namespace Zelk {

/// The name of a flag or variable, in the category that it belongs to.
struct DataMapKey {
    static const Type<DataMapKey> type;

    std::string category;
    std::string name;

    bool operator==(const DataMapKey&) const = default;
};

/// The name of something that belongs to another one, whose key is the category.
struct ItemKey : DataMapKey {
    ItemKey(std::string key, std::string name) : DataMapKey{std::move(key), std::move(name)} {}
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::DataMapKey> {
    std::size_t operator()(const Zelk::DataMapKey& key) const {
        return std::hash<std::string>()(key.category) * 31 + std::hash<std::string>()(key.name);
    }
};
