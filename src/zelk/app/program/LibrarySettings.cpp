#include "zelk/app/program/LibrarySettings.h"

#include "engine/assets/Description.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Font.h"
#include "engine/ui/Sprite.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/images/ColorPalette.h"

namespace Zelk {
namespace {

constexpr const char* assetName = "LibrarySettings";

class AssetNames final : public ReadContext {
    Ref<Object> FindReference(const Data& data, const TypeInfo& wanted) override {
        if (data.IsNone()) return nullptr;
        const std::string& name = data.AsText();
        if (&wanted == &TypeOf<Object>()) {
            // Kinds may share a name: templates and lists come first.
            if (Ref<SceneObject> original = Assets::TryLoad<SceneObject>(name)) return original;
            if (Ref<AssetList> list = Assets::TryLoad<AssetList>(name)) return list;
            for (const AssetLoader* loader : AssetLoader::All())
                if (Ref<Object> asset = Assets::TryLoad(loader->type, name)) return asset;
        } else if (Ref<Object> asset = Assets::TryLoad(wanted, name)) {
            return asset;
        }
        data.Fail("there is no " + wanted.Name() + " '" + name + "'");
    }
};

template <class T>
Ref<Object> Read(const AssetFile& file) {
    AssetNames names;
    Ref<T> asset = New<T>();
    ReadMembers(TypeOf<T>(), asset.Get(), ReadDescription(file), names);
    return asset;
}

const AssetLoader settingsLoader(TypeOf<LibrarySettings>(), {"settings/*.yaml"}, Read<LibrarySettings>);
const AssetLoader listLoader(TypeOf<AssetList>(), {"settings/*.yaml"}, Read<AssetList>);

}  // namespace

const Type<AssetList> AssetList::type{"Zelk::AssetList", Object::type, {{"values", &AssetList::values}}};
const Type<LibrarySettings::UIStyle> LibrarySettings::UIStyle::type{"Zelk::LibrarySettings.UIStyle",
                                                                    {{"fontAsset", &UIStyle::fontAsset},
                                                                     {"bluredBG", &UIStyle::bluredBG},
                                                                     {"circleSprite", &UIStyle::circleSprite},
                                                                     {"material", &UIStyle::material}}};
const Type<LibrarySettings::Marks> LibrarySettings::Marks::type{"Zelk::LibrarySettings.Marks",
                                                                {{"loadingMark", &Marks::loadingMark},
                                                                 {"savingMark", &Marks::savingMark},
                                                                 {"processingMark", &Marks::processingMark},
                                                                 {"touchMark", &Marks::touchMark}}};
const Type<LibrarySettings> LibrarySettings::type{
    "Zelk::LibrarySettings",
    Object::type,
    {{"screenOrientaion", &LibrarySettings::screenOrientaion},
     {"enableScreenRecording", &LibrarySettings::enableScreenRecording},
     {"autoLoadList", &LibrarySettings::autoLoadList},
     {"colorPalette", &LibrarySettings::colorPalette},
     {"uistyle", &LibrarySettings::uistyle},
     {"marks", &LibrarySettings::marks},
     {"enableBeatDetectorManager", &LibrarySettings::enableBeatDetectorManager},
     {"defaultFramerate", &LibrarySettings::defaultFramerate},
     {"lowerLimitUpdateFramerate", &LibrarySettings::lowerLimitUpdateFramerate},
     {"fixedFramerate", &LibrarySettings::fixedFramerate},
     {"defaultDPI", &LibrarySettings::defaultDPI},
     {"twitterURL", &LibrarySettings::twitterURL},
     {"creditTextList", &LibrarySettings::creditTextList},
     {"lastDateTime", &LibrarySettings::lastDateTime}},
    {.outlivesQuit = true}};
const Type<FirstLoadObjects> FirstLoadObjects::type{
    "Zelk::FirstLoadObjects", Object::type, {}, {.startUp = 0}};

std::vector<Ref<Object>> AssetList::Flatten() const {
    std::vector<Ref<Object>> all;
    for (const Ref<Object>& value : values) {
        if (auto* list = dynamic_cast<AssetList*>(value.Get()))
            std::ranges::copy(list->Flatten(), std::back_inserter(all));
        else if (value)
            all.push_back(value);
    }
    return all;
}

const Ref<LibrarySettings>& LibrarySettings::Instance() {
    return SingletonUtil::Require<LibrarySettings>([] {
        Ref<LibrarySettings> settings = Assets::TryLoad<LibrarySettings>(assetName);
        if (settings) return settings;
        Log::Error("The library settings cannot be loaded; all have their defaults.");
        return New<LibrarySettings>();
    });
}

bool LibrarySettings::IsLoaded() { return SingletonUtil::IsValid<LibrarySettings>(); }

Task<> LibrarySettings::LoadAsyncInstance() {
    if (IsLoaded()) co_return;
    auto load = Assets::Load(TypeOf<LibrarySettings>(), assetName);
    co_await First(load->Completed());
    SingletonUtil::Require<LibrarySettings>([&load] {
        Ref<LibrarySettings> settings(dynamic_cast<LibrarySettings*>(load->Result().Get()));
        return settings ? settings : New<LibrarySettings>();
    });
}

FirstLoadObjects::FirstLoadObjects() {
    Ref<AssetList> list = LibrarySettings::Instance()->autoLoadList;
    if (!list) return;
    for (const Ref<Object>& asset : list->Flatten())
        if (auto* original = dynamic_cast<SceneObject*>(asset.Get())) Instantiate(original)->Persist();
}

}  // namespace Zelk
