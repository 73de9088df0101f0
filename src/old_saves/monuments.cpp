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
    int fake;  // the building site; the monument's id is the next one
    std::string_view fog;
} constexpr kSites[] = {
    {PieceType::AMFake, "Fog 402"},  {PieceType::BMFake, "Fog 7_1"},  {PieceType::CMFake, "Fog 11_1"},
    {PieceType::DMFake, "Fog 13_1"}, {PieceType::EMFake, "Fog 16_1"}, {PieceType::FMFake, "Fog 18_1"},
    {PieceType::GMFake, "Fog 21_1"}, {PieceType::HMFake, "Fog 23_1"}, {PieceType::IMFake, "Fog 26_1"},
    {PieceType::JMFake, "Fog 27_1"}, {PieceType::KMFake, "Fog 29_1"}};
constexpr int kRetiredMonuments[] = {21000191, 21000291, 21000391, 21000491, 21000591};  // each with a site before it

bool IsFake(int piece) { return Holds(kSites, piece, &Site::fake); }
bool IsMonument(int piece) { return IsFake(piece - 1); }

struct PieceEntry {
    int id = 0;
    std::vector<std::string> positions;  // "x,y,z"
};
struct Record {  // of a life, a reward or a building
    std::string text;
    bool gone = false;
};

struct PieceMeta {  // what stands in one cell, and all records of it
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
    explicit Board(Json& save) : def_(*Require(OfField(save, "MainFieldSaveComponent", "FieldDefComponent"))) {
        for (const auto& text : *Require(OfMainField(save, "FieldDefComponent", "Pieces"))) {
            const auto parts = Parts(text.get<std::string>(), ':');
            auto& entry = pieces_.emplace_back(Number(parts.at(0)), Parts(parts.at(1), ';'));
            for (const auto& position : entry.positions) {
                auto& there = metas_[BoardPosition::Parse(position)];
                if (!there) there = std::make_unique<PieceMeta>(entry.id, position);
                there->Pieces.push_back(&entry);
            }
        }
        Collect("Rewards", 0, [](PieceMeta& there, const auto& of) { there.IsRewardComplete = Number(of.at(4)) == 1; });
        Collect("Lives", 1, [](PieceMeta& there, const auto& of) {
            there.IsCooldown = Number(of.at(6)) == 1;
            there.CooldownStart = Long(of.at(7));
        });
        Collect("Buildings", 1, [](PieceMeta& there, const auto& of) {
            constexpr int kWaiting = 1, kWarning = 2;
            const int state = Number(of.at(4));
            there.BuildingState = state == kWaiting ? kWarning : state;
            there.BuildingStart = Long(of.at(5));
        });
    }

    std::vector<PieceMeta*> All() const {
        std::vector<PieceMeta*> all;
        for (const auto& [at, there] : metas_) all.push_back(there.get());
        return all;
    }
    std::vector<PieceMeta*> GetPieceMetaById(int piece) const {
        auto all = All();
        std::erase_if(all, [&](auto* there) { return there->PieceId != piece; });
        return all;
    }

    bool Clear(PieceMeta& there) {  // false: it was cleared before
        if (std::exchange(there.isCleared, true)) return false;
        for (auto* entry : there.Pieces) std::erase(entry->positions, there.PositionString);
        for (auto* record : there.Records) record->gone = true;
        return true;
    }
    void ReplaceWith(int piece, PieceMeta& there) {
        if (!Clear(there)) return;
        const auto same =
            std::ranges::find_if(pieces_, [&](auto& entry) { return entry.id == piece && !entry.positions.empty(); });
        if (same != pieces_.end()) same->positions.push_back(there.PositionString);
        else pieces_.push_back({piece, {there.PositionString}});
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
            const auto of = Parts(record.text, ',');
            const auto found = metas_.find(
                BoardPosition{Number(of.at(position)), Number(of.at(position + 1)), Number(of.at(position + 2))});
            if (found == metas_.end()) continue;
            found->second->Records.push_back(&record);
            read(*found->second, of);
        }
    }
    Json& def_;
    // Nodes stay where they are: cells point to them.
    std::deque<PieceEntry> pieces_;
    OrderedMap<std::string, std::deque<Record>> records_;
    OrderedMap<BoardPosition, std::unique_ptr<PieceMeta>> metas_;
};

// The one to keep.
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
        for (auto* there : board_.All()) {
            if (Goes(there)) continue;
            const int piece = there->PieceId;
            if (IsMonument(piece)) ChooseMonument(there);
            else if (IsFake(piece)) {
                if (!IsUnlocked(piece) || !board_.GetPieceMetaById(piece + 1).empty()) delete_.push_back(there);
                else Choose(there);
            }
        }
        for (auto* there : delete_) removed_ += board_.Clear(*there);
        for (const auto& [piece, there] : kept_)
            if (IsFake(piece)) Upgrade(piece, *there);
    }
    void SpawnMonumentsToAirship() {
        auto* ships = OfField(save_, "MainFieldSaveComponent", "AirShipSaveComponent");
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
    bool Goes(const PieceMeta* there) const { return Holds(delete_, there); }

    void Choose(PieceMeta* there) {  // between it and the one that was kept until now
        auto*& kept = kept_[there->PieceId];
        if (!kept) return void(kept = there);
        auto* best = ComparePieceMetaForMonuments(kept, there);
        delete_.push_back(best == kept ? there : kept);
        kept = best;
    }
    void ChooseMonument(PieceMeta* there) {
        const int piece = there->PieceId;
        if (!IsUnlocked(piece - 1)) return delete_.push_back(there);
        for (auto* site : board_.GetPieceMetaById(piece - 1)) delete_.push_back(site);
        Choose(there);
    }
    void Upgrade(int fake, const PieceMeta& there) {
        auto& board = *OfField(save_, "MainFieldSaveComponent", "FieldDefComponent");
        auto& list = board["UpgradeablePieces"];
        if (list.is_null()) list = Json::array();
        if (list.is_array()) list.push_back(std::to_string(fake) + "," + there.PositionString + ",4,0");
    }

    Json& save_;
    Board& board_;
    std::vector<int> unlocked_;  // sites whose fog is gone
    OrderedMap<int, PieceMeta*> kept_;
    std::vector<PieceMeta*> delete_;
    int removed_ = 0;
};

void ReplaceRetired(Json& save, Board& board) {
    for (const int monument : kRetiredMonuments)
        for (const int piece : {monument - 1, monument})
            for (auto* there : board.GetPieceMetaById(piece)) {
                board.ReplaceWith(PieceType::EXT_A9, *there);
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
    monuments.AddCompensation();  // last: a new part of the document moves the others
}
