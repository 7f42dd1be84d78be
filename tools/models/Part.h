#pragma once

#include <set>

#include "Kit.h"

namespace ModelTool {

/// What a recipe says about one part. Words are read by those who know them; a word that nobody asked for
/// is a mistake of the recipe, as is one of the wrong kind, and fails with file and line.
class Part {
public:
    /// Other names for paints, as the recipe gives them.
    using Aliases = std::map<std::string, std::string, std::less<>>;

    Part(const Kit& kit, const Data& words, const Aliases& aliases)
        : kit(kit), words(words), aliases(aliases) {}

    const Data* TryFind(std::string_view word) const;
    bool Has(std::string_view word) const { return TryFind(word) != nullptr; }

    float Number(std::string_view word, float otherwise) const;
    int Count(std::string_view word, int otherwise) const;
    bool Flag(std::string_view word, bool otherwise) const;
    std::string Text(std::string_view word, const std::string& otherwise) const;
    Vector3 Vector(std::string_view word, Vector3 otherwise) const;
    std::vector<float> Numbers(std::string_view word, std::size_t least) const;
    /// Lists of x and y.
    std::vector<Vector2> Points(std::string_view word, std::size_t least) const;

    Paint GetPaint(std::string_view word, const std::string& otherwise) const;
    /// One or several; at least one.
    std::vector<Paint> GetPaints(std::string_view word, const std::string& otherwise) const;

    /// Points on the ground as [x, z] or [x, y, z]; {curve: [[x, z], [x, z]]} between two of them bends the
    /// way like a Bezier curve.
    Path GetPath(std::string_view word, bool isClosed) const;

    /// Fails when a word is left that nobody read.
    void CheckWords() const;
    [[noreturn]] void Fail(std::string_view what) const { words.Fail(what); }

    const Kit& kit;

private:
    Paint ReadPaint(const Data& data) const;

    const Data& words;
    const Aliases& aliases;
    mutable std::set<std::string, std::less<>> known;
};

/// Finite, or else a mistake of the recipe.
float ReadNumber(const Data& data);
std::vector<float> ReadNumbers(const Data& data, std::size_t least, std::size_t most);

}  // namespace ModelTool
