#pragma once

class NowTimeSettings;
enum class LayoutTime;
enum class LayoutTimeMask;
