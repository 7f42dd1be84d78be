/*
 * Parses a description as YAML; for a copy in the program's folder, mistakes name "content/" plus
 * the remaining path.
 */
#include "engine/assets/Description.h"

#include "engine/base/Data.h"

namespace Engine {

Data ReadDescription(const AssetFile& file) {
    static const std::string copies = Assets::FolderOfProgram() + "/";
    bool isCopy = file.path.starts_with(copies);
    return ReadYaml(file.ReadText(), isCopy ? "content/" + file.path.substr(copies.size()) : file.path);
}

}  // namespace Engine
