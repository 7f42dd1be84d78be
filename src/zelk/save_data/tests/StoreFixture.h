/*
 * Gives each store test a folder that lives as long as the test, and fails the test if logged
 * problems are left that it has not fetched with TakeErrors.
 */
#pragma once

#include <gmock/gmock.h>
#include <unistd.h>

#include <mutex>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// A folder of its own, and an ear for errors, which each test must expect by reading them.
class StoreFixture : public testing::Test {
protected:
    StoreFixture() { Files::CreateFolder(folder); }
    ~StoreFixture() override {
        // Deleting comes before the check, so that problems logged by the deletion count too.
        Files::Delete(folder);
        EXPECT_THAT(TakeErrors(), testing::IsEmpty());
    }

    std::vector<std::string> TakeErrors() {
        std::lock_guard guard(lock);
        // Empties the list as well, so each entry is handed out once.
        return std::exchange(errors, {});
    }

    static SaveRawData Bytes(std::string bytes, SaveDataVersion version = {}) {
        return SaveRawData(ByteRange(std::move(bytes)), version);
    }
    static std::string Read(IFileBox& box, const std::string& name) {
        SaveRawData data = box.Read(name);
        return data.IsEmpty() ? "" : data.GetStringData();
    }
    static std::vector<std::string> Names(const std::vector<FileBoxKey>& keys) {
        std::vector<std::string> names;
        for (const FileBoxKey& key : keys) names.push_back(key.Value());
        return names;
    }

    // The process id keeps test processes that run side by side apart.
    const std::string folder = testing::TempDir() + "Store" + std::to_string(getpid());

private:
    std::mutex lock;
    std::vector<std::string> errors;
    // Declared last, so it is destroyed before the lock and the list that it uses.
    Log::Listener listener{[this](const Log::Entry& entry) {
        std::lock_guard guard(lock);
        if (entry.level != Log::Level::Information) errors.push_back(entry.text);
    }};
};

}  // namespace Zelk
