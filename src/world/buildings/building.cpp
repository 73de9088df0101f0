#include "world/buildings/building.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/building_of.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"
#include "board/piece_flyer.h"
#include "board/piece_positions_cache.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/event_games.h"
#include "core/local_notifications.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "merge/basic_actions.h"
#include "merge/modification_pieces_action.h"
#include "pieces/match_action_builder.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/worker_piece_board_observer.h"
#include "views/animations/merge_animations.h"
#include "views/board_timer_view.h"
#include "views/building_bubble.h"
#include "views/view_definition.h"
#include "world/buildings/helper.h"
#include "world/buildings/workers.h"
#include "world/life.h"
#include "world/skip_timer.h"
#include "world/taps.h"

using enum BuildingState;

void PieceStateComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    auto* timer = Add<TimerComponent>();
    timer->IsCanceled = !piece_->Multicellular();
    timer->OnStart.Connect(this, &PieceStateComponent::OnStart);
    timer->OnComplete.Connect(this, &PieceStateComponent::OnComplete);
    InitDefParameters();
}
void PieceStateComponent::InitDefParameters() {
    if (const auto* def = GetPieceDef(PieceType::BuildingOf(piece_->PieceType()))) duration_ = def->Delay;
}
int PieceStateComponent::Becomes() const {
    const auto at = piece_->CachedPosition();
    const auto merges = piece_->Board()->BoardLogic()->GetComponent<MatchActionBuilderComponent>();
    return merges->CheckMatch({at}, piece_->PieceType(), at).next;
}
int PieceStateComponent::Duration() const {
    return EventRules::ShortenTime(duration_, EventGamesService::Rules().BuildingTimeCut);
}

// ---- states

// Listeners of OnChangeState may set another state, or remove the piece from the board. `keep` makes sure that the
// piece exists until the end of this function.
void PieceStateComponent::SetState(BuildingState state) {
    const auto keep = Share(piece_.Get());
    state_ = state;
    OnChangeState();
    if (state_ == InProgress && !Timer()->IsStarted) {
        Timer()->Delay = Duration();
        Timer()->Start();
    }
    if (state_ == Waiting) OnWaiting();
    const auto matchable = keep->GetComponent<MatchablePieceComponent>();
    if (matchable) state_ == Complete ? matchable->Locker()->Unlock(*this) : matchable->Locker()->Lock(*this, false);
    ShowMark();
    if (state_ == Complete) Merge();
}
// Shows a mark on a site in state Warning if the work can start now. If all builders are busy, but a red-cap can finish
// the building, the mark is the picture of a red-cap.
void PieceStateComponent::ShowMark() {
    const auto views = piece_->GetComponent<ViewDefinitionComponent>();
    if (!views) return;
    const bool helper = state_ == Warning && FindExtraWorker(true);
    const bool can_start = helper || !UsesWorker() || CurrencyHelper::Balance(Currency::Worker) > 0;
    for (const auto mark : {ViewType::Warning, ViewType::WarningWorker}) {
        const bool shown = state_ == Warning && can_start && helper == (mark == ViewType::WarningWorker);
        if (!shown) views->HideView(mark);
        else if (const auto view = views->AddView(mark)) {
            dynamic_cast<WarningBaseView&>(*view).SetIsMain(true);
            view->Change(true);
        }
    }
}
void PieceStateComponent::Merge() {
    const auto board = piece_->Board();
    const auto at = piece_->CachedPosition();
    merge_ =
        board->BoardLogic()->GetComponent<MatchActionBuilderComponent>()->GetMatchAction({at}, piece_->PieceType(), at);
    if (!merge_) return;
    board->ActionExecutor()->PerformAction(merge_);
    const auto* made = dynamic_cast<const ModificationPiecesAction*>(merge_.get());
    if (made && made->NextPieces.size() == 1) board->Events().Raise(BuildingFinished{made->NextPieces.front(), at});
}
std::shared_ptr<IBoardAction> PieceStateComponent::ForceChangeStateToComplete() {
    const auto keep = Share(this);
    SetState(Complete);
    return std::exchange(merge_, nullptr);
}

