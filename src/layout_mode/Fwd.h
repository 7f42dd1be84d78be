#pragma once

class IPartsList;
class MirokLoadManager;
class NowTimeSettings;
class TrainList;
class TrainStartPoint;
enum class LayoutTime;
enum class LayoutTimeMask;
