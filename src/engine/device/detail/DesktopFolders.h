#pragma once

#include <string>
#include <string_view>

namespace Engine::Detail {

/// The folders of a Linux desktop, by the XDG rules. Without HOME, the home folder is that of the account.

/// "XDG_DATA_HOME" and ".local/share", for example: what the variable says, or the folder below the home
/// folder.
std::string FindBaseFolder(const char* variable, std::string_view belowHome);
/// A folder that the player sees: "PICTURES" or "VIDEOS".
std::string FindUserFolder(std::string_view kind, std::string_view belowHome);

/// Whether a program of that name can be started.
bool HasProgram(std::string_view name);

/// Copies a file into a folder, which is made if need be. A taken name gets a number: "train (2).png".
/// Throws an IoError. Answers with the copy's path; if `isFlushed`, when the copy has reached the disk.
std::string CopyInto(const std::string& folder, const std::string& file, bool isFlushed);

}  // namespace Engine::Detail
