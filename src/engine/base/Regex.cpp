/*
 * Compiles a pattern with PCRE2 in the constructor and searches texts with the result.
 */
#include "engine/base/Regex.h"

#include "engine/base/Errors.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Engine {

Regex::Regex(std::string_view expression) {
    int error = 0;
    std::size_t place = 0;
    pcre2_code* compiled =
        pcre2_compile(reinterpret_cast<PCRE2_SPTR>(expression.data()), expression.size(),
                      PCRE2_DOTALL | PCRE2_UTF | PCRE2_MATCH_INVALID_UTF, &error, &place, nullptr);
    if (!compiled) {
        PCRE2_UCHAR reason[256] = {};
        pcre2_get_error_message(error, reason, sizeof reason);
        throw ArgumentError("Regex: '" + std::string(expression) + "' at " + std::to_string(place) + ": " +
                            reinterpret_cast<const char*>(reason));
    }
    // From here the pointer frees the code, with a deleter that it remembers although the member's
    // type is only void.
    code = std::shared_ptr<pcre2_code>(compiled, pcre2_code_free);
    pcre2_jit_compile(compiled, PCRE2_JIT_COMPLETE);  // Where the machine cannot, it is interpreted.
}

bool Regex::IsFoundIn(std::string_view text) const {
    const auto* compiled = static_cast<const pcre2_code*>(code.get());
    // Matching writes here and not into the shared code, so each call has its own.
    std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> found(
        pcre2_match_data_create(1, nullptr), pcre2_match_data_free);
    // One pair of offsets is too few for an expression with groups: "(a)b" found in "ab" gives 0,
    // hence >= 0. Negative results are no match or an error.
    return pcre2_match(compiled, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), 0, 0, found.get(),
                       nullptr) >= 0;
}

}  // namespace Engine
