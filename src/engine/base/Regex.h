#pragma once

#include <memory>
#include <string_view>

namespace Engine {

/// A regular expression in Perl's syntax, compiled once, for UTF-8 texts. "." also stands for a line end.
/// Copies share what was compiled. May be used on any thread.
class Regex {
public:
    /// Throws an ArgumentError when the expression is malformed.
    explicit Regex(std::string_view expression);

    /// Anywhere in the text, unless the expression is anchored.
    bool IsFoundIn(std::string_view text) const;

private:
    std::shared_ptr<const void> code;
};

}  // namespace Engine
