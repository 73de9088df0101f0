#include "world/rewards_store.h"
#include <numeric>
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "merge/scatter_actions.h"
#include "ui/hint_line.h"
#include "views/view_definition.h"
#include "world/garden/obstacles.h"
#include "world/rewards_bubble.h"

namespace {
int Sum(const RewardsStoreComponent::Pieces& pieces) {
    return std::accumulate(pieces.begin(), pieces.end(), 0, [](int sum, auto& entry) { return sum + entry.second; });
}
}  // namespace

void RewardsStoreComponent::OnRegisterEntity(ECSEntity& piece) { context_ = dynamic_cast<Piece*>(&piece); }

const RewardsStoreComponent::Pieces& RewardsStoreComponent::Rewards() const {
    static const Pieces none;
    return rewards_ ? *rewards_ : none;
}
bool RewardsStoreComponent::IsHighlight() const { return Sum(Rewards()) < initial_amount_; }
std::string RewardsStoreComponent::Icon() const {
    return shown_type_ == PieceType::Empty ? std::string() : PieceType::Parse(shown_type_);
}

void RewardsStoreComponent::InitRewards(std::optional<Pieces> value) {
    const bool own = !rewards_ && !value;
    // If the list exists but is empty, don't fill it again: all rewards are on the board, but haven't landed yet.
    if (!rewards_) rewards_ = own ? source_->GetRewards() : *std::move(value);
    // Remove types that this version doesn't know, because they would block all other rewards. Downloaded tables can be
    // newer than the game.
    rewards_->erase(PieceType::None);
    if (own) initial_amount_ = Sum(*rewards_);
    Refresh();
}
// The bubble shows the first reward that isn't an obstacle. The last harvest of a bed contains an obstacle: the fallow
// bed that takes the bed's place.
void RewardsStoreComponent::Refresh() {
    for (const auto& [type, count] : Rewards())
        if (!PieceType::Is(type, PieceTypeFilter::Obstacle)) {
            shown_type_ = type;
            break;
        }
    if (const auto views = context_->GetComponent<ViewDefinitionComponent>())
        if (const auto bubble = views->GetView<RewardsBubbleView>(ViewType::RewardsBubble)) bubble->UpdateIcon(Icon());
}

void RewardsStoreComponent::AddUnique(int type) {
    if (Rewards().empty() || rewards_->contains(type)) return;
    Pieces all{{type, 1}};
    for (const auto& [other, count] : *rewards_) all[other] = count;
    rewards_ = std::move(all);
    ++initial_amount_;
}
void RewardsStoreComponent::RemoveByType(int type) {
    if (!Rewards().contains(type)) return;
    initial_amount_ -= rewards_->at(type);
    rewards_->erase(type);
}
void RewardsStoreComponent::Replace(int from, int to) {
    if (!Rewards().contains(from) || from == to) return;
    const int count = rewards_->at(from);
    rewards_->erase(from);
    (*rewards_)[to] += count;
    Refresh();
}

// If `forAll` is true, tests for room for all rewards, otherwise for at least one. If rewards replace the piece, its
// cells count as free.
bool RewardsStoreComponent::HasRoom(bool forAll, bool isShowError) {
    if (is_scatter_) return false;
    const auto at = context_->CachedPosition();
    const int own = IsTargetReplace ? static_cast<int>(context_->FootprintAt(at).size()) : 0;
    const int count = std::max(0, Sum(Rewards()) - own);
    const auto finder = context_->Board()->BoardLogic()->EmptyCellsFinder();
    if (forAll ? finder->CheckFreeSpaceNearPositionHard(at, count) : finder->CheckFreeSpaceNearPositionSoft(at, count))
        return true;
    if (isShowError) HintLine::AddNoFreeSpaceError();
    return false;
}

