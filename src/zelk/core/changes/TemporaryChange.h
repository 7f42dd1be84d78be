#pragma once

#include <functional>
#include <utility>

#include "engine/base/Function.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Writes a remembered value back at the end of the scope, also when an error ends it. Changes that were made
/// later are taken back first.
///
///     TemporaryChange settings(camera, &Camera::Settings, &Camera::SetSettings);
///     camera->targetTexture = photo;
class [[nodiscard]] TemporaryChange {
public:
    /// Remembers what the getter returns now, which may also be a data member.
    template <class Owner, class Getter, class Setter>
    TemporaryChange(Owner owner, Getter getter, Setter setter) {
        auto value = std::invoke(getter, *owner);
        restore = [=] { std::invoke(setter, *owner, value); };
    }
    template <class T, class Setter>
    TemporaryChange(T value, Setter setter)
        : restore([value = std::move(value), setter = std::move(setter)] { setter(value); }) {}
    TemporaryChange(const TemporaryChange&) = delete;
    /// An error of the setter is logged: its owner may be gone by now.
    ~TemporaryChange();

private:
    Function<void()> restore;
};

}  // namespace Zelk
