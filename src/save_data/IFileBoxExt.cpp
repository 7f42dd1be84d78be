// Removes entries from a file box by their names. RemovePattern compiles the expression once and
// tries it on each name, and RemoveGroup turns a plain prefix into such an expression and hands it
// on. The code unit width must be defined before pcre2.h is included, as that header chooses its
// functions by it.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <cctype>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "save_data/IFileBox.h"

namespace Zelk {

void IFileBoxExt::RemovePattern(IFileBox& box, std::string_view pattern) {
    int error = 0;
    PCRE2_SIZE place = 0;
    std::unique_ptr<pcre2_code, decltype(&pcre2_code_free)> code(
        pcre2_compile(PCRE2_SPTR(pattern.data()), pattern.size(), PCRE2_UTF | PCRE2_DOTALL, &error, &place,
                      nullptr),
        pcre2_code_free);
    if (!code)
        throw ArgumentError("IFileBoxExt::RemovePattern: '" + std::string(pattern) +
                            "' is no regular expression.");
    // Sized for this pattern and used again for each name; both pointers free their memory when an
    // exception passes.
    std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> match(
        pcre2_match_data_create_from_pattern(code.get(), nullptr), pcre2_match_data_free);
    for (const FileBoxKey& name : box.GetFiles()) {
        const std::string& text = name.Value();
        // Negative results are "no match" as well as errors, and both leave the entry in place.
        // The match may lie anywhere in the name.
        if (pcre2_match(code.get(), PCRE2_SPTR(text.data()), text.size(), 0, 0, match.get(), nullptr) < 0)
            continue;
        Log::Information(Format("del {0}", text));
        box.Remove(name);
    }
}

void IFileBoxExt::RemoveGroup(IFileBox& box, std::string_view group) {
    // The group "a.b" becomes "^a\.b.", which finds "a.bc" but not "axbc". Bytes from 0x80 up stay
    // unescaped, so that UTF-8 letters are not torn apart.
    std::string pattern = "^";
    for (char letter : group) {
        // Only letters and digits may not be escaped.
        if ((letter & 0x80) == 0 && !std::isalnum(letter)) pattern += '\\';
        pattern += letter;
    }
    // The last dot asks for one more character, so an entry named exactly like the group stays. An
    // empty group gives "^." and removes every entry whose name is not empty.
    RemovePattern(box, pattern + ".");
}

}  // namespace Zelk
