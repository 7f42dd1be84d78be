#pragma once

#include <string>
#include <string_view>

#include "scene_objects/ObjectOrComponent.h"

/// Puts texts on objects that have a Text.
namespace Zelk::TextUtil {

/// As it stands here.
void SetText(const ObjectOrComponent& object, std::string_view text);
/// The text with that id, now and after each change of language. The id itself when there is no such text.
void SetTextLocalized(const ObjectOrComponent& object, std::string_view id);
/// As it stands here, in lines that end between words.
void SetTextSegment(const ObjectOrComponent& object, std::string_view text);

/// In the language of this moment. Without a fallback, a missing text is its id.
std::string Localized(std::string_view id);
std::string Localized(std::string_view id, std::string_view fallback);

}  // namespace Zelk::TextUtil
