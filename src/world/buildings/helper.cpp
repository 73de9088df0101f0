#include "world/buildings/helper.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "core/unsaved.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "ui/hint_line.h"
#include "ui/progress_bar.h"
#include "views/guiding_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/buildings/helper_flight.h"
#include "world/buildings/parts.h"
#include "world/taps.h"

using enum BuildingState;

// ---- working on a site

void HelperComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    const auto* def = GetPieceDef(piece_->PieceType());
    full_ = delay_ = def ? def->Delay : 0;
}

namespace {
Handle<PartPiecesLogicComponent> PartsOf(const Piece& site) {
    return site.Board()->BoardLogic()->GetComponent<PartPiecesLogicComponent>();
}
int NextOf(const Piece& site) { return GameData<MatchDefinitionComponent>()->GetNext(site.PieceType()); }
}  // namespace

bool HelperComponent::CanWorkOn(const Piece& site) {
    if (!site.Board()->PathfindLocker()->HasPath(site)) return false;
    const auto building = site.GetComponent<PieceStateComponent>();
    if (!building) {
        const auto parts = PartsOf(site);
        const auto groups = parts ? parts->GetAllPositions() : Cells();
        return Holds(groups, site.CachedPosition());
    }
    const auto state = building->State();
    return state == Waiting || state == Warning || (state == InProgress && !building->Timer()->IsPaused);
}

bool HelperComponent::Use(BoardPosition position, bool isDrag) {
    const auto& board = *piece_->Board();
    const auto site = board.BoardLogic()->GetPieceAt(position);
    if (!site || site == piece_) return false;
    if (!board.PathfindLocker()->HasPath(*site)) {
        HintLine::AddError("message.error.action");
        return false;
    }
    if (!CanWorkOn(*site) || board.BoardLogic()->IsLockedCell(position)) return false;

    const auto building = site->GetComponent<PieceStateComponent>();
    const auto at = site->CachedPosition();
    const int next = building ? building->Becomes() : NextOf(*site);
    const std::string reason = PieceType::Parse(next);
    const bool runs = building && building->State() == InProgress;
    const auto* def = GetPieceDef(next);
    const int duration = building ? building->Duration() : def ? def->Delay : 0;
    const int left = runs ? static_cast<int>(building->Timer()->SecondsLeft()) : duration;
    const int spent = std::clamp(left, 0, delay_);
    if (runs) building->Timer()->Subtract(spent);
    else if (building ? !building->Work(spent) : !PartsOf(*site)->Work(position, spent)) return false;
    delay_ -= spent;
    MarkUnsaved();
    board.ActionExecutor()->PerformAction(New<HelperFlightAction>(piece_, at));
    // Counts this use of a red-cap in the currency WorkerExtra, which also notifies the tutorial and other building
    // sites.
    CurrencyHelper::Grant({{Currency::WorkerExtra, 1}});
    const auto analytics = AnalyticsService::Current();
    analytics->SendPurchase("board_main", reason, {{PieceType::Parse(PieceType::Boost_WR), 1}}, {});
    analytics->SendUseRedWorkerEvent({reason, isDrag, delay_ <= 0, duration, left - spent + 1});
    return true;
}

void HelperComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    const auto field = PlayedFieldDef();
    if (const auto saved = field ? field->Workers.Take(position) : std::nullopt) delay_ = saved->Delay;
    ShowProgress();
    if (const auto path = piece.PathfindLockListener()) path->OnToggleLock.Connect(this, [this] { NotifySites(); });
    NotifySites();
}
void HelperComponent::NotifySites() const { piece_->Board()->Events().Raise(HelpersChanged{}); }
void HelperComponent::ShowProgress() const {
    if (Progress() >= 1) return;
    if (const auto bar = ViewDefinitionComponent::Of(*piece_).AddView(ViewType::WorkerProgress)) bar->Change(true);
}
void HelperComponent::SaveTo(FieldDefComponent& save) const { save.Workers.Add({piece_->CachedPosition(), delay_}); }

