#include "Recipe.h"

#include <algorithm>

#include "Parts.h"
#include "engine/math/Shapes.h"

namespace ModelTool {
namespace {

constexpr int deepest = 10;
constexpr int mostCopies = 5000;
// Parts without a lamp that are not missed from afar, in metres.
constexpr float smallest = 0.42f;

/// How often and where a part stands: what every part's line may say beside its own words.
class Placement {
public:
    explicit Placement(const Part& part)
        : at(part.Vector("at", {})), scale(part.Number("scale", 1)), name(part.Text("name", "")) {
        if (const Data* turns = part.TryFind("turn")) {
            if (turns->IsList()) {
                std::vector<float> numbers = ReadNumbers(*turns, 3, 3);
                turn = {numbers[0], numbers[1], numbers[2]};
            } else {
                turn.y = ReadNumber(*turns);
            }
        }
        constexpr const char* words[3] = {"repeat", "stack", "rows"};
        for (int axis = 0; axis < 3; axis++) {
            std::vector<float> numbers = part.Numbers(words[axis], 2);
            if (numbers.empty()) continue;
            if (numbers.size() != 2 || numbers[0] < 1 || numbers[0] > 1000)
                part.Fail(std::string("\"") + words[axis] +
                          "\" is how many, and how far from one to the next");
            counts[axis] = int(numbers[0]);
            steps[axis] = numbers[1];
        }
        if (counts[0] * counts[1] * counts[2] > mostCopies) part.Fail("these are too many copies");
        std::string mirror = part.Text("mirror", "");
        if (!mirror.empty() && mirror != "x" && mirror != "z" && mirror != "xz")
            part.Fail("\"mirror\" is x, z or xz");
        mirrorsX = mirror.starts_with('x');
        mirrorsZ = mirror.ends_with('z');
        if (scale <= 0) part.Fail("\"scale\" must be more than 0");
    }

    const std::string& Name() const { return name; }
    float Scale() const { return scale; }

    /// One for each copy. Mirrored ones have a negative scale.
    std::vector<Matrix4x4> Places() const {
        std::vector<Matrix4x4> places;
        for (int x = 0; x < counts[0]; x++)
            for (int y = 0; y < counts[1]; y++)
                for (int z = 0; z < counts[2]; z++) {
                    Vector3 offset{float(x) * steps[0], float(y) * steps[1], float(z) * steps[2]};
                    places.push_back(
                        Matrix4x4::Compose(at + offset, Quaternion::Euler(turn), Vector3::One() * scale));
                }
        auto mirror = [&](Vector3 sides) {
            for (std::size_t i = 0, count = places.size(); i < count; i++)
                places.push_back(Matrix4x4::Scale(sides) * places[i]);
        };
        if (mirrorsX) mirror({-1, 1, 1});
        if (mirrorsZ) mirror({1, 1, -1});
        return places;
    }

private:
    Vector3 at;
    Vector3 turn;
    float scale;
    std::string name;
    int counts[3] = {1, 1, 1};
    float steps[3] = {};
    bool mirrorsX = false;
    bool mirrorsZ = false;
};

/// Reads a recipe for one level of detail; shapes are put into `near` whichever it is.
class RecipeReader {
public:
    RecipeReader(const Sources& sources, bool isFar) : sources(sources), kit(sources.GetPaints(), isFar) {}

    /// `replaced` are the paints that who uses the recipe chooses in place of the recipe's own.
    Model Read(const std::string& file, const Part::Aliases& given, const Data* replaced, int depth) {
        Data recipe = ReadYaml(sources.Open(file), file);
        if (!recipe.IsList()) recipe.Fail("a recipe is a list of parts");
        Part::Aliases aliases = given;
        std::set<std::string> own;
        Model model(1);
        for (const Data& line : recipe.Items()) {
            const Data& words = GetWords(line);
            if (words.Name() == "paints") {
                aliases.merge(ReadAliases(words, aliases));
                for (const Data& paint : words.Items()) own.insert(paint.Name());
            } else {
                AddPart(model, words, aliases, depth);
            }
        }
        if (replaced)
            for (const Data& paint : replaced->Items())
                if (!own.contains(paint.Name()))
                    paint.Fail(file + " has no paint \"" + paint.Name() + "\" of its own");
        return model;
    }

private:
    static const Data& GetWords(const Data& line) {
        if (!line.IsMap() || line.Count() != 1)
            line.Fail("one part is wanted here: \"- box: {size: [1, 2, 1]}\"");
        return line.Items()[0];
    }

    static Bounds Measure(const Shape& shape) {
        if (shape.corners.empty()) return {};
        Bounds bounds{shape.corners[0].position, {}};
        for (const Corner& corner : shape.corners) bounds.Encapsulate(corner.position);
        return bounds;
    }

    static bool IsShining(const Corner& corner) { return corner.paint.glow > 0; }

    static Part::Aliases ReadAliases(const Data& words, const Part::Aliases& known) {
        Part::Aliases aliases;
        for (const Data& alias : words.Items()) {
            auto outer = known.find(alias.AsText());
            aliases[alias.Name()] = outer == known.end() ? alias.AsText() : outer->second;
        }
        return aliases;
    }

