#include "old_saves/monuments.h"
#include <algorithm>
#include <deque>
#include <optional>
#include "board/piece_ids.h"
#include "core/board_position.h"
#include "core/currency.h"
#include "economy/compensations.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/random.h"
#include "old_saves/raw_migration_utils.h"
#include "profile/air_ships.h"

namespace {
using namespace RawMigrationUtils;

struct Site {
    int fake;  // Type of the building site. The wonder's type is fake + 1.
    std::string_view fog;
} constexpr kSites[] = {
    {PieceType::AMFake, "Fog 402"},  {PieceType::BMFake, "Fog 7_1"},  {PieceType::CMFake, "Fog 11_1"},
    {PieceType::DMFake, "Fog 13_1"}, {PieceType::EMFake, "Fog 16_1"}, {PieceType::FMFake, "Fog 18_1"},
    {PieceType::GMFake, "Fog 21_1"}, {PieceType::HMFake, "Fog 23_1"}, {PieceType::IMFake, "Fog 26_1"},
    {PieceType::JMFake, "Fog 27_1"}, {PieceType::KMFake, "Fog 29_1"}};
// Wonders that the game no longer has. The type of each building site is the wonder's type - 1.
constexpr int kRetiredMonuments[] = {21000191, 21000291, 21000391, 21000491, 21000591};

bool IsFake(int piece) { return Holds(kSites, piece, &Site::fake); }
bool IsMonument(int piece) { return IsFake(piece - 1); }

struct PieceEntry {
    int id = 0;
    std::vector<std::string> positions;  // Each is "x,y,z".
};
struct Record {  // An entry of Lives, Rewards or Buildings.
    std::string text;
    bool gone = false;
};

struct PieceMeta {  // The piece in one cell, and everything saved about it.
    int PieceId = 0;
    std::string PositionString;
    std::vector<PieceEntry*> Pieces;
    std::vector<Record*> Records;
    std::optional<std::int64_t> BuildingState, BuildingStart;
    std::optional<bool> IsRewardComplete;
    bool IsCooldown = false;
    std::int64_t CooldownStart = 0;
    bool isCleared = false;
};

class Board {
public:
    explicit Board(Json& save) : def_(*Require(IslandPart(save, "MainFieldSaveComponent", "FieldDefComponent"))) {
        for (const auto& text : *Require(MainIslandPart(save, "FieldDefComponent", "Pieces"))) {
            const auto parts = Parts(text.get<std::string>(), ':');
            auto& entry = pieces_.emplace_back(Number(parts.at(0)), Parts(parts.at(1), ';'));
            for (const auto& position : entry.positions) {
                auto& meta = metas_[BoardPosition::Parse(position)];
                if (!meta) meta = std::make_unique<PieceMeta>(entry.id, position);
                meta->Pieces.push_back(&entry);
            }
        }
        Collect("Rewards", 0,
                [](PieceMeta& meta, const auto& numbers) { meta.IsRewardComplete = Number(numbers.at(4)) == 1; });
        Collect("Lives", 1, [](PieceMeta& meta, const auto& numbers) {
            meta.IsCooldown = Number(numbers.at(6)) == 1;
            meta.CooldownStart = Long(numbers.at(7));
        });
        Collect("Buildings", 1, [](PieceMeta& meta, const auto& numbers) {
            constexpr int kWaiting = 1, kWarning = 2;
            const int state = Number(numbers.at(4));
            meta.BuildingState = state == kWaiting ? kWarning : state;
            meta.BuildingStart = Long(numbers.at(5));
        });
    }

    std::vector<PieceMeta*> All() const {
        std::vector<PieceMeta*> all;
        for (const auto& [at, meta] : metas_) all.push_back(meta.get());
        return all;
    }
    std::vector<PieceMeta*> GetPieceMetaById(int piece) const {
        auto all = All();
        std::erase_if(all, [&](auto* meta) { return meta->PieceId != piece; });
        return all;
    }

    bool Clear(PieceMeta& meta) {  // Returns false if the cell was cleared before.
        if (std::exchange(meta.isCleared, true)) return false;
        for (auto* entry : meta.Pieces) std::erase(entry->positions, meta.PositionString);
        for (auto* record : meta.Records) record->gone = true;
        return true;
    }
    void ReplaceWith(int piece, PieceMeta& meta) {
        if (!Clear(meta)) return;
        const auto same =
            std::ranges::find_if(pieces_, [&](auto& entry) { return entry.id == piece && !entry.positions.empty(); });
        if (same != pieces_.end()) same->positions.push_back(meta.PositionString);
        else pieces_.push_back({piece, {meta.PositionString}});
    }

