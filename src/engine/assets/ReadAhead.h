#pragma once

#include "engine/assets/Assets.h"

namespace Engine {

/// Reads on another thread what will be wanted soon: a description, the assets that it names, and what those
/// name in turn. The main thread then makes the assets one after the other, without having to wait for a
/// file. They stay as long as this does. What cannot be read is left to whoever asks for it.
class ReadAhead {
public:
    /// The function runs on the other thread.
    explicit ReadAhead(Function<Data()> readDescription);
    ReadAhead(const ReadAhead&) = delete;
    ~ReadAhead();

    /// Makes the assets that have been read, until this moment of the clock, but at least one. True when all
    /// is there.
    bool IsReady(double end);
    /// Throws what kept it from being read.
    const Data& Description() const;

private:
    struct Job;
    std::shared_ptr<Job> job;
    std::size_t next = 0;
    std::vector<Ref<Object>> made;
};

}  // namespace Engine
