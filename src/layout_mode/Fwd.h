#pragma once

class IPartsList;
class LayoutContents;
class LayoutMode;
class LayoutModePartsUI;
class LayoutModeSaveDataManager;
class MirokLoadManager;
class NowTimeSettings;
class PartsUI;
class PlacedModel;
class Structure;
class StructureList;
class TrainList;
class TrainStartPoint;
enum class LayoutTime;
enum class LayoutTimeMask;
