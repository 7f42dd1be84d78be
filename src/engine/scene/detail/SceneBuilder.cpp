#include "engine/scene/detail/SceneBuilder.h"

#include <algorithm>
#include <map>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

std::map<std::string, Function<SceneWord::Action>, std::less<>>& Words() {
    static std::map<std::string, Function<SceneWord::Action>, std::less<>> words;
    return words;
}

bool IsWord(const Data& entry) {
    return !entry.HasQuotedName() && !entry.Name().empty() && entry.Name()[0] >= 'a' &&
           entry.Name()[0] <= 'z';
}

/// A mistake is logged, and costs what it stands in.
template <class Step>
void Try(const Data& value, Step step) {
    try {
        step();
    } catch (const FormatError& error) {
        Log::Error(error.what());
    } catch (...) {
        Log::Exception(std::current_exception(), value.Place());
    }
}

Ref<SceneObject> FindChild(const Transform& parent, const std::string& name) {
    Ref<Transform> child = parent.TryFindChild(name);
    return child ? child->GetSceneObject() : nullptr;
}

/// The object itself or the first below it from which the path leads on.
Ref<SceneObject> FindBelow(const Transform& top, const std::string& path) {
    std::size_t slash = path.find('/');
    if (top.GetSceneObject()->Name() == path.substr(0, slash)) {
        if (slash == std::string::npos) return top.GetSceneObject();
        if (Ref<Transform> found = top.TryFindChild(path.substr(slash + 1))) return found->GetSceneObject();
    }
    for (const Transform* child : top.Children())
        if (Ref<SceneObject> found = FindBelow(*child, path)) return found;
    return nullptr;
}

Ref<Object> PartOf(const Ref<SceneObject>& object, const TypeInfo& wanted, const Data& data) {
    if (wanted.Is(TypeOf<SceneObject>())) return object;
    if (Ref<Component> component = object->TryGetComponent(wanted)) return component;
    data.Fail("'" + object->Name() + "' has no " + wanted.Name());
}

/// It says where the object lies, or has a component that stands on rectangles only.
bool WantsRect(const Data& value) {
    return std::ranges::any_of(value.Items(), [](const Data& entry) {
        if (entry.Name() == "rect") return true;
        const TypeInfo* type =
            entry.Name().starts_with('+') ? TypeInfo::TryFind(entry.Name().substr(1)) : nullptr;
        while (type && type->Needs() != &TypeOf<RectTransform>()) type = type->Base();
        return type != nullptr;
    });
}

Ref<SceneObject> Make(const Data& value, const Data* common, const Ref<Transform>& parent) {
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

}  // namespace

SceneWord::SceneWord(std::string_view name, Function<Action> action) {
    Words().emplace(name, std::move(action));
}

SceneFile::Place::Place(Scene& scene) : before(std::exchange(Scenes::placeOfFile, &scene)) {}
SceneFile::Place::~Place() { Scenes::placeOfFile = before; }

SceneFile::Builder::Builder(const Data& file, Scene& scene) : scene(&scene) {
    if (!file.IsMap()) file.Fail("a scene is a list of named objects");
    goesOnAfterMistakes = true;
    parts.push_back({nullptr, &file, nullptr});
}

bool SceneFile::Builder::Step() {
    // Templates that are read on the way have their own place.
    Place place(*scene);
    if (!parts.empty()) {
        Part part = parts.back();
        if (part.value->IsText()) {
            // A text alone is the label.
            parts.pop_back();
            Try(*part.value, [&] { Defer(part.object, *part.value, "text"); });
        } else if (part.next == part.value->Count()) {
            parts.pop_back();
        } else {
            const Data& entry = part.value->Items()[parts.back().next++];
            Try(entry, [&] {
                if (part.object)
                    Follow(part.object, entry, part.each);
                else
                    BuildObject(entry, nullptr, nullptr);
            });
        }
        return true;
    }
    if (nextDeferred == deferred.size()) return false;
    const Deferred& next = deferred[nextDeferred++];
    from = next.object;
    Try(*next.value, [&] { next.action(next.object, *next.value, *this); });
    return true;
}

void SceneFile::Builder::Follow(const Ref<SceneObject>& object, const Data& entry, const Data* common) {
    const std::string& name = entry.Name();
    if (name.starts_with('+'))
        AddComponent(object, entry);
    else if (!IsWord(entry))
        BuildObject(entry, common, object->GetTransform());
    else if (name != "use" && name != "each")
        Defer(object, entry, name);
}

void SceneFile::Builder::BuildObject(const Data& value, const Data* common, const Ref<Transform>& parent) {
    Ref<SceneObject> object = parent ? FindChild(*parent, value.Name()) : nullptr;
    if (object) common = nullptr;
    if (!object) object = Make(value, common, parent);
    if (!parent) built.push_back(object);
    // The last is followed first.
    for (const Data* each : {&value, common}) {
        if (!each || each->IsNone()) continue;
        if (each->IsList()) each->Fail("an object's parts are wanted here");
        parts.push_back({object, each, each->TryFind("each")});
    }
}

void SceneFile::Builder::AddComponent(const Ref<SceneObject>& object, const Data& entry) {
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

void SceneFile::Builder::Defer(const Ref<SceneObject>& object, const Data& value, const std::string& word) {
    auto known = Words().find(word);
    if (known == Words().end())
        value.Fail("there is no word '" + word + "'; a child's name begins with a capital letter");
    deferred.push_back({object, &value, known->second});
}

Ref<Object> SceneFile::Builder::FindReference(const Data& data, const TypeInfo& wanted) {
    if (data.IsNone()) return nullptr;
    const std::string& path = data.AsText();
    bool isObject = wanted.Is(TypeOf<SceneObject>());
    if (isObject || wanted.Is(TypeOf<Component>())) {
        for (Ref<Transform> at = from->GetTransform(); at; at = at->Parent())
            if (Ref<SceneObject> found = FindBelow(*at, path)) return PartOf(found, wanted, data);
        for (const Ref<SceneObject>& root : from->GetScene()->Roots())
            if (Ref<SceneObject> found = FindBelow(*root->GetTransform(), path))
                return PartOf(found, wanted, data);
        if (Ref<SceneObject> found = Assets::TryLoad<SceneObject>(path)) return PartOf(found, wanted, data);
        data.Fail("neither an object near '" + from->Name() + "' nor a template is called '" + path + "'");
    }
    if (Ref<Object> asset = Assets::TryLoad(wanted, path)) return asset;
    data.Fail("there is no " + wanted.Name() + " '" + path + "'");
}

}  // namespace Engine
