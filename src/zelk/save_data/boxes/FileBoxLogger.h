#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Tells an IFileBoxLogger the stored size of each entry that is written or read.
class FileBoxLogger final : public FileBoxLayer {
public:
    FileBoxLogger(std::shared_ptr<IFileBoxLogger> logger, std::shared_ptr<IFileBox> filebox)
        : FileBoxLayer(std::move(filebox)), logger(std::move(logger)) {}

    void Write(const FileBoxKey& name, SaveRawData data) override {
        filebox->Write(name, std::move(data));
        logger->Write(name, filebox->GetSaveDataSize(name));
    }
    SaveRawData Read(const FileBoxKey& name) override {
        SaveRawData data = filebox->Read(name);
        logger->Read(name, filebox->GetSaveDataSize(name));
        return data;
    }

private:
    std::shared_ptr<IFileBoxLogger> logger;
};

}  // namespace Zelk
