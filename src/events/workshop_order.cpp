// Chooses the orders of the workshop, and marks the pieces on the board that an order needs.
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "engine/system/random.h"
#include "events/warning_marks.h"
#include "events/workshop.h"
#include "pieces/match_definition.h"
#include "progress/codex.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"

namespace {
using enum PieceTypeFilter;

enum class Difficulty { Easy, Normal, Hard };
Difficulty DifficultyOf(const WorkshopOrder& order) {
    constexpr int kNormal = 150, kHard = 300;  // An order for more lamplight than this is normal or hard.
    return order.Lamplight() > kHard     ? Difficulty::Hard
           : order.Lamplight() > kNormal ? Difficulty::Normal
                                         : Difficulty::Easy;
}

PieceTypeBranch BranchOf(int type) { return PieceType::GetDefById(type).Branch; }
PieceTypeBranch BranchesOf(const WorkshopOrder& order) {
    auto branches = PieceTypeBranch::Default;
    for (const auto& price : order.CreatePrices)
        if (price.Currency != Currency::Mana) branches = branches | BranchOf(PieceType::Parse(price.Currency));
    return branches;
}

bool IsBeingBuilt(const BoardController& board, int site) {
    const auto sites = board.BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(site);
    const auto piece = sites.empty() ? nullptr : board.BoardLogic()->GetPieceAt(sites.front());
    const auto building = piece ? piece->GetComponent<PieceStateComponent>() : nullptr;
    return building && building->Timer() && building->Timer()->IsStarted;
}

// Returns the chains that the player has begun and whose wonder is neither built nor being built. If there are none,
// returns all chains that the player has begun.
PieceTypeBranch BranchesInReach(const BoardController& board, const MatchDefinitionComponent& chains,
                                const CodexDataManager& codex) {
    // The player has begun a chain after finding its piece with this index.
    constexpr std::size_t kFarEnough = 3;
    const auto wonders = PieceType::GetIdsByFilter(Normal | Multicellular, Fake);
    const auto sites = PieceType::GetIdsByFilter(Normal | Multicellular | Fake);
    auto with_wonder = PieceTypeBranch::Default, without_wonder = PieceTypeBranch::Default;
    for (std::size_t i = 0; i < wonders.size(); ++i) {
        const auto chain = chains.GetChain(wonders[i]);
        if (chain.size() <= kFarEnough || !codex.IsPieceUnlocked(chain[kFarEnough])) continue;
        const bool stands = codex.IsPieceUnlocked(wonders[i]) || (i < sites.size() && IsBeingBuilt(board, sites[i]));
        auto& branches = stands ? with_wonder : without_wonder;
        branches = branches | BranchOf(wonders[i]);
    }
    return without_wonder != PieceTypeBranch::Default ? without_wonder : with_wonder;
}

// A random chain, if possible not the one of the last order.
std::vector<int> ChooseChain(PieceTypeBranch in_reach, PieceTypeBranch last, const MatchDefinitionComponent& chains) {
    const auto others = in_reach == last ? in_reach : in_reach & ~last;
    const auto wonders = others == PieceTypeBranch::Default
                             ? std::vector<int>()
                             : PieceType::GetIdsByFilterAndBranch(Normal | Multicellular, Fake, others);
    return chains.GetChain(wonders.empty() ? +PieceType::A1 : Random::Shared().OneOf(wonders));
}

std::size_t LevelOf(int type) {
    return static_cast<std::size_t>(std::max(1, GameData<MatchDefinitionComponent>()->GetIndexInChain(type)));
}
// The piece of `chain` that has the same level as `pattern`, a placeholder in the table of orders.
std::string InChain(const std::vector<int>& chain, int pattern) {
    return PieceType::Parse(chain[std::min(LevelOf(pattern), chain.size()) - 1]);
}

constexpr std::size_t kChestSizes = 3;
std::size_t SizeOf(int chest) { return std::min(LevelOf(chest), kChestSizes) - 1; }

bool IsOfUse(int type, const std::vector<int>& chests) {
    constexpr int kOfEachSize = 3;
    const auto& codex = *GameData<CodexDataManager>();
    const int end = GameData<MatchDefinitionComponent>()->GetLast(type);
    if (PieceType::Is(end, Multicellular)) return codex.IsPieceUnlocked(type);
    if (PieceType::Is(end, Booster)) return codex.IsPieceUnlocked(end);
    return !PieceType::Is(end, Chest) || chests[SizeOf(type)] < kOfEachSize;
}

// The first order is easy. After that, the difficulty changes with each order.
Difficulty NextDifficulty(const std::optional<WorkshopOrder>& last) {
    std::vector difficulties{Difficulty::Easy};
    if (last) {
        difficulties = {Difficulty::Easy, Difficulty::Normal, Difficulty::Hard};
        std::erase(difficulties, DifficultyOf(*last));
    }
    return Random::Shared().OneOf(difficulties);
}
}  // namespace

