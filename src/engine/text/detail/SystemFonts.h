#pragma once

#include <string>
#include <vector>

namespace Engine::Detail {

/// Paths of the machine's upright fonts of ordinary weight, Japanese ones first.
std::vector<std::string> ListSystemFonts();

}  // namespace Engine::Detail
