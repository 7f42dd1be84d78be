/*
 * Defines the component's type, without saved fields of its own, and leaves finding the one
 * instance to SingletonUtil::Require.
 */
#include "zelk/core/objects/DontDestroyDefaultRoot.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<DontDestroyDefaultRoot> DontDestroyDefaultRoot::type{"Zelk::DontDestroyDefaultRoot",
                                                                Component::type};

const Ref<DontDestroyDefaultRoot>& DontDestroyDefaultRoot::Instance() {
    return SingletonUtil::Require<DontDestroyDefaultRoot>();
}

}  // namespace Zelk
