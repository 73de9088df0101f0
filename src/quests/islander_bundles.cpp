#include "quests/islander_bundles.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "progress/characters.h"
#include "quests/islanders.h"

std::vector<std::string> IslanderBundles::Of(int asleep) {
    std::vector<std::string> names;
    const auto characters = GameData<CharactersDataManager>();
    if (!characters) return names;
    auto islanders = characters->GetUnLockedCharacters();
    for (int i = 1; i <= asleep; ++i) islanders.push_back(characters->GetNextLockedCharacter(i));
    for (const int piece : islanders) {
        const auto* islander = Islander::ByPiece(piece);
        if (!islander) continue;
        std::string name = "graphics_character_" + std::string(islander->Id);
        std::ranges::transform(name, name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
        if (!Holds(names, name)) names.push_back(name);
    }
    return names;
}
