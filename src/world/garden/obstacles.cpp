#include "world/garden/obstacles.h"
#include <algorithm>
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/data_mapper.h"
#include "engine/system/random.h"
#include "fields/field_def.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "world/buildings/building.h"
#include "world/life.h"

namespace {
// GetMainPieces() gives up after this many skipped entries, because the table may have no usable ones.
constexpr int kMaxSkippedDraws = 100;

Handle<BoardLogicComponent> Board() { return BoardPart<BoardLogicComponent>(); }
std::vector<int> Ids(const std::vector<const PieceTypeDef*>& defs) {
    std::vector<int> ids;
    for (const auto* def : defs) ids.push_back(def->Id);
    return ids;
}
bool IsKnown(int id) {
    const auto codex = GameData<CodexDataManager>();
    return !codex || codex->IsPieceUnlocked(id);
}
void ReplaceRetired(std::vector<ItemWeight>& weights) {
    for (auto& weight : weights) {
        if (!ObstaclesDataManager::CheckProductionDead(weight.Piece())) return;
        const auto* def = GetPieceDef(weight.Piece());
        if (!def || !def->SpawnResources) return;
        weight.Uid = def->SpawnResources->Currency;
    }
}
}  // namespace

void ObstacleDef::Describe(Members& m) {
    m("Uid", Uid)("ChestId", ChestId)("Delay", Delay)("Price", Price)("StepRewards", StepRewards)(
        "PieceAmount", PieceAmount)("PieceWeights", PieceWeights)("ProductionAmount", ProductionAmount)(
        "CharactersAmount", CharactersAmount)("HoldersAmount", HoldersAmount);
}

void ObstaclesDataManager::Reload() {
    SequenceData::Reload();
    defs_.clear();
    steps_.clear();
    own_.clear();
    auto loaded = HybridConfigDataMapper("configs/obstacles.data").LoadData<std::vector<ObstacleDef>>();
    if (!loaded) return LogBook::Error(loaded.error());
    defs_ = *std::move(loaded);
    std::erase_if(defs_, [](const ObstacleDef& def) { return def.Piece() == PieceType::None; });
    std::ranges::stable_sort(defs_, {}, &ObstacleDef::Piece);
    for (std::size_t i = 0; i < defs_.size(); ++i) {
        const int piece = defs_[i].Piece();
        if (!own_.try_emplace(piece, 1, i).second) continue;
        steps_[chains_->GetFirst(piece)].push_back(i);
        ReplaceRetired(defs_[i].PieceWeights);
    }
    monuments_ = Ids(PieceType::GetPiecesDefs(PieceType::PieceGroup::Monuments));
    std::ranges::sort(monuments_);

    auto built = PieceTypeBranch::Default;
    const auto field = PlayedFieldDef();
    const auto begun = [&](int site) {
        return field && std::ranges::any_of(field->Buildings.All(),
                                            [&](const auto& b) { return b.Id == site && b.StartTime > 0; });
    };
    for (const int monument : monuments_)
        if (IsKnown(monument) || begun(monument - 1)) built = built | PieceType::GetDefById(monument).Branch;
    ReplaceWeightsByBranch(built, false);
    for (const auto& def : defs_) AddSequence(def.Uid, def.PieceWeights);
}

const ObstacleDef* ObstaclesDataManager::GetStep(int piece, int step) const {
    const auto chain = steps_.find(chains_->GetFirst(piece));
    if (chain == steps_.end()) return nullptr;
    const int last = static_cast<int>(chain->second.size()) - 1;
    return &defs_[chain->second[static_cast<std::size_t>(std::clamp(step, 0, last))]];
}

// ---- drops

ObstaclesDataManager::Pieces ObstaclesDataManager::GetPiecesByStep(int piece, int step) const {
    Pieces pieces;
    const ObstacleDef* found = GetStep(piece, step);
    if (!found) return pieces;
    ObstacleDef def = *found;
    if (const auto seeds = FindSequence("Level")) seeds->GetNextDict(def.ProductionAmount.Range(), pieces);
    if (const auto portraits = FindSequence(CharactersDataManager::PieceKey))
        portraits->GetNextDict(def.CharactersAmount.Range(), pieces);
    if (def.HoldersAmount) GetHolderPieces(def.HoldersAmount->Range(), pieces);
    GetMainPieces(def, pieces);
    return pieces;
}

// Entries with the flag Ignore are placeholders. Each is replaced by the piece of the same level from another chain,
// whose wonder the player still has to build. If there is no such piece, the entry is skipped.
void ObstaclesDataManager::GetMainPieces(const ObstacleDef& def, Pieces& pieces) const {
    const auto sequence = GetSequence(def.Uid);
    if (def.PieceAmount <= 0 || !sequence) return;
    const auto own = Ids(PieceType::GetPiecesDefs(PieceType::PieceGroup::Monuments, false,
                                                  {.include = PieceType::GetDefById(def.Piece()).Branch}));
    const auto locked = own.empty() ? std::nullopt : TryGetLockedMonuments(own.front());
    const auto instead = locked ? chains_->GetChain(*locked) : std::vector<int>();
    for (int left = def.PieceAmount, draws = def.PieceAmount + kMaxSkippedDraws; left > 0 && draws > 0; --draws) {
        const auto drawn = sequence->GetNext();
        if (!drawn) return;
        int piece = drawn->Piece();
        if (PieceType::Is(piece, PieceTypeFilter::Ignore)) {
            const auto place = static_cast<std::size_t>(chains_->GetIndexInChain(piece)) - 1;
            if (place >= instead.size()) continue;
            piece = instead[place];
        }
        ++pieces[piece];
        --left;
    }
}

