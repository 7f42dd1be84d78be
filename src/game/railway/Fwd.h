/*
 * Declares the railway types by name, so that headers can refer to them without including their
 * definitions.
 */
#pragma once

class CrossingCar;
class IPartsList;
class IRail;
class NowTimeSettings;
class Rail;
class RailInterp;
class RailPoint;
class RailSelector;
class RoadCrossing;
class Structure;
class StructureList;
class SwitchTimeObject;
class TrainCoach;
class TrainController;
class TrainInnerBounds;
class TrainList;
class TrainStartPoint;
enum class LayoutTime;
enum class LayoutTimeMask;
