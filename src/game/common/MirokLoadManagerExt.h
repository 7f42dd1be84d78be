#pragma once

#include "game/common/MirokLoadManager.h"

/// For screens that show pictures by their addresses, and nothing until they are there.
struct MirokLoadManagerExt {
    static void LoadImage(const Engine::Ref<Engine::SceneObject>& object, const std::string& address) {
        MirokLoadManager::Instance()->LoadImage(address, object);
    }
    static void LoadImage(const Engine::Ref<Engine::Picture>& image, const std::string& address) {
        MirokLoadManager::Instance()->LoadImage(address, image);
    }
};
