#include "game/railway/TrainStartPoint.h"

const Engine::Type<TrainStartPoint> TrainStartPoint::type{
    "TrainStartPoint", Engine::Component::type, {{"length", &TrainStartPoint::length}}};
