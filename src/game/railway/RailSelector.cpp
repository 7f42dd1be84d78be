#include "game/railway/RailSelector.h"

#include "engine/cameras/VirtualCamera.h"
#include "game/railway/Rail.h"
#include "game/railway/TrainController.h"

using namespace Engine;

int RailSelector::Number() const { return track + 10 * rail->number; }
float RailSelector::Length() const { return rail->GetLength(track); }
Ref<TrainController> RailSelector::Train() const { return rail->GetTrain(track); }
void RailSelector::SetTrain(const Ref<TrainController>& train) { rail->SetTrain(track, train); }
float RailSelector::SearchMostNearPoint(Vector3 pos) const { return rail->SearchMostNearPoint(track, pos); }
Vector3 RailSelector::GetPos(float t) const { return rail->GetPos(track, t); }
float RailSelector::GetR(float t1, float t2) const { return rail->GetR(track, t1, t2); }
bool RailSelector::IsWarp(float t) const { return rail->IsWarp(track, t); }
Ref<VirtualCamera> RailSelector::StartCamera() const { return rail->StartCamera; }