    void AddPart(Model& model, const Data& words, const Part::Aliases& aliases, int depth) {
        Part part(kit, words, aliases);
        Placement placement(part);
        std::vector<float> tint;
        if (const Data* light = part.TryFind("tint"))
            tint = light->IsList() ? ReadNumbers(*light, 2, 2) : std::vector<float>{ReadNumber(*light), 0};
        float fade = part.Number("fade", 1);

        Model made(1);
        bool isPiece = words.Name() == "piece";
        if (isPiece && placement.Name().empty()) part.Fail("a piece needs a name");
        if (words.Name() == "model")
            made = ReadUsed(part, aliases, depth);
        else if (isPiece)
            made[0].near = ReadPiece(part, aliases, depth);
        else if (words.Name() != "point")
            made[0].near = GetMaker(words)(part);
        // From afar, parts leave out details, and the words for them.
        if (!kit.isFar) part.CheckWords();
        if (words.Name() == "point" && placement.Name().empty()) part.Fail("a point needs a name");

        Bounds bounds = Measure(made[0].near);
        if (fade != 1) made[0].near.Fade(bounds.Min().y, bounds.Max().y, fade);
        Vector3 size = bounds.Size() * placement.Scale();
        bool isSmall = std::max({size.x, size.y, size.z}) < smallest;
        if (kit.isFar && isSmall && std::ranges::none_of(made[0].near.corners, IsShining))
            made[0].near = Shape();
        // Parts of a landscape stand far apart.
        if (!model[0].near.pieceStarts.empty()) model[0].near.BeginPiece();
        std::vector<Matrix4x4> places = placement.Places();
        int number = 0;
        for (const Matrix4x4& place : places) {
            Shape body = made[0].near;
            if (!tint.empty()) body.Tint(tint[0], tint[1], float(++copies));
            if (placement.Name().empty())
                model[0].near.Add(body, place);
            else if (isPiece && places.size() > 1)
                AddNamed(model, placement.Name() + std::to_string(++number), body, place, {}, true);
            else
                AddNamed(model, placement.Name(), body, place, {}, isPiece);
            for (std::size_t i = 1; i < made.size(); i++)
                AddNamed(model, made[i].name, made[i].near, place, made[i].Place(), made[i].isPiece);
        }
    }

    /// Several parts as one; names in it do not count. It looks the same from everywhere.
    Shape ReadPiece(const Part& part, const Part::Aliases& aliases, int depth) {
        const Data* list = part.TryFind("of");
        if (!list || !list->IsList()) part.Fail("a piece needs a list of parts: \"of\"");
        if (kit.isFar) return {};
        Model made(1);
        for (const Data& line : list->Items()) AddPart(made, GetWords(line), aliases, depth);
        Shape shape;
        for (const ModelPart& each : made) shape.Add(each.near, each.Place());
        shape.pieceStarts.clear();
        if (!part.Has("from") && !part.Has("to")) return shape;
        constexpr float all = 1000;
        return shape.Within(part.Vector("from", {-all, -all, -all}), part.Vector("to", {all, all, all}),
                            part.GetPaint("inside", "sawn"));
    }

    /// Poses are without scale and mirroring: the shape takes those on.
    static void AddNamed(Model& model, const std::string& name, const Shape& shape, const Matrix4x4& place,
                         const Matrix4x4& pose, bool isPiece) {
        Matrix4x4 whole = place * pose;
        ModelPart part;
        part.name = name;
        part.isPiece = isPiece;
        part.position = whole.Position();
        part.rotation =
            Quaternion::LookRotation(whole.Direction(Vector3::Forward()), whole.Direction(Vector3::Up()));
        part.near = shape.Placed(part.Place().Inverse() * whole);
        model.push_back(std::move(part));
    }

    static PartMaker GetMaker(const Data& words) {
        PartMaker maker = TryFindPart(words.Name());
        if (!maker) words.Fail("no part \"" + words.Name() + "\"");
        return maker;
    }

    Model ReadUsed(const Part& part, const Part::Aliases& aliases, int depth) {
        std::string name = part.Text("use", "");
        std::string file = sources.FindFile(name);
        if (file.empty()) part.Fail("no model \"" + name + "\"");
        if (depth >= deepest) part.Fail("these recipes use each other in a circle");
        const Data* paints = part.TryFind("paints");
        if (file.ends_with(".yaml"))
            return Read(file, paints ? ReadAliases(*paints, aliases) : Part::Aliases(), paints, depth + 1);

        std::vector<std::string> kept;
        if (const Data* names = part.TryFind("keep"))
            for (const Data& item : names->Items()) kept.push_back(item.AsText());
        Model model = ReadForeign(sources, file, kept, !kit.isFar);
        if (kit.isFar)
            for (ModelPart& piece : model) piece.near = std::move(piece.far);
        return model;
    }

    const Sources& sources;
    Kit kit;
    int copies = 0;
};

}  // namespace

Model MakeModel(const Sources& sources, const std::string& file) {
    if (!file.ends_with(".yaml")) return ReadForeign(sources, file, {});
    Model model = RecipeReader(sources, false).Read(file, {}, nullptr, 0);
    Model far = RecipeReader(sources, true).Read(file, {}, nullptr, 0);
    for (std::size_t i = 0; i < model.size(); i++) model[i].far = std::move(far[i].near);
    return model;
}

}  // namespace ModelTool
