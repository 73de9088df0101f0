#include "world/sky/clone_balloons.h"
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/codex.h"
#include "core/lessons.h"
#include "merge/merge_rule.h"
#include "merge/scatter_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/matches_counter.h"
#include "progress/codex.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"
#include "views/animations/animation_overrides.h"
#include "world/sky/air_ships.h"
#include "world/sky/clone_balloon_view.h"
#include "world/wonders/wonder.h"

namespace {
constexpr int kWishingOrbLesson = 12;

// True if a copy of this type is worth offering. The fifth and sixth piece of a chain are only offered if the copy
// completes a merge: of five pieces if the player often merges five, otherwise of three.
bool IsWorthACopy(const MatchDefinitionComponent& chains, const PiecePositionsCacheComponent& pieces, int type) {
    const int place = chains.GetIndexInChain(type);
    if (place != 5 && place != 6) return true;
    const auto counter = MatchesCounterService::Current();
    return pieces.GetCountByType(type) == (counter && counter->Effectiveness >= 0.5F ? 4 : 2);
}
bool IsLastOfSet(const MatchDefinitionComponent& chains, int type) {
    return PieceType::Is(type, PieceTypeFilter::Extra) && chains.GetLast(type) == type;
}
}  // namespace

CurrencyPair CloneOffer::Price() const {
    const auto* def = GetPieceDef(Piece);
    CurrencyPair price = def && def->ClonePrice ? *def->ClonePrice : CurrencyPair();
    if (IsSale) price.Amount = static_cast<int>(static_cast<float>(price.Amount) * 0.5F);
    return price;
}

void CloneBalloonsComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
    if (const auto save = Saved<CloneBalloonSaveComponent>())
        for (const auto& item : save->Items)
            if (const auto view = Make(item.Payload, item.IsSale, item.Position)) view->Float();
    context_->Board()->Events().On<PieceMade>().Connect(this, [this](const PieceMade& made) {
        constexpr double kAfterPiece = 0.6;  // In seconds. The new piece has appeared by then.
        Tween(this).Wait(kAfterPiece).Call([this, made] { OnMade(made); });
    });
    if (const auto ui = UIService::Current()) {
        ui->OnShowWindowEvent.Connect(this, &CloneBalloonsComponent::OnWindows);
        ui->OnCloseWindowEvent.Connect(this, &CloneBalloonsComponent::OnWindows);
    }
    if (const auto codex = GameData<CodexDataManager>())
        codex->OnNewItemUnlocked.Connect(this, [this](int found) {
            const auto& chains = *context_->GetComponent<MatchDefinitionComponent>();
            if (PieceType::Is(found, PieceTypeFilter::Character) || IsLastOfSet(chains, found)) RemoveChain(found);
        });
}

void CloneBalloonsComponent::OnMade(const PieceMade& made) {
    const int type = made.PieceType;
    const auto chains = context_->GetComponent<MatchDefinitionComponent>();
    if (!chains) return;  // Null if the board no longer exists.
    const auto* def = GetPieceDef(type);
    if (type == PieceType::Empty || !TutorialProgressService::IsCompeted(kWishingOrbLesson)) return;
    // Don't sell toys of a complete set, nor parts of the portrait of an islander who is awake.
    const bool is_part = PieceType::Is(type, PieceTypeFilter::Extra) || PieceType::Is(type, PieceTypeFilter::Artifact);
    if (is_part && CodexService::IsPieceUnlocked(chains->GetLast(type))) return;
    if (!def || !def->ClonePrice || !IsWorthACopy(*chains, *context_->PositionsCache(), type)) return;
    const auto wonder = Wonders::FindReachable(*context_->Board(), chains->GetLast(type));
    if (wonder && Wonders::IsFull(*wonder)) return;
    if (std::ranges::any_of(Balloons(), [&](auto& balloon) { return balloon->Payload() == type; })) return;
    const auto& definition = *context_->Board()->BoardDef();
    const auto at = definition.GetSectorCenterWorldPosition(made.Position.X, made.Position.Y + 1).Flat();
    Launch(type, made.IsFirst, at, context_->PieceAt(made.Position));
}
void CloneBalloonsComponent::Launch(int piece, bool isSale, Vec2 at, const Piece* made) {
    if (const auto view = Make(piece, isSale, at)) view->Rise(made);
    MarkUnsaved();
}
Handle<CloneBalloonView> CloneBalloonsComponent::Make(int piece, bool isSale, Vec2 at) {
    const auto cell = context_->Board()->BoardDef()->GetSectorPosition(at).SetZ(BoardLayer::UI);
    auto& renderer = *context_->Board()->GetComponent<BoardRenderer>();
    const auto view = renderer.CreateBoardElementAt<CloneBalloonView>("CloneBalloonView", cell);
    if (!view) return nullptr;
    view->Carry(piece, isSale, at);
    balloons_.push_back(view);
    return view;
}

