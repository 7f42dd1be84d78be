/*
 * Reads a tree of groups from a description and works out how loud each group is. The mixer holds
 * the groups in one flat list, parents before children, linked by index. Group objects are made on
 * demand by FindGroups and refer back to the mixer by index, so a changed volume shows in the next
 * Gain without any notice.
 */
#include "engine/audio/AudioMixer.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Description.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

namespace Engine {

const Type<AudioMixer> AudioMixer::type{"AudioMixer", Object::type};
const Type<AudioMixerGroup> AudioMixerGroup::type{"AudioMixerGroup", Object::type};

static const AssetLoader mixerLoader(TypeOf<AudioMixer>(), {"sounds/*.yaml"}, [](const AssetFile& file) {
    return Ref<Object>(AudioMixer::FromData(ReadDescription(file)));
});

// The part behind the "@" is looked up as the end of a path, and the first match in the file's
// order wins. A missing mixer, an empty part and an unknown group all end in the same error.
static const AssetLoader groupLoader(TypeOf<AudioMixerGroup>(), {"sounds/*.yaml"}, [](const AssetFile& file) {
    Ref<AudioMixer> mixer = Assets::TryLoad<AudioMixer>(file.name);
    std::vector<Ref<AudioMixerGroup>> found;
    if (mixer && !file.part.empty()) found = mixer->FindGroups(file.part);
    if (found.empty()) throw KeyNotFoundError(file.path + ": there is no group '" + file.part + "'");
    return Ref<Object>(found.front());
});

constexpr float silence = -80;

Ref<AudioMixer> AudioMixer::FromData(const Data& data) {
    Ref<AudioMixer> mixer = New<AudioMixer>();
    mixer->AddGroups(data, -1);
    return mixer;
}

// Parents are passed as an index, because the list grows during the recursion and a reference into
// it would not survive.
void AudioMixer::AddGroups(const Data& data, int parent) {
    if (!data.IsMap()) data.Fail("groups are expected here");
    for (const Data& each : data.Items()) {
        Group group{.path = each.Name(), .parent = parent};
        if (parent >= 0) group.path = groups[parent].path + "/" + group.path;
        if (!each.IsMap() && !each.IsNone()) each.Fail("a group is a list of its settings");
        const Data* children = nullptr;
        for (const Data& entry : each.Items()) {
            if (entry.Name() == "volume") {
                group.volumeInFile = group.volume = float(entry.AsNumber());
            } else if (entry.Name() == "exposes") {
                if (TryFindExposed(entry.AsText())) entry.Fail("'" + entry.AsText() + "' is exposed twice");
                group.exposed = entry.AsText();
            } else if (entry.Name() == "groups") {
                // Only remembered for now: the group has to be in the list before its children can
                // point to it, and settings may still follow this entry.
                children = &entry;
            } else {
                entry.Fail("a group has no '" + entry.Name() + "'");
            }
        }
        groups.push_back(std::move(group));
        if (children) AddGroups(*children, int(groups.size()) - 1);
    }
}

std::vector<Ref<AudioMixerGroup>> AudioMixer::FindGroups(std::string_view subPath) {
    std::vector<Ref<AudioMixerGroup>> found;
    // The slash in front of both sides makes whole names match: "Steps" finds "Effects/Steps" but
    // not "Effects/Footsteps".
    std::string end = "/" + std::string(subPath);
    for (int i = 0; i < int(groups.size()); i++) {
        if (!subPath.empty() && !("/" + groups[i].path).ends_with(end)) continue;
        // An object that is still in use is handed out again, so a group has one object at a time.
        // The list holds a plain pointer, which keeps nothing alive.
        if (groups[i].object)
            found.emplace_back(groups[i].object);
        else
            groups[i].object = found.emplace_back(New<AudioMixerGroup>(this, i)).Get();
    }
    return found;
}

// Groups that expose nothing have an empty name here, so an empty name must find none. The pointer
// leads into the list and holds only until that grows.
AudioMixer::Group* AudioMixer::TryFindExposed(std::string_view name) {
    auto found = std::ranges::find(groups, name, &Group::exposed);
    return found == groups.end() || name.empty() ? nullptr : &*found;
}

std::optional<float> AudioMixer::TryGetVolume(std::string_view name) {
    if (const Group* group = TryFindExposed(name)) return group->volume;
    return {};
}

bool AudioMixer::SetVolume(std::string_view name, float decibels) {
    Group* group = TryFindExposed(name);
    if (group) group->volume = decibels;
    return group;
}

bool AudioMixer::ClearVolume(std::string_view name) {
    Group* group = TryFindExposed(name);
    if (group) group->volume = group->volumeInFile;
    return group;
}

const std::string& AudioMixerGroup::Path() const { return mixer->groups[index].path; }

std::string_view AudioMixerGroup::Name() const {
    std::string_view path = Path();
    // Without a slash, rfind gives npos, and adding 1 wraps to 0: the whole path is the name.
    return path.substr(path.rfind('/') + 1);
}

// Decibels add up where factors would multiply: -3 in a group whose parent has -3 makes -6, a
// factor of about 0.5.
float AudioMixerGroup::Gain() const {
    if (!mixer) return 1;
    float decibels = 0;
    for (int i = index; i >= 0; i = mixer->groups[i].parent) {
        float volume = mixer->groups[i].volume;
        // Each volume is tested by itself, so one silent group silences all below it, while -50
        // under -50 still gives a tiny factor. Written this way round, the test also catches NaN.
        if (!(volume > silence)) return 0;
        decibels += volume;
    }
    return std::pow(10.f, decibels / 20);
}

// Clears the plain pointer in the list, so that FindGroups makes a new object next time instead of
// handing out this one.
void AudioMixerGroup::OnEnd() {
    if (mixer) mixer->groups[index].object = nullptr;
}

}  // namespace Engine
