/*
 * Keeps an entry for each mixer group whose volume it can set, and works out that volume from the
 * player's setting, the requests to be quieter and the decibels added to all groups. A setting
 * comes from AudioVolumeSettings through SetVolume0To1 into the entry's decibels. That change, a
 * change of requests or a loaded scene leads to ResetVolume, which sends all entries to the mixer
 * and then tells the listeners of OnValue. Without a mixer there are no entries.
 */
#include "zelk/app/sound/AudioVolumeManager.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioMixer.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/sound/AudioVolumeSettings.h"

namespace Zelk {

const Type<AudioVolumeManager> AudioVolumeManager::type{
    "Zelk::AudioVolumeManager", Object::type, {}, {.startUp = 0}};

const Ref<AudioVolumeManager>& AudioVolumeManager::Instance() {
    return SingletonUtil::Require<AudioVolumeManager>();
}

AudioVolumeManager::AudioVolumeManager() : audioMixer(Assets::TryLoad<AudioMixer>("GlobalAudioMixer")) {
    if (!audioMixer) return;
    for (const Ref<AudioMixerGroup>& group : audioMixer->FindGroups("")) AddItem(group);
    // Parents are sought once all entries exist, as the group above may come later in the list.
    // The pointers outlast growth of the vector because each entry is allocated on its own.
    for (const auto& item : items) item->parent = FindParent(*item);
    ApplicationUtil::OnSceneLoaded().Events().Subscribe(this, [this] { ResetVolume(); });
}

void AudioVolumeManager::AddItem(const Ref<AudioMixerGroup>& group) {
    std::string name(group->Name());
    if (!audioMixer->ClearVolume(name + "Volume")) return;
    Item& item = *items.emplace_back(std::make_unique<Item>());
    item.name = name;
    // Both names must be set before the subscriptions below, whose callbacks find the entry by
    // name and send its volume by exposedName.
    item.exposedName = name + "Volume";
    item.mixerGroup = group;
    item.limits.OnAnyChanged().Subscribe(this, [this] { ResetVolume(); });
    item.decibel.Subscribe(this, [this](float) { ResetVolume(); });
    AudioVolumeSettings::Instance()->OnValue().Subscribe(
        this, [this, name](const Ref<AudioVolumeSettings>& settings) {
            // The settings count evenly in decibels, SetVolume0To1 does not: a slider at 0.5 is
            // kept there as -40 and becomes about -23 here.
            SetVolume0To1(name, settings->GetVolume0To1(name));
        });
}

const AudioVolumeManager::Item* AudioVolumeManager::FindParent(const Item& item) const {
    const std::string& path = item.mixerGroup->Path();
    for (const auto& other : items)
        if (other->mixerGroup->Path() + "/" + item.name == path) return other.get();
    // The group above may have no entry; GetPath then starts with this group.
    return nullptr;
}

AudioVolumeManager::Item* AudioVolumeManager::Find(std::string_view name) const {
    for (const auto& item : items)
        if (item->name == name) return item.get();
    Log::Error("Not contain a name: " + std::string(name));
    return nullptr;
}

const ObservableValue<float>* AudioVolumeManager::VolumeDecibel(std::string_view name) const {
    const Item* item = Find(name);
    return item ? &item->decibel : nullptr;
}

float AudioVolumeManager::GetVolume0To1(std::string_view name) const {
    const ObservableValue<float>* decibel = VolumeDecibel(name);
    if (!decibel) return 0;
    // Undoes SetVolume0To1: -40 gives a share of 0.5 and a result of 0.25, and the root of 0.25
    // leads back to -40.
    float share = (decibel->Get() + 80) / 80;
    return share * share;
}

void AudioVolumeManager::SetVolume0To1(std::string_view name, float value) {
    if (const ObservableValue<float>* decibel = VolumeDecibel(name))
        decibel->Set(value <= 0.001f ? -80 : std::sqrt(value) * 80 - 80);
}

std::shared_ptr<IControlToken> AudioVolumeManager::Register(std::string_view name, float decibels,
                                                            bool enable) {
    Item* item = Find(name);
    if (!item) return NullControlToken();
    return item->limits.Register(decibels, enable);
}

Ref<AudioMixerGroup> AudioVolumeManager::GetAudioMixerGroup(std::string_view name) const {
    const Item* item = Find(name);
    return item ? item->mixerGroup : nullptr;
}

std::vector<std::string> AudioVolumeManager::GetKeys() const {
    std::vector<std::string> names;
    for (const auto& item : items) names.push_back(item->name);
    return names;
}

std::vector<std::string> AudioVolumeManager::GetHierarchyKeys() const {
    std::vector<std::string> paths;
    for (const auto& item : items) paths.push_back(item->GetPath());
    return paths;
}

void AudioVolumeManager::SetVolumeAddDecibel(float decibels) {
    addedDecibels = decibels;
    applied.Push();
}

void AudioVolumeManager::ResetVolume() {
    for (const auto& item : items) {
        float decibels = item->decibel.Get();
        if (item->limits.Enabled()) decibels = std::min(decibels, item->limits.Params());
        // The added decibels come after the limit and so can lift a group above it: a setting of
        // -10, a request of -20 and 5 added give -15.
        audioMixer->SetVolume(item->exposedName, std::clamp(decibels + addedDecibels, -80.f, 0.f));
    }
    applied.Push();
}

Observable<Ref<AudioVolumeManager>> AudioVolumeManager::OnValue() const {
    Ref<AudioVolumeManager> self(const_cast<AudioVolumeManager*>(this));
    return applied.Stream().Map([self] { return self; }).Prepend(self);
}

}  // namespace Zelk