void RewardsStoreComponent::MakeReady() {
    InitRewards();
    is_complete_ = true;
}
void RewardsStoreComponent::ShowBubble() {
    if (is_scatter_) return;
    InitRewards();
    if (Rewards().empty()) return Scatter();  // If there are no rewards, Scatter() only notifies the source.
    UpdateView(true);
}
void RewardsStoreComponent::UpdateView(bool isShow) {
    const auto bubble = ViewDefinitionComponent::Of(*context_).AddView(ViewType::RewardsBubble);
    is_complete_ = isShow;
    if (bubble && bubble->IsShow() != isShow) bubble->Change(isShow);
}
void RewardsStoreComponent::GetInBubble() {
    if (!HasRoom(false, true)) return;
    UpdateView(false);
    Scatter();
}
void RewardsStoreComponent::Drop(bool isOpenBubble) {
    if (is_scatter_) return;
    InitRewards();
    if (!HasRoom(false, false)) {
        if (isOpenBubble) ShowBubble();
        return;
    }
    if (PieceType::Is(context_->PieceType(), PieceTypeFilter::Chest)) PlaySound(SoundId::ChestOpen);
    Scatter();
}
void RewardsStoreComponent::FullDrop() {
    if (is_scatter_) return;
    InitRewards();
    if (!HasRoom(true, true)) return;
    if (PieceType::Is(context_->PieceType(), PieceTypeFilter::Chest)) PlaySound(SoundId::ChestOpen);
    Scatter();
}

void RewardsStoreComponent::Scatter() {
    // `is_complete_` is saved. If the game is closed now, the rewards are ready after loading.
    is_scatter_ = is_complete_ = true;
    const auto action = New<ScatterPiecesAction>(context_, Rewards());
    action->IsTargetReplace = IsTargetReplace;
    action->IsRetired = ObstaclesDataManager::CheckProductionDead(context_->PieceType());
    action->RewardEffect = !PieceType::Is(context_->PieceType(), PieceTypeFilter::Garden);
    action->OnNoRoom = {this, [this] {
                            is_scatter_ = false;
                            ShowBubble();
                        }};
    action->OnPlaced = {this, [this](const Pieces& to_come, const std::vector<BoardPosition>& where) {
                            rewards_ = to_come;
                            if (source_) source_->OnRewardsPlaced(where);
                        }};
    action->OnLanded = {this, &RewardsStoreComponent::OnLanded};
    context_->Board()->ActionExecutor()->AddAction(action);
}
void RewardsStoreComponent::OnLanded(const Pieces& left) {
    const auto keep = Share(this);
    const bool all = left.empty();
    is_scatter_ = false;
    is_complete_ = !all;
    rewards_ = all ? std::nullopt : std::optional(left);
    if (source_) source_->OnRewardsDropped(all);
    context_->Board()->Events().Raise(RewardsDropped{context_});
    if (!all) ShowBubble();
}

void RewardsStoreComponent::InitInSave(BoardPosition position) {
    const auto field = PlayedFieldDef();
    auto saved = field ? field->Rewards.Take(position) : std::nullopt;
    // In saves of older versions, an empty list means that the store isn't filled yet.
    if (!saved || (saved->Reward.empty() && !saved->IsComplete)) return;
    rewards_ = std::move(saved->Reward);
    initial_amount_ = saved->RewardAmount;
    if (saved->IsComplete) ShowBubble();
}
void RewardsStoreComponent::SaveTo(FieldDefComponent& save) const {
    if (rewards_) save.Rewards.Add({{}, context_->CachedPosition(), *rewards_, initial_amount_, is_complete_});
}

void MatchableStoreComponent::OnRegisterEntity(ECSEntity& piece) {
    MatchablePieceComponent::OnRegisterEntity(piece);
    piece_ = &piece;
}
bool MatchableStoreComponent::IsMatchable() const {
    const auto store = piece_->GetComponent<RewardsStoreComponent>();
    return MatchablePieceComponent::IsMatchable() && store && !store->IsComplete();
}
