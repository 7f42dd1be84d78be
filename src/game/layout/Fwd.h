#pragma once

class LayoutContents;
class LayoutMode;
class LayoutModePartsUI;
class LayoutModeSaveDataManager;
class PartsUI;
class PlacedModel;