void PieceStateComponent::OnWaiting() {
    const auto board = piece_->Board();
    const auto cell = piece_->CachedPosition();
    board->Events().Raise(ClosePieceUI{cell});
    const auto bubble = SetBubbleData();
    if (!bubble) return;
    if (const auto helper = FindExtraWorker())
        bubble->SetBuyButton(
            Format(LocalizationService::Get("gameboard.bubble.button.finish"), "<sprite name=Boost_WR>"),
            {this, [this, helper] {
                 if (helper) helper->Use(piece_->CachedPosition(), false);
             }});
    bubble->OnHide = {this, [this] {
                          if (state_ == Waiting) SetState(Warning);
                      }};
    bubble->Change(true);
    bubble->FitToScreen();
}
Handle<BubbleView> PieceStateComponent::SetBubbleData() {
    const auto view = ViewDefinitionComponent::Of(*piece_).AddView(ViewType::BuildingBubble);
    const Handle<BuildingBubbleView> bubble = dynamic_cast<BuildingBubbleView*>(view.Get());
    if (!bubble) return nullptr;
    bubble->SetData(LocalizationService::Get("gameboard.bubble.message.piece"),
                    Format(LocalizationService::Get("gameboard.bubble.button.send"), "<sprite name=Worker>"), duration_,
                    {this, [this] { Work(); }});
    return bubble;
}

// If several red-caps can finish the building, chooses the one with the least time left.
Handle<BaseWorkerPieceBoardObserver> PieceStateComponent::FindExtraWorker(bool include_locked) const {
    if (CurrencyHelper::IsCanPurchase({Currency::Worker, 1})) return nullptr;
    const auto& logic = *piece_->Board()->BoardLogic();
    Handle<BaseWorkerPieceBoardObserver> best;
    for (const auto& at : logic.PositionsCache()->GetUnlockedPiecePositionsByType(PieceType::Boost_WR)) {
        if (!include_locked && logic.IsLockedCell(at)) continue;
        const auto worker = logic.PieceAt(at)->GetComponent<BaseWorkerPieceBoardObserver>();
        if (worker && worker->Delay() >= Duration() && (!best || worker->Delay() < best->Delay())) best = worker;
    }
    return best;
}

// ---- taps and work

void PieceStateComponent::OnChange() {
    if (state_ == Warning) SetState(Waiting);
    else if (state_ == Waiting) HideBubble(true);
}
void PieceStateComponent::HideBubble(bool shows_mark) {
    const auto views = piece_->GetComponent<ViewDefinitionComponent>();
    if (!views) return;
    for (const auto& view : views->GetShowedViews())
        if (auto* bubble = dynamic_cast<BubbleView*>(view.Get())) {
            if (!shows_mark) bubble->OnHide = {};
            bubble->Change(false);
        }
}
bool PieceStateComponent::PrepareWork(int delay) {
    return delay != kSendWorker || Workers::Get(piece_->CachedPosition(), Timer());
}
bool PieceStateComponent::Work(int delay) {
    const bool goes = PrepareWork(delay);
    HideBubble(!goes);
    if (goes) Begin(delay);
    return goes;
}
void PieceStateComponent::Begin(int delay) {
    HideBubble(false);
    SetState(InProgress);
    if (delay != kSendWorker) Timer()->Subtract(delay);
}
void PieceStateComponent::Cancel() {
    if (state_ != InProgress) return;
    Timer()->Stop();
    if (const auto views = piece_->GetComponent<ViewDefinitionComponent>()) views->HideView(ViewType::BoardTimer);
    if (UsesWorker()) Workers::CancelJob(piece_->CachedPosition());
    SetState(Warning);
}
void PieceStateComponent::OfferToSkip() {
    const auto events = EventGamesService::Current();
    const int built = Becomes();
    const auto* token = events ? events->RewardForBuilding(built) : nullptr;
    const std::string key = "window.timerComplete.message.piece";
    const auto message = token ? Format(LocalizationService::Get(key + ".eventGame"), CurrencyText::Of(*token))
                               : LocalizationService::Get(key);
    SkipTimerOffer offer{Timer(), message, Location(), PieceType::ReportedAs(piece_->PieceType())};
    offer.Shown = PieceType::Parse(built);
    offer.IsShowAd =
        !PieceType::Is(piece_->PieceType(), PieceTypeFilter::Mine) && TimerPrice::CanShortenWithAd(*Timer());
    // Only the work of a builder can be cancelled, not the work of a red-cap.
    if (Timer()->IsCanceled && Workers::Check(piece_->CachedPosition()))
        offer.OnCancel = {this, &PieceStateComponent::Cancel};
    offer.Show();
}
std::string PieceStateComponent::Location() const {
    return PieceType::Is(piece_->PieceType(), PieceTypeFilter::Mine) ? "skip_mine" : "skip_build";
}

