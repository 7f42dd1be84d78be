#pragma once

#include <memory>
#include <vector>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Base of marks for functions. Code that asks for a mark gets all functions with it:
///
///     struct BeforeExport : GlobalCallbackAttribute {};
///     static const GlobalCallbackMark checkNames(&CheckNames, BeforeExport());
///
///     for (const auto& callback : TypeUtil::GetAllGlobalCallbacks<BeforeExport>()) callback.minfo();
struct GlobalCallbackAttribute {
    virtual ~GlobalCallbackAttribute() = default;
};

template <class Attribute = GlobalCallbackAttribute>
struct GlobalCallback {
    void (*minfo)();
    std::shared_ptr<const Attribute> attr;
};

/// Marks a function: a variable of static life, in the function's source.
class GlobalCallbackMark {
public:
    template <class Attribute>
    GlobalCallbackMark(void (*function)(), Attribute attribute) {
        All().push_back({function, std::make_shared<const Attribute>(std::move(attribute))});
    }

    static std::vector<GlobalCallback<>>& All();
};

namespace TypeUtil {

/// Those with the mark or one derived from it, in no order.
template <class Attribute = GlobalCallbackAttribute>
std::vector<GlobalCallback<Attribute>> GetAllGlobalCallbacks() {
    std::vector<GlobalCallback<Attribute>> found;
    for (const GlobalCallback<>& each : GlobalCallbackMark::All())
        if (auto attribute = std::dynamic_pointer_cast<const Attribute>(each.attr))
            found.push_back({each.minfo, attribute});
    return found;
}

}  // namespace TypeUtil

}  // namespace Zelk
