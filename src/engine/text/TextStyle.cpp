/*
 * Pairs names with pointers to the members of TextStyle, so that code which knows the Type can
 * reach a style's values by name.
 */
#include "engine/text/TextStyle.h"

#include "engine/base/Type.h"

namespace Engine {

// The names are plain strings: renaming a member leaves its name here as it was, and a new member
// is missing until it gets an entry. The defaulted comparison in the header, in contrast, takes in
// new members by itself. Alignments and overflow are enumerations, whose values have their own
// names in the header's enumerationNames.
const Type<TextStyle> TextStyle::type{"TextStyle",
                                      {{"isRich", &TextStyle::isRich},
                                       {"size", &TextStyle::size},
                                       {"color", &TextStyle::color},
                                       {"weight", &TextStyle::weight},
                                       {"lineSpacing", &TextStyle::lineSpacing},
                                       {"horizontal", &TextStyle::horizontal},
                                       {"vertical", &TextStyle::vertical},
                                       {"isWrapped", &TextStyle::isWrapped},
                                       {"overflow", &TextStyle::overflow},
                                       {"page", &TextStyle::page},
                                       {"isBestFit", &TextStyle::isBestFit},
                                       {"minimumSize", &TextStyle::minimumSize},
                                       {"maximumSize", &TextStyle::maximumSize},
                                       {"outlineColor", &TextStyle::outlineColor},
                                       {"outlineWidth", &TextStyle::outlineWidth},
                                       {"shadowColor", &TextStyle::shadowColor},
                                       {"shadowOffset", &TextStyle::shadowOffset},
                                       {"shadowSoftness", &TextStyle::shadowSoftness}}};

}  // namespace Engine
