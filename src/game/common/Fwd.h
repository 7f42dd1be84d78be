#pragma once

class ButtonElement;
class CancelButtonElement;
class MirokAudioClips;
class MirokAudioManager;
class SceneChanger;
class SeButton;
class TrainViewer;
