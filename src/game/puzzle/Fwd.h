#pragma once

// Puzzle mode: the player takes the parts of a model kit out of a tray and puts them together against the
// clock.
//
// | part of it                             | where                                                      |
// |----------------------------------------|------------------------------------------------------------|
// | a part, and a sub-assembly of parts    | ModelParts, ModelPartsBase                                 |
// | where a part goes                      | NextModelParts, the ghost; ModelPartsGlue, what is glued   |
// | which parts are placed, and which next | PuzzleModeModelPlacedManager, the registry and its rule    |
// | the kit of the loaded scenes           | PuzzleKit                                                  |
// | the screen                             | PuzzleMode, PuzzleScreens.h                                |
// | its states                             | PuzzlePlayStates.h, PuzzleResultStates.h                   |
// | the tray                               | PuzzleModePartsUI, its cards PartsUI, CaptureManager       |
// | undo and redo                          | PuzzleModeSaveData                                         |
// | best times                             | PuzzleClearTimeSaveData                                    |
//
// Kits are scenes of their own, "PuzzleHouse_easy" for example. They are loaded beside "PuzzleSceneBase",
// which has cameras, light, mat and UI.

class CaptureManager;
class ModelParts;
class ModelPartsBase;
class ModelPartsGlue;
class ModelPartsGlueDestenation;
class ModelPartsGlueSimplePolygon;
class ModelPartsHintMarkManager;
class NextModelParts;
class PuzzleClearTimeSaveData;
class PuzzleMode;
class PuzzleModeModelPlacedManager;
class PuzzleModePartsUI;
class PuzzleModeSaveData;
struct ParentTransformState;
struct PuzzleKit;
