#pragma once

#include "zelk/app/loading/CargonLoader.h"
#include "zelk/app/loading/SpriteLoader.h"
#include "zelk/core/objects/SingletonUtil.h"

/// Loads what the game shows beside its scenes: models of cars and structures, pictures of the UI, and small
/// files. Each is loaded once for all callers, and stays as long as a holder of it lives, or longer when
/// there is room. Main thread only.
class MirokLoadManager final : public Engine::Object {
public:
    using Holder = Zelk::CargonLoader::Holder;
    using Callback =
        Engine::Function<void(const Zelk::DataCacheOperation<Engine::Ref<Engine::SceneObject>>&)>;

    static const Engine::Type<MirokLoadManager> type;
    static const Engine::Ref<MirokLoadManager>& Instance() {
        return Zelk::SingletonUtil::Require<MirokLoadManager>();
    }

    // Models, as patterns for copies. The callback is told the state of the load, at once and at every
    // change, until the holder is disposed.
    Holder LoadTrain(const std::string& address, Callback callback);
    Holder LoadStructure(const std::string& address, Callback callback);
    // The same for tasks: the model stays until the object ends. Fails when it cannot be loaded.
    Engine::Task<Engine::Ref<Engine::SceneObject>> LoadTrain(const std::string& address,
                                                             const Engine::Ref<Engine::Object>& bindTo);
    Engine::Task<Engine::Ref<Engine::SceneObject>> LoadStructure(const std::string& address,
                                                                 const Engine::Ref<Engine::Object>& bindTo);

    /// Loads inside the call, and keeps the result. Null when there is no such file.
    template <class T>
    Engine::Ref<T> LoadSmallData(const std::string& path) {
        return smallDataLoader.Load<T>(path);
    }

    // Pictures on objects of the UI, with the name of a stand-in: see SpriteLoader.
    void LoadImage(const std::string& address, const Engine::Ref<Engine::SceneObject>& object,
                   std::string_view nothingCase = "Transparent");
    void LoadImage(const std::string& address, const Engine::Ref<Engine::Picture>& image,
                   std::string_view nothingCase = "Transparent");
    void LoadImageBase64String(const std::string& imageData, const Engine::Ref<Engine::Picture>& image,
                               std::string_view nothingCase);
    void LoadImageUserIcon(const std::string& imageData, const Engine::Ref<Engine::Picture>& image) {
        LoadImageBase64String(imageData, image, "Transparent");
    }

    /// Releases all that has no holder. False, with a line in the log, when something is still held.
    bool Clean();

private:
    Zelk::CargonLoader trainCargonLoader{10, 20};
    Zelk::CargonLoader structureCargonLoader{50, 300};
    Zelk::SpriteLoader spriteLoader{100, 200};
    Zelk::CargonSmallDataLoader smallDataLoader;
};
