#include "old_saves/kites.h"
#include <algorithm>
#include "board/piece_ids.h"
#include "engine/base/json.h"
#include "engine/system/time.h"
#include "old_saves/raw_migration_utils.h"

namespace {
using namespace RawMigrationUtils;
using Positions = std::vector<std::string>;  // Each is "x,y,z".

bool IsSite(int piece) {
    return piece >= PieceType::EXT_A3Fake && piece <= PieceType::EXT_A9Fake && (piece - PieceType::EXT_A3Fake) % 2 == 0;
}
std::string Entry(int piece, const Positions& at) { return std::to_string(piece) + ":" + Joined(at, ";"); }

// Lets builders finish their kites at once, by setting the start of the work to a week ago. Deletes the records of kite
// sites without a builder. Returns the cells of the sites with a builder, by piece type.
OrderedMap<int, Positions> KeepBusySites(Json& save) {
    constexpr int kInProgress = 3;
    const auto week_ago = std::to_string((DeviceClock::UtcNow() - TimeSpan::Of(7 * 24 * 3600)).Unix());
    OrderedMap<int, Positions> busy;
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Buildings"), [&](std::string& building) {
        auto parts = Parts(building, ',');
        const int piece = Number(parts.at(0));
        if (!IsSite(piece)) return true;
        if (Number(parts.at(4)) != kInProgress) return false;
        parts.at(5) = week_ago;
        building = Joined(parts, ",");
        busy[piece].push_back(Joined({parts[1], parts[2], parts[3]}, ","));
        return true;
    });
    return busy;
}

void ReplaceKites(Json& save, OrderedMap<int, Positions> busy) {
    Positions added;
    std::vector<int> finished;
    bool faded = false;
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Pieces"), [&](std::string& piece) {
        const auto parts = Parts(piece, ':');
        const int id = Number(parts.at(0));
        auto at = Parts(parts.size() > 1 ? parts[1] : "", ';');
        if (id == PieceType::EXT_A9 && at.size() > 1) {
            added.push_back(Entry(id, {at.front()}));
            piece = Entry(PieceType::EXT_A9Fade, {at.begin() + 1, at.end()});
            faded = true;
        }
        if (!IsSite(id)) return true;
        if (const auto stay = std::exchange(busy[id], {}); !stay.empty()) {
            for (const auto& position : stay) std::erase(at, position);
            added.push_back(Entry(id, stay));
        }
        if (at.empty()) return false;
        piece = Entry(id + 1, at);
        finished.push_back(id + 1);
        return true;
    });
    if (faded) AddPieceUnlockedForField(save, PieceType::EXT_A9Fade);
    for (const int kite : finished) AddPieceUnlockedForCodex(save, PieceType::EXT_A1, kite);
    auto* pieces = MainIslandPart(save, "FieldDefComponent", "Pieces");
    for (auto& entry : added) pieces->push_back(std::move(entry));
}

// Replaces the two lowest types of kites by lamplight, in rewards that the player hasn't collected yet.
void ReplacePieceInRewardsBubble(Json& save) {
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Rewards"), [](std::string& reward) {
        constexpr std::size_t kHead = 5;  // Numbers before the pieces: x, y, z, amount, IsComplete.
        auto parts = Parts(reward, ',');
        if (parts.size() <= kHead) return true;
        OrderedMap<int, std::int64_t> counts;
        for (std::size_t i = kHead; i < parts.size(); i += 2) {
            const int piece = Number(parts[i]);
            counts[piece == PieceType::EXT_A1 || piece == PieceType::EXT_A2 ? int{PieceType::Mana1} : piece] +=
                Number(parts.at(i + 1));
        }
        parts.resize(kHead);
        for (const auto& [piece, count] : counts)
            parts.insert(parts.end(), {std::to_string(piece), std::to_string(count)});
        reward = Joined(parts, ",");
        return true;
    });
}
}  // namespace

void FinishKites(Json& save) {
    auto* board = IslandPart(save, "MainFieldSaveComponent", "FieldDefComponent");
    if (!board || !board->contains("Pieces") || !IsPieceUnlockedForField(save, PieceType::EXT_A9)) return;
    ReplaceKites(save, KeepBusySites(save));
    RemoveCloneBalloons(save, {PieceType::EXT_A7, PieceType::EXT_A8});
    ReplacePieceInRewardsBubble(save);
    (*board)["ExtraPieces"] = std::to_string(PieceType::EXT_A1);
}