void Workshop::ChooseOrder() {
    const auto& board = dynamic_cast<const BoardController&>(*Entity());
    const auto& chains = *GameData<MatchDefinitionComponent>();
    const auto last = order_;
    const auto chain = ChooseChain(BranchesInReach(board, chains, *GameData<CodexDataManager>()),
                                   last ? BranchesOf(*last) : PieceTypeBranch::Default, chains);
    const auto all = [&](std::optional<Difficulty> difficulty) {
        std::vector<WorkshopOrder> fitting;
        for (auto order : GameData<EventGameDataManager>()->WorkshopOrders()) {
            if ((last && order.Index == last->Index) || (difficulty && DifficultyOf(order) != *difficulty)) continue;
            const int type = PieceType::Parse(order.Uid);
            if (!PieceType::Is(type, Chest) && PieceType::Is(type, Ignore)) order.Uid = InChain(chain, type);
            if (IsOfUse(PieceType::Parse(order.Uid), chests_)) fitting.push_back(std::move(order));
        }
        return fitting;
    };
    auto fitting = all(NextDifficulty(last));
    if (fitting.empty()) fitting = all({});
    if (!fitting.empty()) {
        order_ = Random::Shared().OneOf(fitting);
        for (auto& price : order_->CreatePrices)
            if (price.Currency != Currency::Mana) price.Currency = InChain(chain, PieceType::Parse(price.Currency));
        const int type = PieceType::Parse(order_->Uid);
        if (PieceType::Is(type, Chest)) ++chests_[SizeOf(type)];
    }
    Change(State::Waiting);
}

// Marks the pieces that the order needs. If the board has none: pieces that merge into them, or else trees, parcels or
// mines that bring them.
void Workshop::UpdateMarks() {
    // If the workshop was closed in this frame, callbacks may still arrive: ignore them.
    if (!Entity()) return;
    if (asked_ && !Wants(asked_->PieceType())) {
        const auto question = ViewDefinitionComponent::Of(*asked_).GetView<UIBoardView>(ViewType::Bubble);
        if (question && question->IsShow()) question->Change(false);
        asked_ = nullptr;
    }
    watched_.clear();
    leading_.clear();
    if (!IsReadyForOrders()) return marks_->Set({});
    const auto& board = *dynamic_cast<BoardController*>(Entity())->BoardLogic()->PositionsCache();
    const auto is_there = [&](int type) { return !board.GetUnlockedPiecePositionsByType(type).empty(); };
    std::vector<int> marked;
    int highest = PieceType::None;
    for (const auto& price : order_->CreatePrices) {
        if (price.Currency == Currency::Mana) continue;
        const int type = PieceType::Parse(price.Currency);
        highest = std::max(highest, type);
        watched_.insert(type);
        if (AmountPutIn(price) < price.Amount && is_there(type)) marked.push_back(type);
    }
    if (!marked.empty()) return marks_->Set(marked, true);
    if (!IsMissingPieces()) return marks_->Set({});

    for (const int type : GameData<MatchDefinitionComponent>()->GetChain(highest)) {
        watched_.insert(type);
        if (type == highest) break;
        if (!is_there(type)) continue;
        leading_.insert(type);
        marked.push_back(type);
    }
    if (!marked.empty()) return marks_->Set(marked, false);
    for (const auto& [kind, but] : {std::pair{Tree, Default}, {Holder, Seed}, {Mine, Fake}}) {
        const auto sources = PieceType::GetIdsByFilterAndBranch(kind, but, BranchOf(highest));
        watched_.insert(sources.begin(), sources.end());
        if (std::ranges::any_of(sources, is_there)) return marks_->Set(sources, false);
    }
    marks_->Set({});
}
