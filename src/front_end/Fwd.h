#pragma once

class MirokAudioClips;
class MirokAudioManager;
class SeButton;