// ---- dragging

namespace {
class DraggableHelper : public DraggablePieceComponent {
public:
    bool IsUsedAt(BoardPosition to) const override {
        to = to.SetZ(BoardLayer::Piece);
        const auto& logic = *context_->Board()->BoardLogic();
        const auto there = logic.IsPointValid(to) ? logic.GetPieceAt(to) : nullptr;
        return there && !logic.IsLockedCell(to) && HelperComponent::CanWorkOn(*there);
    }
    bool IsValidDrag(BoardPosition to) const override {
        return IsUsedAt(to) || DraggablePieceComponent::IsValidDrag(to);
    }
};

class HelperPieceView : public GuidingPieceView {
public:
    static void Describe(Fields<HelperPieceView>&) {}

protected:
    std::vector<Handle<Piece>> FindTargets() const override {
        const auto& logic = *ShownPiece()->Board()->BoardLogic();
        std::vector<Handle<Piece>> sites;
        using Flag = PieceTypeFilter;
        for (const int type : PieceType::GetIdsByFilter(Flag::Workplace | Flag::Fake))
            for (const auto& cell : logic.PositionsCache()->GetPiecePositionsByType(type))
                if (const auto site = logic.GetPieceAt(cell); site && HelperComponent::CanWorkOn(*site))
                    sites.push_back(site);
        return sites;
    }
};
const InTemplates<HelperPieceView, PieceBoardElementView> piece_view("HelperPieceView");

// ---- panels with the time left

class WorkerBubbleView : public UIBoardView {
public:
    static void Describe(Fields<WorkerBubbleView>& f) {
        f.Bind("canvas/#panel/message", &WorkerBubbleView::message_).Bind("canvas/#panel/bar", &WorkerBubbleView::bar_);
    }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        defaultPriority = 12;
        SetPriority(defaultPriority);
    }
    bool IsTop() const override { return true; }
    void SyncRendererLayers(BoardPosition position) override { StandInFront(position); }
    void UpdateView() override {
        const auto helper = Context->GetComponent<HelperComponent>();
        message_->SetText(DateTimeExtension::GetDelayText(helper->Delay(), {.icon = true}));
        bar_->Show(helper->Progress(), false);
    }
    void Change(bool isShow) override {
        UIBoardView::Change(isShow);
        closing_ = {};
        if (isShow)
            closing_ = Context->Board()->Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
                if (event.Keep != Context->CachedPosition()) Change(false);
            });
    }

protected:
    void ResetViewOnDestroy() override {
        closing_ = {};
        UIBoardView::ResetViewOnDestroy();
    }

private:
    Handle<Label> message_;
    Handle<ProgressBar> bar_;
    Connection closing_;
};
const InTemplates<WorkerBubbleView, UIBoardView> bubble("WorkerBubbleView");

class WorkerProgressView : public UIBoardView {
public:
    static void Describe(Fields<WorkerProgressView>& f) { f.Bind("canvas/#panel/bar", &WorkerProgressView::bar_); }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        defaultPriority = 1;
        SetPriority(defaultPriority);
    }
    bool IsTop() const override { return true; }
    void UpdateView() override { bar_->Show(Context->GetComponent<HelperComponent>()->Progress(), false); }

private:
    Handle<ProgressBar> bar_;
};
const InTemplates<WorkerProgressView, UIBoardView> worker_progress("WorkerProgressView");

class HelperPieceBuilder : public GenericPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = GenericPieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        piece->RegisterComponent<DraggablePieceComponent>(New<DraggableHelper>());
        AddObserver<BaseWorkerPieceBoardObserver>(*piece, New<HelperComponent>());
        piece->RegisterComponent<TouchReactionComponent>(
            New<PieceTap>(std::vector{Taps::OpenBubble(ViewType::WorkerBubble)}));
        return piece;
    }
};
}  // namespace

void AddHelpers(PieceBuilders& builders) { builders[PieceType::Boost_WR] = std::make_shared<HelperPieceBuilder>(); }
