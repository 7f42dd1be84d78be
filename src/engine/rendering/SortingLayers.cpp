/*
 * Keeps the layer names in drawing order and numbers them from the place of "Default": in Back,
 * Default, Front, Find gives -1, 0 and 1, and Name adds the place again.
 */
#include "engine/rendering/SortingLayers.h"

#include <algorithm>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

std::vector<std::string> names{std::string(SortingLayers::standard)};

int IndexOf(const std::vector<std::string>& list, std::string_view name) {
    auto found = std::ranges::find(list, name);
    if (found == list.end()) throw ArgumentError("No sorting layer is called '" + std::string(name) + "'.");
    return int(found - list.begin());
}

}  // namespace

int SortingLayers::Find(std::string_view name) { return IndexOf(names, name) - IndexOf(names, standard); }

const std::string& SortingLayers::Name(int layer) {
    static const std::string none;
    int index = layer + IndexOf(names, standard);
    return index >= 0 && index < int(names.size()) ? names[std::size_t(index)] : none;
}

void SortingLayers::SetNames(std::vector<std::string> newNames) {
    // Called only for its exception: a list without "Default" is refused while the old names still
    // stand.
    IndexOf(newNames, standard);
    names = std::move(newNames);
}

}  // namespace Engine
