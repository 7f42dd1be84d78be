/*
 * Looks the manager up through SingletonUtil and asks the engine for the current listener at each
 * call, so the value published each frame follows changes.
 */
#include "zelk/app/sound/AudioListenerManager.h"

#include "engine/audio/AudioListener.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<AudioListenerManager> AudioListenerManager::type{"Zelk::AudioListenerManager", Component::type};

const Ref<AudioListenerManager>& AudioListenerManager::Instance() {
    return SingletonUtil::Require<AudioListenerManager>();
}

Ref<AudioListener> AudioListenerManager::CurrentAudioListener() const {
    return AudioListener::TryGetCurrent();
}

}  // namespace Zelk
