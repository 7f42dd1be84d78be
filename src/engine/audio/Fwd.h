/*
 * Names the audio classes for headers that need no definitions.
 */
#pragma once

namespace Engine {

class AudioClip;
class AudioListener;
class AudioMixer;
class AudioMixerGroup;
class AudioSource;
class AudioTap;
class SoundReader;

}  // namespace Engine
