#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// Pages of text and pictures that explain a screen, or a tip. "--" parts the pages.
struct MTutorial {
    MasterData::RowText Key;
    MasterData::RowText Text_ja;
    MasterData::RowText Text_en;
    MasterData::RowText Image_ja;  // Names of pictures, in the order of the pages.
    MasterData::RowText Image_en;
    bool Tips = false;  // Also shown while something loads.

    // In the player's language.
    const MasterData::RowText& GetText() const;
    const MasterData::RowText& GetImage() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MTutorialTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MTutorial& FromId(std::string_view id);
    /// By Key.
    static std::vector<const MTutorial*> All();

    static constexpr std::string_view tableName = "MTutorial";
    static constexpr auto primaryKey = &MTutorial::Key;
    static const Engine::Type<MTutorial> type;
};
