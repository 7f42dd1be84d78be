/*
 * Describes AssetGUIDRef by its one field, under the name "value".
 */
#include "zelk/core/lookups/CargonUtil.h"

namespace Zelk {

const Type<AssetGUIDRef> AssetGUIDRef::type{"Zelk::AssetGUIDRef", {{"value", &AssetGUIDRef::value}}};

}  // namespace Zelk
