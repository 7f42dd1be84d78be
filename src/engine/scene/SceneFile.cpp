#include "engine/scene/SceneFile.h"

#include <algorithm>
#include <map>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Layers.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

using WordAction = Function<SceneWord::Action>;

std::map<std::string, WordAction, std::less<>>& Words() {
    static std::map<std::string, WordAction, std::less<>> words;
    return words;
}

bool IsWord(const Data& entry) {
    return !entry.HasQuotedName() && !entry.Name().empty() && entry.Name()[0] >= 'a' &&
           entry.Name()[0] <= 'z';
}

/// Builds the hierarchy with all components first, then runs words and reads members, so that references find
/// their objects.
class Builder : public ReadContext {
public:
    Builder() { goesOnAfterMistakes = true; }

    /// A mistake is logged, and costs what it stands in.
    template <class Step>
    static void Try(const Data& value, Step step) {
        try {
            step();
        } catch (const FormatError& error) {
            Log::Error(error.what());
        } catch (...) {
            Log::Exception(std::current_exception(), value.Place());
        }
    }

    Ref<SceneObject> BuildObject(const Data& value, const Data* common, const Ref<Transform>& parent) {
        Ref<SceneObject> object = parent ? FindChild(*parent, value.Name()) : nullptr;
        if (object) common = nullptr;
        if (!object) object = Make(value, common, parent);
        if (common) Apply(object, *common);
        Apply(object, value);
        return object;
    }

    void Finish() {
        for (const Deferred& each : deferred) {
            from = each.object;
            Try(*each.value, [&] { each.action(each.object, *each.value, *this); });
        }
    }

    Ref<Object> FindReference(const Data& data, const TypeInfo& wanted) override {
        if (data.IsNone()) return nullptr;
        const std::string& path = data.AsText();
        bool isObject = wanted.Is(TypeOf<SceneObject>());
        if (isObject || wanted.Is(TypeOf<Component>())) {
            for (Ref<Transform> at = from->GetTransform(); at; at = at->Parent())
                if (Ref<SceneObject> found = FindBelow(*at, path)) return Part(found, wanted, data);
            for (const Ref<SceneObject>& root : from->GetScene()->Roots())
                if (Ref<SceneObject> found = FindBelow(*root->GetTransform(), path))
                    return Part(found, wanted, data);
            if (Ref<SceneObject> found = Assets::TryLoad<SceneObject>(path)) return Part(found, wanted, data);
            data.Fail("neither an object near '" + from->Name() + "' nor a template is called '" + path +
                      "'");
        }
        if (Ref<Object> asset = Assets::TryLoad(wanted, path)) return asset;
        data.Fail("there is no " + wanted.Name() + " '" + path + "'");
    }

private:
    struct Deferred {
        Ref<SceneObject> object;
        const Data* value;
        WordAction action;
    };

    static Ref<SceneObject> FindChild(const Transform& parent, const std::string& name) {
        Ref<Transform> child = parent.TryFindChild(name);
        return child ? child->GetSceneObject() : nullptr;
    }

    /// The object itself or the first below it from which the path leads on.
    static Ref<SceneObject> FindBelow(const Transform& top, const std::string& path) {
        std::size_t slash = path.find('/');
        if (top.GetSceneObject()->Name() == path.substr(0, slash)) {
            if (slash == std::string::npos) return top.GetSceneObject();
            if (Ref<Transform> found = top.TryFindChild(path.substr(slash + 1)))
                return found->GetSceneObject();
        }
        for (const Transform* child : top.Children())
            if (Ref<SceneObject> found = FindBelow(*child, path)) return found;
        return nullptr;
    }

    static Ref<Object> Part(const Ref<SceneObject>& object, const TypeInfo& wanted, const Data& data) {
        if (wanted.Is(TypeOf<SceneObject>())) return object;
        if (Ref<Component> component = object->TryGetComponent(wanted)) return component;
        data.Fail("'" + object->Name() + "' has no " + wanted.Name());
    }

    /// It says where the object lies, or has a component that stands on rectangles only.
    static bool WantsRect(const Data& value) {
        return std::ranges::any_of(value.Items(), [](const Data& entry) {
            if (entry.Name() == "rect") return true;
            const TypeInfo* type =
                entry.Name().starts_with('+') ? TypeInfo::TryFind(entry.Name().substr(1)) : nullptr;
            while (type && type->Needs() != &TypeOf<RectTransform>()) type = type->Base();
            return type != nullptr;
        });
    }

