#pragma once

class CrossingCar;
class IRail;
class Rail;
class RailInterp;
class RailPoint;
class RailSelector;
class RoadCrossing;
class SwitchTimeObject;
class TrainCoach;
class TrainController;
class TrainInnerBounds;
class TrainViewer;
