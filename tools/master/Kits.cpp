/*
 * Reads a scene file into a tree of objects and tells what is wrong with the model kit in it.
 * Building the tree also gathers its parts and bases. Then the name, the model and the place of
 * each part are checked, and what has to be placed earlier is noted as links between the parts. At
 * last a depth-first walk along these links finds the circles. Most checks run in a Try of their
 * own and fail by throwing, so that one mistake does not hide the next.
 */
#include "Kits.h"

#include "Recipe.h"
#include "SheetTool.h"

using namespace Engine;

namespace {

/// An object of the kit's scene, as far as its file tells.
struct Object {
    /// A word or a component, whether it stands here or is common to all children of the parent.
    const Data* TryFind(std::string_view word) const {
        // What the object says itself wins, even if nothing stands behind the word. Components are
        // not merged: an own +ModelParts replaces the common one with all its members. An object
        // without any content still has the common words.
        const Data* own = file->IsMap() ? file->TryFind(word) : nullptr;
        return own || !common ? own : common->TryFind(word);
    }
    const std::string& Name() const { return file->Name(); }
    // Also finds nothing when the component is there without members, as in '+ModelParts:'.
    const Data* TryFindOf(std::string_view component, std::string_view member) const {
        const Data* found = TryFind(component);
        return found && found->IsMap() ? found->TryFind(member) : nullptr;
    }
    bool IsPart() const { return TryFind("+ModelParts"); }
    bool IsBase() const { return TryFind("+ModelPartsBase"); }

    const Data* file = nullptr;
    const Data* common = nullptr;
    Object* parent = nullptr;
    std::vector<std::unique_ptr<Object>> children;

    /// What has to be placed before it, and where the file says so.
    std::vector<std::pair<Object*, const Data*>> before;
    // OnTheWay means that the part is on the path being followed now, so meeting it again closes a
    // circle. Done means that everything before it has been followed.
    enum class Mark { None, OnTheWay, Done } mark = Mark::None;
};

// Made for a single Check, as its lists are filled and not cleared. The objects point into `file`
// and at one another, so neither may move: `file` stays as it was read, and each child is held by
// its own pointer while the vectors grow.
class KitChecker : SheetMakerBase {
public:
    // The files are read outside of any Try, so an error in the scene or the texts themselves goes
    // to the caller and not into the list.
    KitChecker(const std::string& contentFolder, const std::string& scene)
        : models(contentFolder + "/models"),
          file(ReadYaml(Files::Read(contentFolder + "/scenes/" + scene + ".yaml"),
                        "scenes/" + scene + ".yaml")),
          texts(ReadYaml(Files::Read(contentFolder + "/texts/Kits.yaml"), "texts/Kits.yaml")) {}

    std::vector<std::string> Check() {
        top.file = &file;
        AddChildren(top);
        for (const Object* base : bases) Try([&] { CheckName(*base, "+ModelPartsBase", "modelBaseName"); });
        for (Object* part : parts) {
            Try([&] { CheckName(*part, "+ModelParts", "partsName"); });
            Try([&] { CheckModel(*part); });
            Try([&] { CheckBase(*part); });
            FindOrder(*part);
        }
        // Needs the links of all parts, since an obstacleList or a sub-assembly adds to what comes
        // before another part.
        for (Object* part : parts) Follow(*part);
        return mistakes;
    }

private:
    void AddChildren(Object& object) {
        const Data* each = object.file->TryFind("each");
        for (const Data& entry : object.file->Items()) {
            // A quoted name is a child, whatever it looks like. Otherwise '+' begins a component
            // and a small letter begins a word such as 'model' or 'each', so 'Wall1' is a child
            // and 'use' is not.
            bool isChild = entry.HasQuotedName() || (!entry.Name().empty() && entry.Name()[0] != '+' &&
                                                     !(entry.Name()[0] >= 'a' && entry.Name()[0] <= 'z'));
            if (!isChild) continue;
            Object& child = *object.children.emplace_back(std::make_unique<Object>());
            child.file = &entry;
            child.common = each;
            child.parent = &object;
            // Both questions look into `common` too, so it has to be set by now. A bare 'Wall1:'
            // may be a part only through the 'each' of its parent.
            if (child.IsPart()) parts.push_back(&child);
            if (child.IsBase()) bases.push_back(&child);
            if (entry.IsMap()) AddChildren(child);
        }
    }

