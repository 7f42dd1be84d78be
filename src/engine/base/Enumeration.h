#pragma once

#include <initializer_list>
#include <string_view>
#include <utility>

namespace Engine {

/// Gives an enumeration its names, beside its declaration:
///     template <> inline const EnumerationNames<Season> enumerationNames<Season>{{"Spring", Season::Spring},
///     ...};
template <class E>
struct EnumerationNames {
    std::initializer_list<std::pair<std::string_view, E>> names;
};
template <class E>
inline const EnumerationNames<E> enumerationNames{};

}  // namespace Engine
