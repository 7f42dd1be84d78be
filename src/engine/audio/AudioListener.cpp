/*
 * Keeps the enabled listeners in the order of their enabling; when the front one is disabled, the
 * next takes over.
 */
#include "engine/audio/AudioListener.h"

#include <vector>

namespace Engine {

const Type<AudioListener> AudioListener::type{"AudioListener", Component::type};

static std::vector<AudioListener*> active;

Ref<AudioListener> AudioListener::TryGetCurrent() { return active.empty() ? nullptr : active.front(); }

void AudioListener::OnEnable() { active.push_back(this); }
void AudioListener::OnDisable() { std::erase(active, this); }

}  // namespace Engine
