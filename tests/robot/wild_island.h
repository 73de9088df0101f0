#pragma once
#include "engine/system/random.h"
#include "fields/fog_save.h"
#include "fields/test_field.h"

// A profile with the whole main island: without fogs, but with trees and pieces at random.
inline std::shared_ptr<UserProfile> WildIsland(Random& random) {
    const std::shared_ptr<UserProfile> profile = DefaultProfileBuilder::Create();
    std::vector<std::string> fogs;
    const TestFieldData data(profile);
    for (const auto& fog : GameData<FogsDataManager>()->Fogs()) fogs.push_back(fog->Uid);
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(fogs));
    const TestField game(profile);
    constexpr int kinds[] = {PieceType::A1, PieceType::A1, PieceType::A2, PieceType::B1, PieceType::OB1_A};
    for (const auto& p : BoardPosition::GetRect(game.At(0, 0), 40, 40))
        if (game.Logic().IsEmpty(p) && random.Below(2) == 0) game.Put(kinds[random.Below(std::size(kinds))], p.X, p.Y);
    return game.SaveAndLoad();
}
