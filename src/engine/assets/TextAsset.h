#pragma once

#include <string>

#include "engine/base/Type.h"

namespace Engine {

/// A file of the content as it is, text or not: `.bytes`, `.json` and `.txt`.
class TextAsset final : public Object {
public:
    static const Type<TextAsset> type;

    explicit TextAsset(std::string content) : content(std::move(content)) {}
    const std::string& Content() const { return content; }

private:
    std::string content;
};

}  // namespace Engine