std::vector<Handle<CloneBalloonView>> CloneBalloonsComponent::Balloons() const {
    auto all = balloons_;
    std::erase_if(all, [](auto& balloon) { return !balloon || balloon->Payload() == PieceType::None; });
    return all;
}
void CloneBalloonsComponent::RemoveChain(int piece) {
    const int first = context_->GetComponent<MatchDefinitionComponent>()->GetFirst(piece);
    for (const auto& balloon : Balloons())
        if (context_->GetComponent<MatchDefinitionComponent>()->GetFirst(balloon->Payload()) == first)
            balloon->Vanish();
    MarkUnsaved();
}

// Balloons stand still while a window is open.
void CloneBalloonsComponent::OnWindows() {
    const bool wait = UIService::Current()->IsAnyOpen();
    balloons_ = Balloons();
    for (const auto& balloon : balloons_) wait ? balloon->Halt() : balloon->Drift();
}

bool CloneBalloonsComponent::Check(BoardElementView& view) const {
    const auto* balloon = dynamic_cast<CloneBalloonView*>(&view);
    return balloon && balloon->IsTouchable();
}
void CloneBalloonsComponent::OnDragStart(BoardElementView& view) { static_cast<CloneBalloonView&>(view).OnDragStart(); }
void CloneBalloonsComponent::OnDragEnd(BoardElementView& view) {
    static_cast<CloneBalloonView&>(view).OnDragEnd();
    MarkUnsaved();
}
bool CloneBalloonsComponent::OnClick(BoardElementView& view) {
    const Handle<CloneBalloonView> balloon = static_cast<CloneBalloonView*>(&view);
    const int piece = balloon->Payload();
    balloon->SetAsked(true);
    const auto window =
        UIService::Current()->ShowWindow(CloneOffer{.Piece = piece,
                                                    .IsSale = balloon->IsSale(),
                                                    .OnBought = {this,
                                                                 [this, piece, balloon, at = balloon->At()] {
                                                                     if (balloon) balloon->Vanish();
                                                                     Drop(piece, at, balloon);
                                                                 }},
                                                    .OnLeft = {this, [balloon] {
                                                                   if (!balloon) return;
                                                                   balloon->SetAsked(false);
                                                                   balloon->Drift();
                                                               }}});
    if (!window) balloon->SetAsked(false);
    return true;
}

void CloneBalloonsComponent::Drop(int piece, Vec2 from, const Handle<CloneBalloonView>& balloon) {
    const auto board = context_->Board();
    const auto below = board->BoardDef()->GetSectorPosition(from).SetZ(BoardLayer::Piece);
    const auto cells = context_->EmptyCellsFinder()->FindRandomNearestSimilar(below, {{piece, 1}});
    const auto drop = New<ReproductionPieceAction>();
    drop->From = below;
    drop->BoardElement = balloon;
    drop->PieceTypeId = piece;
    drop->Positions = cells;
    drop->AnimationResourceSearch = [](int type) {
        return AnimationOverrideDataService::Find(type, &AnimationDef::OnMultiSpawn);
    };
    if (!cells.empty()) board->ActionExecutor()->PerformAction(drop);
    else if (const auto ships = context_->GetComponent<AirShipLogicComponent>()) ships->Add({{piece, 1}}, from);
    MarkUnsaved();
}

static const InRecords<CloneBalloonSaveComponent> registered("CloneBalloonSaveComponent");

void CloneBalloonSaveComponent::Collect() {
    const auto balloons = BoardPart<CloneBalloonsComponent>();
    if (!balloons) return;  // If no board is loaded, keep the saved balloons.
    Items.clear();
    for (const auto& balloon : balloons->Balloons())
        Items.push_back({balloon->At(), balloon->Payload(), balloon->IsSale()});
}
