#pragma once

#include <string>

/// Readings over words: `<r=えき>駅</r>`, or with quotes around the reading.
namespace Zelk::GlyphorRubyUtil {

/// Leaves the words. Tags that do not stand on one line together stay.
std::string RemoveRubyTag(std::string text);

}  // namespace Zelk::GlyphorRubyUtil
