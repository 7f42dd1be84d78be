#pragma once

#include <exception>

namespace Engine {

/// For steps that must all be taken, even when some of them throw: the first error is thrown at the end.
class FirstError {
public:
    template <class Step>
    void Try(Step step) {
        try {
            step();
        } catch (...) {
            if (!error) error = std::current_exception();
        }
    }
    void Rethrow() const {
        if (error) std::rethrow_exception(error);
    }

private:
    std::exception_ptr error;
};

}  // namespace Engine
