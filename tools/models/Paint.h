#pragma once

#include <map>
#include <string>

#include "engine/base/Data.h"
#include "engine/math/Color.h"

namespace ModelTool {

using namespace Engine;

/// What a corner of a shape is painted with.
struct Paint {
    Color color;
    /// 1 reflects like glass.
    float gloss = 0.25f;
    /// 1 shines as brightly as its colour; at most 2.
    float glow = 0;
    /// 1 for panes: dark by day, warm rooms at night.
    float window = 0;
};

/// The same paint, lighter or darker.
Paint operator*(Paint paint, float light);

/// The named paints of all recipes, as paints.yaml lists them:
///     brick: C4573D
///     lamp: {colour: FFE7B0, glow: 1.6, gloss: 0}
class Paints {
public:
    Paints() = default;
    explicit Paints(const Data& list);

    /// None when nothing is called so.
    const Paint* TryFind(const std::string& name) const;

private:
    std::map<std::string, Paint, std::less<>> paints;
};

}  // namespace ModelTool
