#pragma once

#include "Model.h"
#include "Part.h"

namespace ModelTool {

/// The files that models are made of: recipes (.yaml) and models of other programs (.gltf, .glb). Those in
/// the folder itself are models; those in folders below it are only parts of others.
class Sources {
public:
    explicit Sources(std::string folder);

    const std::string& Folder() const { return folder; }
    const Paints& GetPaints() const { return paints; }

    /// The file of a part, by its path without the ending; empty when there is none.
    std::string FindFile(const std::string& name) const;
    /// Reads a file below the folder. Throws an IoError.
    std::string Open(const std::string& file) const;

    /// Changes whenever the model's file, or any file that it uses, does.
    std::string GetMark(const std::string& file) const;

private:
    void CollectFiles(const std::string& file, std::set<std::string>& files) const;

    std::string folder;
    /// Of the tool and the paints.
    std::string commonMark;
    Paints paints;
};

/// Makes a model from a recipe or from a file of another program, ready but for the baking.
/// Throws a FormatError with file and line.
Model MakeModel(const Sources& sources, const std::string& file);

/// A model of another program as one shape, reduced for the distance. Nodes of these names stay parts of
/// their own, as do points without a mesh. With `tells`, prints what could not be taken over as it is.
Model ReadForeign(const Sources& sources, const std::string& file, const std::vector<std::string>& kept,
                  bool tells = true);

}  // namespace ModelTool
