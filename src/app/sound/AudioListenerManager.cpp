/*
 * Asks the engine for the listener anew at each call. The observable value is filled from the same
 * answer, so it can lag behind until the next update.
 */
#include "app/sound/AudioListenerManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/audio/AudioListener.h"

namespace Zelk {

const Type<AudioListenerManager> AudioListenerManager::type{"Zelk::AudioListenerManager", Component::type};

const Ref<AudioListenerManager>& AudioListenerManager::Instance() {
    return SingletonUtil::Require<AudioListenerManager>();
}

Ref<AudioListener> AudioListenerManager::CurrentAudioListener() const {
    return AudioListener::TryGetCurrent();
}

}  // namespace Zelk