// Adds parts of parcels. They belong to chains whose wonder still has to be built, and whose mine is already in use.
void ObstaclesDataManager::GetHolderPieces(int amount, Pieces& pieces) const {
    const auto logic = Board();
    const auto places = logic ? logic->GetComponent<PiecePositionsCacheComponent>() : nullptr;
    if (amount <= 0 || !places) return;
    auto wanted = PieceTypeBranch::Default, used = PieceTypeBranch::Default;
    for (const int monument : monuments_)
        if (IsKnown(chains_->GetFirst(monument)) && CurrentMonumentIsLocked(monument))
            wanted = wanted | PieceType::GetDefById(monument).Branch;
    if (wanted == PieceTypeBranch::Default) return;
    for (const auto* mine : PieceType::GetPiecesDefs(PieceType::PieceGroup::Mines, true, {.include = wanted})) {
        if (mine->Id + 1 == chains_->GetFirst(mine->Id)) continue;
        const auto cells = places->GetUnlockedPiecePositionsByType(mine->Id);
        if (cells.empty()) continue;
        const auto life = logic->GetPieceAt(cells.front())->GetComponent<LifeComponent>();
        if (mine->Id != chains_->GetFirst(mine->Id) || (life && life->Current() > 0)) used = used | mine->Branch;
    }
    if (used == PieceTypeBranch::Default) return;
    auto parts = Ids(PieceType::GetPiecesDefs(PieceType::PieceGroup::HolderParts, false, {.include = used}));
    std::erase_if(parts, [this](int part) { return chains_->GetFirst(part) != part; });
    for (; !parts.empty() && amount > 0; --amount) ++pieces[Random::Shared().OneOf(parts)];
}

ObstaclesDataManager::Pieces ObstaclesDataManager::GetPiecesByLastStep(int piece, int step) const {
    const auto own = own_.find(piece);
    const int chest = own == own_.end() ? PieceType::None : defs_[own->second.front()].Chest();
    if (chest == PieceType::None) return GetPiecesByStep(piece, step);
    const auto& type = PieceType::GetDefById(piece);
    if (type.Is(PieceTypeFilter::Holder) || type.Is(PieceTypeFilter::Event)) return {{chest, 1}};
    return {{GetUsefulChest(chest), 1}};
}

int ObstaclesDataManager::GetUsefulChest(int piece, int built) const {
    const auto& type = PieceType::GetDefById(piece);
    if (!type.Is(PieceTypeFilter::Chest) || type.Branch == PieceTypeBranch::Default) return piece;
    const auto monuments =
        Ids(PieceType::GetPiecesDefs(PieceType::PieceGroup::Monuments, false, {.include = type.Branch}));
    if (monuments.empty()) return piece;
    if (const int own = monuments.front(); own != built && CurrentMonumentIsLocked(own)) return piece;
    const auto next = TryGetLockedMonuments(built);
    if (!next) return piece;
    const auto chests = PieceType::GetIdsByFilterAndBranch(PieceTypeFilter::Chest, PieceTypeFilter::Default,
                                                           PieceType::GetDefById(*next).Branch);
    const auto place = static_cast<std::size_t>(chains_->GetIndexInChain(piece)) - 1;
    return place < chests.size() ? chests[place] : piece;
}

// ---- wonders

bool ObstaclesDataManager::CurrentMonumentIsLocked(int id) const {
    if (IsKnown(id)) return false;
    const auto logic = Board();
    const auto places = logic ? logic->GetComponent<PiecePositionsCacheComponent>() : nullptr;
    const auto cells = places ? places->GetPiecePositionsByType(id - 1) : std::vector<BoardPosition>();
    if (cells.empty()) return true;
    const auto site = logic->GetPieceAt(cells.front())->GetComponent<PieceStateComponent>();
    return !site || !site->Timer()->IsStarted;
}
std::optional<int> ObstaclesDataManager::TryGetLockedMonuments(int ignore) const {
    const auto next = std::ranges::find_if(monuments_, [&](int id) {
        return id != ignore && IsKnown(chains_->GetFirst(id)) && CurrentMonumentIsLocked(id);
    });
    return next == monuments_.end() ? std::nullopt : std::optional(*next);
}

void ObstaclesDataManager::ReplaceWeightsByBranch(PieceTypeBranch branch, bool isReinitSequence) {
    if (branch == PieceTypeBranch::Default) return;
    for (const int type :
         PieceType::GetIdsByFilterAndBranch(PieceTypeFilter::Obstacle, PieceTypeFilter::Default, branch)) {
        const auto own = own_.find(type);
        if (own == own_.end()) continue;
        auto& def = defs_[own->second.front()];
        if (def.PieceWeights.empty()) continue;
        const bool first = !def.PieceWeights.front().IsAlternative;
        for (auto& weight : def.PieceWeights) weight.IsAlternative = true;
        if (const auto sequence = GetSequence(def.Uid); sequence && first && isReinitSequence)
            sequence->Reinit(def.PieceWeights);
    }
}
void ObstaclesDataManager::UpdateSequence() {
    for (auto& def : defs_) {
        if (def.PieceWeights.empty()) continue;
        ReplaceRetired(def.PieceWeights);
        if (const auto sequence = GetSequence(def.Uid)) sequence->Reinit(def.PieceWeights);
    }
    OnCropRetired();
}
