#include "zelk/ui/texts/ZelkTextExt.h"

#include "zelk/ui/texts/TextManager.h"

namespace Zelk {

std::string ZelkTextExt::Localized(std::string_view id) { return TextManager::Instance()->GetText(id); }
std::string ZelkTextExt::Localized(std::string_view id, std::string_view prefix) {
    return TextManager::Instance()->GetText(std::string(prefix) + std::string(id), id);
}

}  // namespace Zelk