    static Ref<SceneObject> Make(const Data& value, const Data* common, const Ref<Transform>& parent) {
        const Data* use = value.TryFind("use");
        if (!use && common) use = common->TryFind("use");
        if (use) {
            if (Ref<SceneObject> original = Assets::TryLoad<SceneObject>(use->AsText())) {
                Ref<SceneObject> copy = Instantiate(original, parent);
                copy->SetName(value.Name());
                return copy;
            }
            Log::Error(use->Place() + ": there is no template '" + use->AsText() + "'");
        }
        bool hasRect = WantsRect(value) || (common && WantsRect(*common));
        return hasRect ? SceneObject::CreateRect(value.Name(), parent)
                       : SceneObject::Create(value.Name(), parent);
    }

    void Apply(const Ref<SceneObject>& object, const Data& value) {
        if (value.IsNone()) return;
        if (value.IsText()) {
            // A text alone is the label.
            Try(value, [&] { Defer(object, value, "text"); });
            return;
        }
        if (!value.IsMap()) value.Fail("an object's parts are wanted here");
        const Data* common = value.TryFind("each");
        for (const Data& entry : value.Items()) {
            Try(entry, [&] {
                const std::string& name = entry.Name();
                if (name.starts_with('+'))
                    AddComponent(object, entry);
                else if (!IsWord(entry))
                    BuildObject(entry, common, object->GetTransform());
                else if (name != "use" && name != "each")
                    Defer(object, entry, name);
            });
        }
    }

    void AddComponent(const Ref<SceneObject>& object, const Data& entry) {
        std::string name = entry.Name().substr(1);
        const TypeInfo* type = TypeInfo::TryFind(name);
        bool isName = std::ranges::count(TypeInfo::All(), name, &TypeInfo::Name) > 0;
        if (!type && isName) entry.Fail("several classes are called '" + name + "'");
        if (!type || !type->Is(TypeOf<Component>())) entry.Fail("no component is called '" + name + "'");
        if (!type->CanCreate()) entry.Fail("'" + name + "' is only a base for components");
        Ref<Component> component = object->TryGetComponent(*type);
        if (!component) component = object->AddComponent(*type);
        if (!component) entry.Fail("'" + object->Name() + "' cannot take a " + name);
        deferred.push_back(
            {object, &entry, [component](const Ref<SceneObject>&, const Data& members, ReadContext& context) {
                 ReadMembers(component->GetType(), component.Get(), members, context);
             }});
    }

    void Defer(const Ref<SceneObject>& object, const Data& value, const std::string& word) {
        auto known = Words().find(word);
        if (known == Words().end())
            value.Fail("there is no word '" + word + "'; a child's name begins with a capital letter");
        deferred.push_back({object, &value, known->second});
    }

    std::vector<Deferred> deferred;
    Ref<SceneObject> from;
};

RectTransform& RectOf(const Ref<SceneObject>& object, const Data& value) {
    if (auto* rect = dynamic_cast<RectTransform*>(object->GetTransform().Get())) return *rect;
    value.Fail("'" + object->Name() + "' has no rectangle");
}

void ReadRect(const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    constexpr const char* wanted =
        "a rectangle is 'fill', with one margin or four, or like 'top-left 40 40 160 80': a side or corner, two "
        "distances, a size";
    RectTransform& rect = RectOf(object, value);
    std::vector<std::string_view> words = Split(value.AsText(), " ");
    std::erase(words, "");
    std::vector<float> numbers;
    bool fills[2] = {};
    for (std::size_t i = 1; i < words.size(); i++) {
        bool isFilled = words[i] == "fill" && (i == 3 || i == 4);
        if (isFilled) fills[i - 3] = true;
        if (!ParseNumber(words[i], numbers.emplace_back()) && !isFilled) value.Fail(wanted);
    }
    if (!words.empty() && words[0] == "fill") {
        if (numbers.size() == 1) numbers.resize(4, numbers[0]);
        numbers.resize(numbers.empty() ? 4 : numbers.size());
        if (numbers.size() != 4 || fills[0] || fills[1]) value.Fail(wanted);
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({1, 1});
        rect.SetOffsetMin({numbers[0], numbers[1]});
        rect.SetOffsetMax({-numbers[2], -numbers[3]});
        return;
    }
    static const std::map<std::string, Vector2, std::less<>> places = {
        {"bottom-left", {0, 0}}, {"bottom", {0.5f, 0}},    {"bottom-right", {1, 0}},
        {"left", {0, 0.5f}},     {"centre", {0.5f, 0.5f}}, {"right", {1, 0.5f}},
        {"top-left", {0, 1}},    {"top", {0.5f, 1}},       {"top-right", {1, 1}},
    };
    auto place = words.empty() ? places.end() : places.find(words[0]);
    if (place == places.end() || numbers.size() != 4) value.Fail(wanted);
    Vector2 anchorMin = place->second, anchorMax = anchorMin, pivot = anchorMin;
    // Distances lead inwards.
    Vector2 position{pivot.x == 1 ? -numbers[0] : numbers[0], pivot.y == 1 ? -numbers[1] : numbers[1]};
    Vector2 size{numbers[2], numbers[3]};
    for (int axis : {0, 1}) {
        if (!fills[axis]) continue;
        anchorMin[axis] = 0;
        anchorMax[axis] = 1;
        size[axis] = -2 * numbers[std::size_t(axis)];
        pivot[axis] = 0.5f;
        position[axis] = 0;
    }
    rect.SetAnchorMin(anchorMin);
    rect.SetAnchorMax(anchorMax);
    rect.SetPivot(pivot);
    rect.SetAnchoredPosition(position);
    rect.SetSizeDelta(size);
}

