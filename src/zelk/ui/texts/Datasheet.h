#pragma once

#include <string>
#include <vector>

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"
#include "zelk/core/lookups/GlobalCallback.h"

namespace Zelk {

/// Base of sheets whose rows are all of one type, for tools that fill or show any of them.
class DatasheetBase : public Object {
public:
    /// Which pages of a document the rows come from: the named ones, or all but the disabled ones.
    struct Details {
        std::string target;
        std::vector<std::string> sheets;
        std::vector<std::string> disableSheets;
    };

    virtual const std::type_info& GetElementType() const = 0;
    /// Calls the function with the address of each row.
    virtual void VisitList(const Function<void(void*)>& visit) = 0;

    Details details;
};

template <class T>
class Datasheet : public DatasheetBase {
public:
    const std::type_info& GetElementType() const override { return typeid(T); }
    void VisitList(const Function<void(void*)>& visit) override {
        for (T& row : values) visit(&row);
    }

    std::vector<T> values;
};

/// Marks functions that fill sheets.
struct DatasheetImpoterAttribute : GlobalCallbackAttribute {};

}  // namespace Zelk