    void CheckName(const Object& object, std::string_view component, std::string_view member) const {
        const Data* name = object.TryFindOf(component, member);
        if (!name || name->IsNone() || name->AsText().empty())
            object.file->Fail("'" + object.Name() + "' needs a " + std::string(member) +
                              ", which the player reads");
        // Relies on Fail not returning, as `name` may be null above. The name 'house' is looked up
        // as 'parts/house'.
        if (std::string id = "parts/" + name->AsText(); !texts.TryFind(id))
            name->Fail("there is no text '" + id + "' in texts/Kits.yaml");
    }

    // A part is seen by a model of its own or below it, or else as the piece of the same name in
    // its parent's model. Where that model has only Wall1 and Wall2, a bare Wall3 is a mistake.
    void CheckModel(const Object& part) {
        if (ShowsSomething(part)) return;
        const Data* model = part.parent->TryFind("model");
        if (!model)
            part.file->Fail("there is nothing to see of '" + part.Name() +
                            "': it needs a model, or an object with one above it");
        // Whatever is wrong with the model itself is told once.
        if (const std::set<std::string>& names = NamesIn(*model);
            !names.empty() && !names.contains(part.Name()))
            part.file->Fail("the model '" + model->AsText() + "' has no part '" + part.Name() + "'");
    }

    /// Where the player puts it together with others.
    static void CheckBase(const Object& part) {
        // Climbs to the nearest base. A part on the way that is no base itself is refused, while
        // one that is both ends the climb as a sub-assembly.
        const Object* base = part.parent;
        while (base && !base->IsBase()) {
            if (base->IsPart())
                part.file->Fail("'" + base->Name() + "' needs a ModelPartsBase, as '" + part.Name() +
                                "' is a part of it");
            base = base->parent;
        }
        if (!base) part.file->Fail("'" + part.Name() + "' needs an object with a ModelPartsBase above it");
        // A part that has to sit turned needs a way to get there: by itself with acceptRot, or by
        // turning its base. Rot90 without acceptRot fails on a base with 'NoRotation: true' or a
        // FixedViewCamera.
        const Data* turn = part.TryFindOf("+ModelParts", "rot");
        const Data* isFixed = base->TryFindOf("+ModelPartsBase", "NoRotation");
        if (turn && turn->AsText() != "Rot0" && !part.TryFindOf("+ModelParts", "acceptRot") &&
            ((isFixed && isFixed->AsBool()) || base->TryFindOf("+ModelPartsBase", "FixedViewCamera")))
            turn->Fail("'" + part.Name() + "' would never fit, as '" + base->Name() + "' cannot be turned");
    }

    static bool ShowsSomething(const Object& object) {
        return object.TryFind("model") || object.TryFind("use") ||
               std::ranges::any_of(object.children, [](const auto& child) { return ShowsSomething(*child); });
    }

    /// Of the parts that the model shows.
    const std::set<std::string>& NamesIn(const Data& model) {
        // The entry is made before the model is read. If reading throws, an empty set stays
        // behind, and the next part that asks for this model gets it without a second message;
        // CheckModel then compares nothing.
        auto [names, isNew] = namesOfModels.try_emplace(model.AsText());
        if (!isNew) return names->second;
        std::string recipe = models.FindFile(model.AsText());
        if (recipe.empty()) model.Fail("there is no model '" + model.AsText() + "'");
        try {
            // Pieces without triangles cannot be seen, so they do not count.
            for (const ModelTool::ModelPart& part : ModelTool::MakeModel(models, recipe))
                if (!part.near.triangles.empty()) names->second.insert(part.name);
        } catch (const FormatError& error) {
            // The message begins with a path inside the models folder, and this makes it one from
            // the content folder, as in 'models/cart.yaml:1'.
            throw FormatError(std::string("models/") + error.what());
        }
        return names->second;
    }

    // Which comes first.

    void FindOrder(Object& part) {
        // Links lead from a part to what is placed earlier, so the parts in this list go before
        // this one.
        ForEachNamed(part, "dependentList",
                     [&](Object& other, const Data& place) { part.before.emplace_back(&other, &place); });
        // The other way round: this part has to be in place before those that it names, so the
        // link is added to them.
        ForEachNamed(part, "obstacleList",
                     [&](Object& other, const Data& place) { other.before.emplace_back(&part, &place); });
        FindGlue(part, part);
        // A sub-assembly is finished before it is placed.
        if (Object* base = BaseOf(part)) base->before.emplace_back(&part, part.file);
    }

