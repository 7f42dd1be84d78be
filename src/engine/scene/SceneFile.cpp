#include "engine/scene/SceneFile.h"

#include <map>

#include "engine/assets/Description.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Layers.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/detail/SceneBuilder.h"

namespace Engine {
namespace {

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

int CountReferences(const SceneObject& object) {
    int count = Detail::HeaderOf(&object).references;
    for (const Ref<Component>& component : object.Components())
        count += Detail::HeaderOf(component.Get()).references;
    for (const Transform* child : object.GetTransform()->Children())
        count += CountReferences(*child->GetSceneObject());
    return count;
}

bool IsInUse(Object& original) { return SceneFile::IsTemplateInUse(static_cast<SceneObject&>(original)); }

const AssetLoader templates(TypeOf<SceneObject>(), {"templates/*.yaml"}, ReadDescription,
                            [](const AssetFile&, const Data& data) { return SceneFile::ReadTemplate(data); },
                            {.isInUse = IsInUse});

/// A model without a template of its name is one by itself: a single object that shows it.
const AssetLoader models(TypeOf<SceneObject>(), {"models/*.glb"},
                         [](const AssetFile& file) {
                             Data description = Data::Map();
                             description.Add(file.name, Data::Map()).Add("model", Data::Text(file.name));
                             return SceneFile::ReadTemplate(description);
                         },
                         {.isInUse = IsInUse});

}  // namespace

void SceneFile::ReadScene(const Data& file, Scene& scene) {
    Builder builder(file, scene);
    while (builder.Step()) {
    }
}

Ref<SceneObject> SceneFile::ReadTemplate(const Data& file) {
    if (!file.IsMap() || file.Count() != 1) file.Fail("a template is one named object");
    // Other templates may have been read on the way, so it is not simply the last one there.
    Builder builder(file, *Scenes::Templates());
    while (builder.Step()) {
    }
    return builder.Built().empty() ? nullptr : builder.Built()[0];
}

bool SceneFile::IsTemplateInUse(SceneObject& original) {
    Place place(*Scenes::Templates());
    // Its parts refer to each other, and so do those of a new copy. Beyond that only this function refers to
    // the copy's.
    Ref<SceneObject> copy = Instantiate(&original);
    int references = CountReferences(*copy) - 1;
    DestroyNow(copy);
    return CountReferences(original) > references;
}

}  // namespace Engine