    void WriteBack() {
        auto& pieces = def_["Pieces"] = Json::array();
        for (const auto& [id, positions] : pieces_)
            if (!positions.empty()) pieces.push_back(std::to_string(id) + ":" + Joined(positions, ";"));
        for (const auto& [name, records] : records_) {
            auto& list = def_[name] = Json::array();
            for (const auto& record : records)
                if (!record.gone) list.push_back(record.text);
        }
    }

private:
    static Json* Require(Json* part) {
        if (!part) throw std::runtime_error("the island has no board");
        return part;
    }
    template <class Read>
    void Collect(const std::string& name, std::size_t position, const Read& read) {
        const auto list = def_.find(name);
        if (list == def_.end() || list->is_null()) return;
        auto& records = records_[name];
        for (const auto& text : *list) {
            auto& record = records.emplace_back(text.get<std::string>());
            const auto numbers = Parts(record.text, ',');
            const auto found = metas_.find(BoardPosition{Number(numbers.at(position)), Number(numbers.at(position + 1)),
                                                         Number(numbers.at(position + 2))});
            if (found == metas_.end()) continue;
            found->second->Records.push_back(&record);
            read(*found->second, numbers);
        }
    }
    Json& def_;
    // Deques, not vectors: PieceMeta has pointers to their elements.
    std::deque<PieceEntry> pieces_;
    OrderedMap<std::string, std::deque<Record>> records_;
    OrderedMap<BoardPosition, std::unique_ptr<PieceMeta>> metas_;
};

// Returns which of two pieces to keep: a wonder rather than a building site, otherwise the one with more progress.
PieceMeta* ComparePieceMetaForMonuments(PieceMeta* current, PieceMeta* next) {
    const bool fake = IsFake(current->PieceId), next_fake = IsFake(next->PieceId);
    if (fake != next_fake) return fake ? next : current;
    if (fake) {
        if (!current->BuildingState || !next->BuildingState) return current;
        if (current->BuildingState != next->BuildingState)
            return current->BuildingState > next->BuildingState ? current : next;
        return current->BuildingStart < next->BuildingStart ? current : next;
    }
    if (!current->IsRewardComplete || !next->IsRewardComplete || *current->IsRewardComplete) return current;
    if (*next->IsRewardComplete) return next;
    if (current->IsCooldown != next->IsCooldown) return current->IsCooldown ? next : current;
    return current->CooldownStart <= next->CooldownStart ? current : next;
}

class Monuments {
public:
    Monuments(Json& save, Board& board) : save_(save), board_(board) {
        for (const auto& fog : GetClearedFogsList(save))
            for (const auto& site : kSites)
                if (site.fog == fog) unlocked_.push_back(site.fake);
    }

    void ClearDublicates() {
        for (auto* meta : board_.All()) {
            if (IsDeleted(meta)) continue;
            const int piece = meta->PieceId;
            if (IsMonument(piece)) ChooseMonument(meta);
            else if (IsFake(piece)) {
                if (!IsUnlocked(piece) || !board_.GetPieceMetaById(piece + 1).empty()) delete_.push_back(meta);
                else Choose(meta);
            }
        }
        for (auto* meta : delete_) removed_ += board_.Clear(*meta);
        for (const auto& [piece, meta] : kept_)
            if (IsFake(piece)) Upgrade(piece, *meta);
    }
    void SpawnMonumentsToAirship() {
        auto* ships = IslandPart(save_, "MainFieldSaveComponent", "AirShipSaveComponent");
        for (const int fake : unlocked_) {
            if (!ships || kept_.contains(fake) || kept_.contains(fake + 1)) continue;
            auto& random = Random::Shared();
            const float side = random.Below(2) ? 1.0F : -1.0F;
            const float x = random.Float(1, 3), y = random.Float(1, 3);
            auto& list = (*ships)["AirShips"];
            if (list.is_null()) list = Json::array();
            list.push_back(AirShipSaveItem{{43 + side * x, -4 + side * y}, {{fake, 1}}}.Serialize());
        }
    }
    void AddCompensation() {
        auto& parts = save_["ComponentsCache"];
        if (!IsUnlocked(PieceType::AMFake) || parts.contains("CompensationsComponent")) return;
        const Compensation owed{"MonumentMigration", {{Currency::Crystals, 100 * removed_ + 70}}};
        parts["CompensationsComponent"] = {{"CompensationDefs", {owed.Serialize()}}};
    }

private:
    bool IsUnlocked(int fake) const { return Holds(unlocked_, fake); }
    bool IsDeleted(const PieceMeta* meta) const { return Holds(delete_, meta); }

    // Keeps only the best piece of each type, and marks the others for deletion.
    void Choose(PieceMeta* meta) {
        auto*& kept = kept_[meta->PieceId];
        if (!kept) return void(kept = meta);
        auto* best = ComparePieceMetaForMonuments(kept, meta);
        delete_.push_back(best == kept ? meta : kept);
        kept = best;
    }
    void ChooseMonument(PieceMeta* meta) {
        const int piece = meta->PieceId;
        if (!IsUnlocked(piece - 1)) return delete_.push_back(meta);
        for (auto* site : board_.GetPieceMetaById(piece - 1)) delete_.push_back(site);
        Choose(meta);
    }
    void Upgrade(int fake, const PieceMeta& meta) {
        auto& board = *IslandPart(save_, "MainFieldSaveComponent", "FieldDefComponent");
        auto& list = board["UpgradeablePieces"];
        if (list.is_null()) list = Json::array();
        if (list.is_array()) list.push_back(std::to_string(fake) + "," + meta.PositionString + ",4,0");
    }

    Json& save_;
    Board& board_;
    std::vector<int> unlocked_;  // Types of building sites whose fog is cleared.
    OrderedMap<int, PieceMeta*> kept_;
    std::vector<PieceMeta*> delete_;
    int removed_ = 0;
};

void ReplaceRetired(Json& save, Board& board) {
    for (const int monument : kRetiredMonuments)
        for (const int piece : {monument - 1, monument})
            for (auto* meta : board.GetPieceMetaById(piece)) {
                board.ReplaceWith(PieceType::EXT_A9, *meta);
                for (const int old : {monument, monument - 1})
                    if (old <= piece) RemovePieceUnlockedForCodex(save, PieceType::EXT_A1, old);
                AddPieceUnlockedForCodex(save, PieceType::EXT_A1, PieceType::EXT_A9);
            }
}
}  // namespace

void LeaveOneMonumentOfEachKind(Json& save) {
    Board board(save);
    Monuments monuments(save, board);
    monuments.ClearDublicates();
    monuments.SpawnMonumentsToAirship();
    ReplaceRetired(save, board);
    board.WriteBack();
    // AddCompensation must be last: a new member of the JSON document invalidates the reference in `board`.
    monuments.AddCompensation();
}
