#pragma once

#include <string>
#include <vector>

#include "Shape.h"

namespace ModelTool {

/// One part of a finished model that has its own pose and may have a name.
struct ModelPart {
    std::string name = {};
    Vector3 position = {};
    Quaternion rotation = {};
    /// Both empty for named points.
    Shape near = {};
    Shape far = {};
    /// Somebody takes it into the hand: it is lit as if nothing else were there.
    bool isPiece = false;

    Matrix4x4 Place() const { return Matrix4x4::Compose(position, rotation, Vector3::One()); }
};

/// What a recipe or a foreign file makes. The first part is the body, without a name.
using Model = std::vector<ModelPart>;

/// Leaves out what nobody can see and bakes how open each corner is, for both levels.
void Bake(Model& model);

/// The model as a glTF 2.0 binary file. `mark` says what it was made of: see HasMark.
std::string WriteGlb(const Model& model, const std::string& mark);
/// Whether a file's first bytes were written by this program, with that mark; an empty one stands for any.
bool HasMark(const std::string& bytes, const std::string& mark);

}  // namespace ModelTool
