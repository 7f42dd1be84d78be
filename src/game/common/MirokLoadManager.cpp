#include "game/common/MirokLoadManager.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "zelk/app/loading/LoaderUtility.h"

using namespace Engine;
using namespace Zelk;

const Type<MirokLoadManager> MirokLoadManager::type{"MirokLoadManager", Object::type};

namespace {

using Model = DataCacheOperation<Ref<SceneObject>>;
using Arrival = ReplaySubject<Ref<SceneObject>>;

/// Hands on the model, or null when it has failed.
MirokLoadManager::Callback TellArrival(const std::shared_ptr<Arrival>& arrival) {
    return [arrival](const Model& model) {
        if (model.state == DataCacheState::Cached || model.state == DataCacheState::Failed)
            arrival->Push(model.value);
    };
}

Task<Ref<SceneObject>> WaitForModel(std::shared_ptr<Arrival> arrival, MirokLoadManager::Holder holder,
                                    Ref<Object> bindTo) {
    holder->EndWith(bindTo);
    Ref<SceneObject> model = co_await First(arrival->Stream(), bindTo->GetLifetime().Token());
    if (!model) throw InvalidOperationError("Failed Load Cargon");
    co_return model;
}

}  // namespace

MirokLoadManager::Holder MirokLoadManager::LoadTrain(const std::string& address, Callback callback) {
    return trainCargonLoader.Load<SceneObject>(address, std::move(callback));
}

MirokLoadManager::Holder MirokLoadManager::LoadStructure(const std::string& address, Callback callback) {
    return structureCargonLoader.Load<SceneObject>(address, std::move(callback));
}

Task<Ref<SceneObject>> MirokLoadManager::LoadTrain(const std::string& address, const Ref<Object>& bindTo) {
    auto arrival = std::make_shared<Arrival>();
    return WaitForModel(arrival, LoadTrain(address, TellArrival(arrival)), bindTo);
}

Task<Ref<SceneObject>> MirokLoadManager::LoadStructure(const std::string& address,
                                                       const Ref<Object>& bindTo) {
    auto arrival = std::make_shared<Arrival>();
    return WaitForModel(arrival, LoadStructure(address, TellArrival(arrival)), bindTo);
}

void MirokLoadManager::LoadImage(const std::string& address, const Ref<SceneObject>& object,
                                 std::string_view nothingCase) {
    spriteLoader.LoadAndSetUI(ImageLoadType::FromCargon, address, object, nothingCase);
}

void MirokLoadManager::LoadImage(const std::string& address, const Ref<Picture>& image,
                                 std::string_view nothingCase) {
    if (image) LoadImage(address, image->GetSceneObject(), nothingCase);
}

void MirokLoadManager::LoadImageBase64String(const std::string& imageData, const Ref<Picture>& image,
                                             std::string_view nothingCase) {
    if (!image) return;
    spriteLoader.LoadAndSetUI(ImageLoadType::FromBase64String, imageData, image->GetSceneObject(),
                              nothingCase);
}

bool MirokLoadManager::Clean() {
    bool isEmpty = true;
    auto clean = [&](auto& loader, const char* error) {
        if (loader.Clean()) return;
        Log::Error(error);
        isEmpty = false;
    };
    clean(trainCargonLoader, "!trainCargonLoader.Clean()");
    clean(structureCargonLoader, "!structureCargonLoader.Clean()");
    clean(spriteLoader, "!spriteLoader.Clean()");
    LoaderUtility::Clean();
    return isEmpty;
}
