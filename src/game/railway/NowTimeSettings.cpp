/*
 * Defines the type entry of NowTimeSettings, which names no members.
 */
#include "game/railway/NowTimeSettings.h"

#include "engine/base/Type.h"

const Engine::Type<NowTimeSettings> NowTimeSettings::type{"NowTimeSettings", Engine::Object::type};
