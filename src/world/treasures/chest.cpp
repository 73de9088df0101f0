#include "world/treasures/chest.h"
#include <algorithm>
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "ui/ui_manager.h"
#include "views/view_definition.h"
#include "world/taps.h"

std::string ChestTables::PortraitsOf(int chest) {
    return chest == PieceType::CH_NPC ? CharactersDataManager::ChestKey()
                                      : std::string(CharactersDataManager::PieceKey);
}
int ChestTables::PlantOf(int seed, int chest) {
    const auto chains = GameData<MatchDefinitionComponent>();
    if (!chains || !PieceType::Is(chest, PieceTypeFilter::Bag)) return seed;
    const auto chain = chains->GetChain(seed);
    const auto age = static_cast<std::size_t>(chains->GetIndexInChain(chest)) - 1;
    return age > 0 && age < chain.size() ? chain[age] : seed;
}
std::vector<ItemWeight> ChestTables::PlantsOf(int chest) {
    const auto seeds = FindSequence(kSeeds);
    auto plants = seeds ? seeds->GetLine() : std::vector<ItemWeight>();
    for (auto& plant : plants) plant.Uid = PieceType::Parse(PlantOf(plant.Piece(), chest));
    return plants;
}

// ---- the table

void ChestDef::Describe(Members& m) {
    m("Uid", Uid)("PieceAmount", PieceAmount)("PieceWeights", PieceWeights)("ProductionAmount", ProductionAmount)(
        "ResourcesAmount", ResourcesAmount)("CharactersAmount", CharactersAmount)("HasFind", HasFind);
}

void ChestsDataManager::Reload() {
    SequenceData::Reload();
    chests_ = {};
    auto loaded = HybridConfigDataMapper("configs/chests.data").LoadData<std::vector<ChestDef>>();
    if (!loaded) return LogBook::Error(loaded.error());
    std::ranges::stable_sort(*loaded, {}, [](const ChestDef& def) { return PieceType::Parse(def.Uid); });
    const auto chains = New<MatchDefinitionComponent>();
    for (auto& def : *loaded) {
        const int type = PieceType::Parse(def.Uid);
        if (type == PieceType::None || chests_.contains(type)) continue;
        if (const auto* smaller = GetChest(chains->GetPrevious(type)))
            def.PieceWeights = ItemWeight::ReplaceWeights(smaller->PieceWeights, def.PieceWeights);
        AddSequence(def.Uid, def.PieceWeights);
        chests_[type] = std::move(def);
    }
}
const ChestDef* ChestsDataManager::GetChest(int pieceType) const {
    const auto found =
        chests_.find(pieceType == PieceType::CH_NPC ? CharactersDataManager::PortraitCasketType() : pieceType);
    return found == chests_.end() ? nullptr : &found->second;
}

int NextFind::Piece() {
    using enum PieceTypeFilter;
    constexpr auto kKinds = Normal | Artifact | Seed | Extra | Holder, kNever = Multicellular | Fake | Ignore;
    constexpr int kHighest = 6;
    // Offer only portraits of the next two islanders, because the player couldn't complete others for weeks.
    constexpr std::size_t kAhead = 2;
    int lowest = kHighest + 1, piece = PieceType::None;
    const auto codex = GameData<CodexDataManager>();
    if (!codex) return piece;
    const auto islanders = GameData<CharactersDataManager>();
    auto asleep = islanders ? islanders->GetLockedCharacters() : std::vector<int>();
    asleep.resize(std::min(asleep.size(), kAhead));
    const auto is_known = [&](int id) { return codex->IsPieceUnlocked(id); };
    for (const auto& [first, begun] : codex->Items()) {
        const auto chain = codex->Chains().GetChain(first);
        if (chain.empty() || is_known(chain.back())) continue;
        if (PieceType::Is(chain.back(), Character) && !Holds(asleep, chain.back())) continue;
        const auto missing = std::ranges::find_if_not(chain, is_known);
        const int level = static_cast<int>(missing - chain.begin()) + 1;
        const auto kind = PieceType::GetDefById(*missing).Filter;
        if (level < lowest && (kind & kKinds) != Default && (kind & kNever) == Default)
            lowest = level, piece = *missing;
    }
    if (piece != PieceType::None) return piece;
    for (const int islander : asleep)
        if (const int part = codex->Chains().GetFirst(islander); !is_known(part)) return part;
    return piece;
}

// ---- a chest

void ChestPieceComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Rewards = piece.Add<RewardsStoreComponent>(this, true);
}
void ChestPieceComponent::OnAddToBoard(BoardPosition position, Piece&) { Rewards->InitInSave(position); }

