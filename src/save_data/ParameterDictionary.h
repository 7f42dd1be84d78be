#pragma once

#include <any>
#include <typeindex>
#include <unordered_map>

namespace Zelk {

/// What those who share something hand to each other: one value of each type.
///
///     Params().Set(InteriorView::Param{train});
///     if (const auto* param = Params().Get<InteriorView::Param>()) Follow(param->train);
class ParameterDictionary {
public:
    /// None when nobody has set one. Good until it is set again.
    template <class T>
    const T* Get() const {
        auto found = typeDict.find(typeid(T));
        return found == typeDict.end() ? nullptr : std::any_cast<T>(&found->second);
    }
    template <class T>
    void Set(T value) {
        typeDict[typeid(T)] = std::move(value);
    }

private:
    std::unordered_map<std::type_index, std::any> typeDict;
};

}  // namespace Zelk
