#pragma once

#include <string>
#include <string_view>

/// Texts by their ids, in the language of this moment, for code that puts them together itself. TextUtil.h
/// has the same with another text to fall back on.
namespace Zelk::ZelkTextExt {

/// The id itself when there is no such text.
std::string Localized(std::string_view id);
/// Of the prefix and the id together; the id alone when there is none: `Localized(reason, "text/")`.
std::string Localized(std::string_view id, std::string_view prefix);

}  // namespace Zelk::ZelkTextExt
