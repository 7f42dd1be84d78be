#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Base of what looks different in another language, such as texts and pictures with letters.
class LocalizeTextBase : public Component {
public:
    static const Type<LocalizeTextBase> type;

    /// Called on all that are active whenever the language changes.
    virtual void OnChangedLanguage() = 0;
};

}  // namespace Zelk