const SceneWord active("active", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    object->SetActive(value.AsBool());
});
const SceneWord tag("tag", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    object->SetTag(value.AsText());
});
const SceneWord layer("layer", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    int index = Layers::TryFind(value.AsText());
    if (index < 0) value.Fail("no layer is called '" + value.AsText() + "'");
    object->SetLayerRecursively(index);
});
const SceneWord position("position", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    Vector3 position;
    ReadPlain(position, value);
    object->GetTransform()->SetLocalPosition(position);
});
const SceneWord rotation("rotation", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    Quaternion rotation;
    ReadPlain(rotation, value);
    object->GetTransform()->SetLocalRotation(rotation);
});
const SceneWord scale("scale", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    Vector3 scale;
    if (value.IsText()) {
        ReadPlain(scale.x, value);
        scale.y = scale.z = scale.x;
    } else {
        ReadPlain(scale, value);
    }
    object->GetTransform()->SetLocalScale(scale);
});
const SceneWord rect("rect", ReadRect);

/// A model without a template of its name is one by itself: a single object that shows it.
Data ReadDescription(const AssetFile& file) {
    if (file.path.ends_with(".yaml")) return ReadYaml(file.ReadText(), file.path);
    Data description = Data::Map();
    description.Add(file.name, Data::Map()).Add("model", Data::Text(file.name));
    return description;
}

const AssetLoader templates(TypeOf<SceneObject>(), {"templates/*.yaml", "models/*.glb"},
                            [](const AssetFile& file) {
                                return SceneFile::ReadTemplate(ReadDescription(file));
                            },
                            {.isInUse = [](Object& original) {
                                return SceneFile::IsTemplateInUse(static_cast<SceneObject&>(original));
                            }});

int CountReferences(const SceneObject& object) {
    int count = Detail::HeaderOf(&object).references;
    for (const Ref<Component>& component : object.Components())
        count += Detail::HeaderOf(component.Get()).references;
    for (const Transform* child : object.GetTransform()->Children())
        count += CountReferences(*child->GetSceneObject());
    return count;
}

}  // namespace

SceneWord::SceneWord(std::string_view name, Function<Action> action) {
    Words().emplace(name, std::move(action));
}

void SceneFile::ReadScene(const Data& file, Scene& scene) { BuildAll(file, scene); }

Ref<SceneObject> SceneFile::ReadTemplate(const Data& file) {
    if (!file.IsMap() || file.Count() != 1) file.Fail("a template is one named object");
    // Other templates may have been read on the way, so it is not simply the last one there.
    std::vector<Ref<SceneObject>> built = BuildAll(file, *Scenes::Templates());
    return built.empty() ? nullptr : built[0];
}

/// Where new objects go, until it ends.
struct SceneFile::Place {
    explicit Place(Scene& scene) : before(std::exchange(Scenes::placeOfFile, &scene)) {}
    Place(const Place&) = delete;
    ~Place() { Scenes::placeOfFile = before; }
    Scene* before;
};

bool SceneFile::IsTemplateInUse(SceneObject& original) {
    Place place(*Scenes::Templates());
    // Its parts refer to each other, and so do those of a new copy. Beyond that only this function refers to
    // the copy's.
    Ref<SceneObject> copy = Instantiate(&original);
    int references = CountReferences(*copy) - 1;
    DestroyNow(copy);
    return CountReferences(original) > references;
}

std::vector<Ref<SceneObject>> SceneFile::BuildAll(const Data& file, Scene& scene) {
    if (!file.IsMap()) file.Fail("a scene is a list of named objects");
    // Templates that are read on the way have their own place.
    Place place(scene);
    Builder builder;
    std::vector<Ref<SceneObject>> built;
    for (const Data& entry : file.Items())
        Builder::Try(entry, [&] { built.push_back(builder.BuildObject(entry, nullptr, nullptr)); });
    builder.Finish();
    return built;
}

}  // namespace Engine
