#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Engine {

/// Small texts that are kept by key from one run to the next, all in one JSON file. Changes are on the disk
/// after Save. A damaged file is moved aside, with a logged error, and the store begins empty.
class Preferences {
public:
    explicit Preferences(std::string file);

    bool Has(std::string_view key) const;
    /// Empty when nothing is kept under the key.
    std::string Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view value);
    void Delete(std::string_view key);
    /// False, with a logged error, when the disk refuses; the file then keeps what it held.
    bool Save();

private:
    void Load();

    std::string file;
    std::map<std::string, std::string, std::less<>> values;
    bool isChanged = false;
};

}  // namespace Engine
