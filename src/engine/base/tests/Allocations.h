#pragma once

#include <malloc.h>

#include <cstddef>

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

namespace Engine {

/// Counts what this thread allocates from here on. Only in the checked build; elsewhere it stays 0.
class Allocations {
public:
    int Count() const { return total - before; }

    /// Bytes that all threads have allocated and not freed, in every build.
    static std::size_t InUse() {
#if __has_feature(address_sanitizer)
        return __sanitizer_get_current_allocated_bytes();
#else
        struct mallinfo2 figures = mallinfo2();
        return figures.uordblks + figures.hblkhd;
#endif
    }

private:
    static inline thread_local int total = 0;
#if __has_feature(address_sanitizer)
    [[maybe_unused]] static inline const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, std::size_t) { total++; }, [](const volatile void*) {});
#endif
    int before = total;
};

}  // namespace Engine
