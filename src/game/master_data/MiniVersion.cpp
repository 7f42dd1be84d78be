/*
 * Gives the edition object its engine type and fetches the one instance through SingletonUtil.
 */
#include "game/master_data/MiniVersion.h"

#include "zelk/core/objects/SingletonUtil.h"

const Engine::Type<MiniVersion> MiniVersion::type{
    "MiniVersion", Engine::Object::type, {}, {.outlivesQuit = true}};

const Engine::Ref<MiniVersion>& MiniVersion::Instance() {
    return Zelk::SingletonUtil::Require<MiniVersion>();
}