    template <class Use>
    void ForEachNamed(const Object& part, std::string_view list, const Use& use) {
        const Data* names = part.TryFindOf("+ModelParts", list);
        if (!names) return;
        // Each name has its own Try, so that a wrong one does not keep the rest of the list from
        // being used.
        for (const Data& name : names->Items())
            Try([&] {
                Object* other = FindNear(part, name.AsText());
                if (!other || !other->IsPart()) name.Fail("there is no part '" + name.AsText() + "'");
                // It lies before the player while he works on what belongs to it.
                if (!IsAbove(*other, part)) use(*other, name);
            });
    }

    // Goes down through the objects of `part`, whose links are the ones that grow. A target
    // 'Wheel/Spot' makes the part wait for Wheel, and a target that is no part stands for the
    // nearest part above it.
    void FindGlue(Object& part, const Object& object) {
        if (const Data* glue = object.TryFind("+ModelPartsGlue"); glue && glue->IsMap())
            if (const Data* target = glue->TryFind("target"))
                // It may also be a piece of a model, which the file does not name.
                for (Object* other = FindNear(object, target->AsText()); other; other = other->parent)
                    if (other->IsPart()) {
                        part.before.emplace_back(other, target);
                        break;
                    }
        // The glue of a child that is a part itself belongs to that part and is found in its own
        // turn.
        for (const auto& child : object.children)
            if (!child->IsPart()) FindGlue(part, *child);
    }

    // The nearest base counts only if it is a part as well. The base of the whole kit need not be
    // placed anywhere, so nothing is linked to it.
    static Object* BaseOf(const Object& part) {
        Object* above = part.parent;
        while (above && !above->IsBase()) above = above->parent;
        return above && above->IsPart() ? above : nullptr;
    }
    // An object is not above itself. A part that names itself is therefore still linked, and is
    // told to wait for itself.
    static bool IsAbove(const Object& object, const Object& below) {
        const Object* at = below.parent;
        while (at && at != &object) at = at->parent;
        return at;
    }

    // As scenes look up what they name.

    static Object* FindNear(const Object& from, const std::string& path) {
        // Searches all below the object first, then all below its parent and so on, so of several
        // objects with the same name one close by is found.
        for (const Object* at = &from; at; at = at->parent)
            if (Object* found = FindBelow(const_cast<Object&>(*at), path)) return found;
        return nullptr;
    }
    // Goes depth first and returns the first match. Of 'Wheel/Spot', Wheel has to match here and
    // Spot is sought below it; if there is none, Wheel is the answer. Where the first name does
    // not match, the children are tried with the whole path.
    static Object* FindBelow(Object& object, const std::string& path) {
        std::size_t slash = path.find('/');
        if (object.Name() == path.substr(0, slash)) {
            if (slash == std::string::npos) return &object;
            for (const auto& child : object.children)
                if (Object* found = FindBelow(*child, path.substr(slash + 1))) return found;
            // A point of the model.
            return &object;
        }
        for (const auto& child : object.children)
            if (Object* found = FindBelow(*child, path)) return found;
        return nullptr;
    }

    // A part is followed once only, so the recursion ends even in a circle, and each link is
    // looked at once.
    void Follow(Object& part) {
        if (part.mark != Object::Mark::None) return;
        part.mark = Object::Mark::OnTheWay;
        way.push_back(&part);
        for (auto [other, place] : part.before) {
            if (other->mark == Object::Mark::OnTheWay) Try([&] { TellCircle(*other, *place); });
            Follow(*other);
        }
        way.pop_back();
        part.mark = Object::Mark::Done;
    }

    void TellCircle(const Object& first, const Data& place) const {
        if (way.back() == &first) place.Fail("'" + first.Name() + "' waits for itself");
        std::string names;
        // Parts earlier on the way only lead to the circle and are left out. If the way is Wall2,
        // Cart, Wheel and Wheel has to wait for Wall2, this gives "'Wall2', 'Cart' and 'Wheel'".
        for (auto part = std::ranges::find(way, &first); part != way.end(); part++)
            names += (names.empty() ? "'" : part + 1 == way.end() ? " and '" : ", '") + (*part)->Name() + "'";
        place.Fail(names + " wait for one another");
    }

    ModelTool::Sources models;
    Data file;
    Data texts;
    Object top;
    std::vector<Object*> parts;
    std::vector<const Object*> bases;
    std::map<std::string, std::set<std::string>> namesOfModels;
    // The path from the part where Follow began to the one it is at now.
    std::vector<const Object*> way;
};

}  // namespace

std::vector<std::string> FindKitMistakes(const std::string& contentFolder, const std::string& scene) {
    return KitChecker(contentFolder, scene).Check();
}