const ChestDef* ChestPieceComponent::Def() const {
    const auto table = GameData<ChestsDataManager>();
    return table ? table->GetChest(piece_->PieceType()) : nullptr;
}
bool ChestPieceComponent::IsWithinReach(int type) const {
    const auto codex = GameData<CodexDataManager>();
    return !codex || codex->IsPieceUnlocked(codex->Chains().GetPrevious(type));
}
bool ChestPieceComponent::HasRoom() const {
    return piece_->Board()->BoardLogic()->GetComponent<EmptyCellsFinderComponent>()->CheckFreeSpaceNearPositionSoft(
        piece_->CachedPosition(), 1);
}

void ChestPieceComponent::Open() {
    Rewards->Drop(false);
    if (Rewards->IsComplete()) piece_->Board()->Events().Raise(ChestUnlocked{piece_});
}

IRewardsSource::Pieces ChestPieceComponent::GetRewards() {
    Pieces pieces;
    const ChestDef* found = Def();
    if (!found) return pieces;
    ChestDef def = *found;
    const int type = piece_->PieceType();
    if (const auto seeds = FindSequence(ChestTables::kSeeds)) {
        Pieces drawn;
        seeds->GetNextDict(def.ProductionAmount.Range(), drawn);
        for (const auto& [seed, count] : drawn) pieces[ChestTables::PlantOf(seed, type)] += count;
    }
    if (const auto fruit = FindSequence(ChestTables::kFruit))
        fruit->GetNextDictAndCheckIgnore(def.ResourcesAmount.Range(), pieces,
                                         [this](int piece) { return IsWithinReach(piece); });
    if (const auto own = FindSequence(def.Uid)) own->GetNextDict(def.PieceAmount, pieces);
    if (const auto portraits = FindSequence(ChestTables::PortraitsOf(type)))
        portraits->GetNextDict(def.CharactersAmount.Range(), pieces);
    if (const int find = def.HasFind ? NextFind::Piece() : PieceType::None; find != PieceType::None) ++pieces[find];
    return pieces;
}
void ChestPieceComponent::OnRewardsDropped(bool all) {
    const auto board = FirstBoard();
    if (all && board) board->Events().Raise(ChestOpened{piece_});
}

std::vector<std::string> ChestPieceComponent::PossiblePieces() const {
    std::vector<std::string> names;
    const auto add = [&](const std::vector<ItemWeight>& weights) {
        for (const auto& weight : weights)
            if (weight.WeightCurrent() != 0 && weight.Piece() != PieceType::Empty && !Holds(names, weight.Uid))
                names.push_back(weight.Uid);
    };
    const auto table = [](std::string_view key, const AmountRange& amount) {
        const auto sequence = amount.IsActive() ? FindSequence(key) : nullptr;
        return sequence ? sequence->GetLine() : std::vector<ItemWeight>();
    };
    if (const ChestDef* def = Def()) {
        if (def->PieceAmount > 0) add(def->PieceWeights);
        if (def->ProductionAmount.IsActive()) add(ChestTables::PlantsOf(piece_->PieceType()));
        auto fruit = table(ChestTables::kFruit, def->ResourcesAmount);
        std::erase_if(fruit, [this](const ItemWeight& weight) { return !IsWithinReach(weight.Piece()); });
        add(fruit);
        add(table(ChestTables::PortraitsOf(piece_->PieceType()), def->CharactersAmount));
        if (const int find = def->HasFind ? NextFind::Piece() : PieceType::None; find != PieceType::None)
            add({{PieceType::Parse(find), 1}});
    }
    std::ranges::stable_sort(names, {}, [](const std::string& name) { return PieceType::Parse(name); });
    return names;
}

// ---- creating chests

namespace {
Tap OpenChestWindow() {
    return {[](Piece& piece) {
        const auto chest = piece.GetComponent<ChestPieceComponent>();
        if (!chest || !chest->Def() || chest->Rewards->IsHighlight()) return false;
        return static_cast<bool>(UIService::Current()->ShowWindow(ChestMessage{chest}));
    }};
}

class ChestPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<ChestPieceComponent>());
        piece->RegisterComponent<TouchReactionComponent>(
            New<PieceTap>(std::vector{OpenChestWindow(), Taps::SpawnRewards()}));
        return piece;
    }
    void AddMatchableComponent(Piece& piece) const override {
        piece.RegisterComponent<MatchablePieceComponent>(New<MatchableStoreComponent>());
    }
};
}  // namespace

void AddChests(PieceBuilders& builders) {
    const auto chest = std::make_shared<ChestPieceBuilder>();
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Chest))
        if (builders.contains(type)) builders[type] = chest;
}
