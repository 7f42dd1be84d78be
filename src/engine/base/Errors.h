#pragma once

#include <exception>
#include <string>

namespace Engine {

/// What the engine and everything above it throw. A caller's mistake throws where it is made and names
/// function and value; bad outside data is a logged reason instead. Every kind is an Error, but for
/// OperationCancelled, which is no failure: tasks end silently with it.
class Error : public std::exception {
public:
    explicit Error(std::string text) : text(std::move(text)) {}
    const char* what() const noexcept override { return text.c_str(); }

private:
    std::string text;
};

class OperationCancelled : public std::exception {
public:
    const char* what() const noexcept override { return "The operation was cancelled."; }
};

/// Thrown by `->` on a Ref that is null or whose object was destroyed.
struct NullReferenceError : Error {
    using Error::Error;
};
struct InvalidOperationError : Error {
    using Error::Error;
};
struct InvalidCastError : Error {
    using Error::Error;
};
struct FormatError : Error {
    using Error::Error;
};
struct KeyNotFoundError : Error {
    using Error::Error;
};
struct NotImplementedError : Error {
    using Error::Error;
};
struct NotSupportedError : Error {
    using Error::Error;
};

struct ArgumentError : Error {
    using Error::Error;
};
struct ArgumentNullError : ArgumentError {
    using ArgumentError::ArgumentError;
};
struct ArgumentOutOfRangeError : ArgumentError {
    using ArgumentError::ArgumentError;
};
struct IndexOutOfRangeError : Error {
    using Error::Error;
};

/// Files, streams and devices.
struct IoError : Error {
    using Error::Error;
};
struct EndOfStreamError : IoError {
    using IoError::IoError;
};

}  // namespace Engine