// ---- the timer

void PieceStateComponent::OnStart() {
    const auto view = ViewDefinitionComponent::Of(*piece_).AddView(ViewType::BoardTimer);
    PlaySound(SoundId::WorkerBuild);
    if (const auto timer = dynamic_cast<BoardTimerView*>(view.Get())) {
        timer->SetTimer(Timer(), Location());
        timer->Change(true);
    }
}

void PieceStateComponent::OnComplete() {
    const auto piece = Share(piece_.Get());
    const auto board = piece->Board();
    const auto cells = piece->Footprint();
    // If the cell is locked, the piece is still moving: try again in the next board step.
    if (board->BoardLogic()->IsLockedCell(cells.front())) {
        board->ActionExecutor()->AddAction(
            New<CallbackAction>(Later<BoardController&>{this, [this] { OnComplete(); }}));
        return;
    }
    if (const auto views = piece->GetComponent<ViewDefinitionComponent>()) views->HideView(ViewType::BoardTimer);
    SetState(Complete);
    const auto& type = PieceType::GetDefById(piece->PieceType());
    const bool wonder = type.Is(PieceTypeFilter::Multicellular) && !type.Is(PieceTypeFilter::Mine);
    if (type.Is(PieceTypeFilter::Fake)) PlaySound(wonder ? SoundId::BuildCastle : SoundId::BuildMain);
    if (UsesWorker())
        for (const auto& cell : cells)
            if (Workers::Return(cell)) break;
}

// ---- on the board

// True if the site was added together with other pieces, for example when a fog was cleared. Such a site first shows
// its mark instead of its bubble.
bool PieceStateComponent::ComesQuietly() const {
    return piece_->Board()->BoardLogic()->PieceFlyer()->Locker.IsLocked() &&
           !PieceType::Is(piece_->PieceType(), PieceTypeFilter::Mine);
}
bool PieceStateComponent::StandsAtOnce() const {
    constexpr int kMaxSeconds = 3;
    return UsesWorker() && !piece_->Multicellular() && !PieceType::Is(piece_->PieceType(), PieceTypeFilter::Mine) &&
           duration_ > 0 && duration_ <= kMaxSeconds;
}
static NotifyType NoticeOf(const Piece& piece) {
    const auto& type = PieceType::GetDefById(piece.PieceType());
    if (type.Is(PieceTypeFilter::Mine)) return NotifyType::BuildMineComplete;
    if (piece.Multicellular()) return NotifyType::MonumentBuildComplete;
    if (type.Branch == PieceTypeBranch::E1) return NotifyType::UnicornPieceBuildComplete;
    if (type.Branch == PieceTypeBranch::E2) return NotifyType::FluffyPieceBuildComplete;
    if (type.Branch == PieceTypeBranch::E3) return NotifyType::PhoenixPieceBuildComplete;
    return NotifyType::BuildPieceComplete;
}
void PieceStateComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    LocalNotificationsService::Register(Timer(), NoticeOf(piece));
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            const auto of_workers = [](std::string_view currency) {
                return currency == Currency::Worker || currency == Currency::WorkerExtra;
            };
            const bool paid = std::ranges::any_of(deal.Prices, of_workers, &CurrencyPair::Currency);
            if (state_ == Warning && (paid || of_workers(deal.Product))) ShowMark();
        });
    piece.Board()->Events().On<HelpersChanged>().Connect(this, [this] {
        if (state_ == Warning) ShowMark();
    });
    const auto field = PlayedFieldDef();
    const auto saved = field ? field->Buildings.Take(position) : std::nullopt;
    if (StandsAtOnce()) {
        piece.Add<TransientPieceComponent>();
        SetState(Default);
        // Finish the building only after FieldControllerComponent::SetUp(), because quests and the Book of Things
        // wouldn't notice it before. Actions in this lane run late enough.
        constexpr int kLaneAfterSetUp = 1;
        return piece.Board()->ActionExecutor()->AddAction(
            New<CallbackAction>(Later<BoardController&>{this, [this] { OnComplete(); }}), BoardActionMode::MultiMode,
            kLaneAfterSetUp);
    }
    if (saved) {
        const auto state = static_cast<BuildingState>(saved->State);
        if (state == InProgress) {
            Timer()->Delay = duration_;
            Timer()->Start(saved->StartTime);
            if (UsesWorker()) Workers::Init(position, Timer());
        } else if (UsesWorker()) Workers::Return(position);
        return SetState(state);
    }
    SetState(StartState == Waiting && ComesQuietly() ? Warning : StartState);
    if (!piece.Multicellular() || !UsesWorker()) return;
    // If a builder was sent to one of the cells before the site was placed there (see parts.cpp), this site takes over
    // the builder.
    for (const auto& cell : piece.FootprintAt(position))
        if (Workers::Init(cell, Timer())) {
            Workers::Replace(cell, position, Timer());
            break;
        }
}
void PieceStateComponent::OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) {
    if (state_ != InProgress || !UsesWorker()) return;
    const auto before = piece.FootprintAt(from), now = piece.FootprintAt(to);
    for (std::size_t i = 0; i < before.size(); ++i)
        if (Workers::Replace(before[i], now[i], Timer())) break;
}
void PieceStateComponent::SaveTo(FieldDefComponent& save) const {
    if (state_ == Complete) return;
    // After loading, the timer gets the usual duration. If an event has shortened the work, save an earlier start, so
    // that the work still ends at the same time.
    const auto since = Timer()->StartTimeLong() + Timer()->Delay - duration_;
    save.Buildings.Add({{}, piece_->PieceType(), piece_->CachedPosition(), static_cast<int>(state_), since});
}

