/*
 * Keeps the layer names in a list whose index is the number of the layer, and turns names into
 * numbers and bit masks.
 */
#include "engine/scene/Layers.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

std::vector<std::string> names{"Default"};
unsigned version = 1;

}  // namespace

int Layers::TryFind(std::string_view name) {
    auto found = std::ranges::find(names, name);
    // An empty name finds nothing, even if the list has unnamed layers. Of equal names the first
    // counts.
    return found == names.end() || name.empty() ? -1 : int(found - names.begin());
}

const std::string& Layers::Name(int layer) {
    // Static, so that the returned reference outlives the call.
    static const std::string none;
    return layer >= 0 && layer < int(names.size()) ? names[std::size_t(layer)] : none;
}

unsigned Layers::Mask(std::initializer_list<std::string_view> wanted) {
    // Layers 0 and 3 give 1 + 8 = 9.
    unsigned mask = 0;
    for (std::string_view name : wanted) {
        int layer = TryFind(name);
        if (layer < 0)
            Log::Error("No layer is called '" + std::string(name) + "'.");
        else
            mask |= 1u << layer;
    }
    return mask;
}

void Layers::SetNames(std::vector<std::string> newNames) {
    // Checked before the move, so a refused list leaves names and version as they were.
    if (newNames.size() > count) throw ArgumentError("Layers::SetNames: there can be 32 layers.");
    names = std::move(newNames);
    version++;
}

unsigned Layers::Version() { return version; }

}  // namespace Engine
