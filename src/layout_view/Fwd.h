#pragma once

class IRail;
class Rail;
class RailInterp;
class RailPoint;
class RailSelector;
class SwitchTimeObject;
class TrainCoach;
class TrainController;
class TrainInnerBounds;
