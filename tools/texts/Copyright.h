#pragma once

#include <string>
#include <string_view>

/// What players can read about a part from outside: its name, where it comes from, whose it is, and under
/// which licences. The file is the "copyright" of its Debian package. What it says of packaging, tests and
/// tools is left out, since the game has none of that in it.
std::string CopyrightText(std::string_view name, std::string_view file);
/// The same from a file that is written freely: what stands there under a heading. Empty when it is not
/// there.
std::string CopyrightTextAfter(std::string_view heading, std::string_view name, std::string_view file);
