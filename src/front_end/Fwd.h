/*
 * Declares classes by name for code that needs no more.
 */
#pragma once

class ButtonElement;
class MirokAudioClips;
class MirokAudioManager;
class SceneChanger;
class SeButton;