// ---- special sites

void PaidPieceStateComponent::InitDefParameters() {
    PieceStateComponent::InitDefParameters();
    Timer()->IsCanceled = false;
    const auto* def = GetPieceDef(PieceType::BuildingOf(GetPiece()->PieceType()));
    if (def && def->ExchangePrice) price_ = *def->ExchangePrice;
}
Handle<BubbleView> PaidPieceStateComponent::SetBubbleData() {
    const auto view = ViewDefinitionComponent::Of(*GetPiece()).AddView(ViewType::Bubble);
    const Handle<BubbleView> bubble = dynamic_cast<BubbleView*>(view.Get());
    if (bubble)
        bubble->SetData(LocalizationService::Get("gameboard.bubble.message.piece"),
                        price_.Amount > 0 ? PriceText(price_) : LocalizationService::Get("common.button.free"),
                        {this, [this] { Work(); }});
    return bubble;
}
bool PaidPieceStateComponent::PrepareWork(int) {
    if (price_.Amount > 0 && !CurrencyHelper::Spend(price_)) return false;
    AnalyticsService::Current()->SendPurchase("board_main", PieceType::Parse(GetPiece()->PieceType()), {price_}, {});
    return true;
}

void LockedPieceStateComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    PieceStateComponent::OnAddToBoard(position, piece);
    piece.Board()->Events().On<PieceAdded>().Connect(this, [this](const PieceAdded& event) {
        if (event.PieceType == WaitForPiece) TryUnlock();
    });
    TryUnlock();
}
void LockedPieceStateComponent::TryUnlock() {
    if (State() != LockedWithCondition) return;
    if (GetPiece()->Board()->BoardLogic()->PositionsCache()->GetCountByType(WaitForPiece) > 0) Unlock();
}

// ---- piece builders

namespace {
template <class State>
class BuildingPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        std::shared_ptr<Piece> piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<State>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Taps::Building()}));
        return piece;
    }
};
}  // namespace

void AddBuildings(PieceBuilders& builders) {
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Fake, PieceTypeFilter::Multicellular))
        if (PieceType::Is(type, PieceTypeFilter::Island))
            builders[type] = std::make_shared<BuildingPieceBuilder<PaidPieceStateComponent>>();
        else builders[type] = std::make_shared<BuildingPieceBuilder<PieceStateComponent>>();
}
