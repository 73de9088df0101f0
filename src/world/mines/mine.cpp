#include "world/mines/mine.h"
#include <algorithm>
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/building_of.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/scene/tween.h"
#include "pieces/match_action_builder.h"
#include "pieces/pieces_data_manager.h"
#include "profile/ab_tests.h"
#include "render/board_renderer.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/buildings/workers.h"
#include "world/mines/break_chains.h"
#include "world/taps.h"

namespace {
Handle<PiecesMineDataManager> Mines() { return GameData<PiecesMineDataManager>(); }
const PieceMineDef* MineDefOf(int type) { return Mines() ? Mines()->GetMine(type) : nullptr; }
const PieceMineDef& MineOf(int type) {
    static const PieceMineDef none;
    const auto* mine = MineDefOf(type);
    return mine ? *mine : none;
}
}  // namespace

// ---- the table

void PieceMineDef::Describe(Members& m) {
    m("Uid", Uid)("Delay", Delay)("Loop", Loop)("Size", Size)("Price", Price)("StepPiecesRange", StepPiecesRange)(
        "LockedByMonument", LockedByMonument)("StepCurrencyRewards", StepCurrencyRewards)(
        "StepPiecesRewards", StepPiecesRewards)("LastPiecesRewards", LastPiecesRewards);
}

void PiecesMineDataManager::Reload() {
    SequenceData::Reload();
    mines_ = {};
    auto loaded = HybridConfigDataMapper("configs/piecesMine.data").LoadData<std::vector<PieceMineDef>>();
    if (!loaded) return LogBook::Error(loaded.error());
    std::ranges::stable_sort(*loaded, {}, [](const PieceMineDef& def) { return PieceType::Parse(def.Uid); });
    const auto chains = New<MatchDefinitionComponent>();
    const auto field = PlayedFieldDef();
    for (auto& def : *loaded) {
        const int type = PieceType::Parse(def.Uid);
        if (!GetPieceDef(type)) continue;
        if (const auto* before = GetMine(chains->GetPrevious(type)))
            def.StepPiecesRewards = ItemWeight::ReplaceWeights(before->StepPiecesRewards, def.StepPiecesRewards);
        AddSequence(def.Uid, def.StepPiecesRewards);
        if (field && !field->Loops) field->Loops.emplace();
        if (auto* loop = Loop(type)) loop->Value = loop->Value < 0 ? def.Loop : std::min(loop->Value, def.Loop);
        else if (field) field->Loops->push_back({{}, type, def.Loop});
        mines_[type] = std::move(def);
    }
}
const PieceMineDef* PiecesMineDataManager::GetMine(int pieceType) const {
    const auto found = mines_.find(pieceType);
    return found == mines_.end() ? nullptr : &found->second;
}

LoopSaveItem* PiecesMineDataManager::Loop(int pieceType) const {
    const auto field = PlayedFieldDef();
    if (!field || !field->Loops) return nullptr;
    const auto loop = std::ranges::find(*field->Loops, pieceType, &LoopSaveItem::Uid);
    return loop == field->Loops->end() ? nullptr : &*loop;
}
int PiecesMineDataManager::GetCurrentLoop(int pieceType) const {
    const auto* loop = Loop(pieceType);
    return loop ? loop->Value : 0;
}
void PiecesMineDataManager::DecrementLoop(int pieceType) {
    if (auto* loop = Loop(pieceType); loop && loop->Value > 0) --loop->Value;
}

// ---- working mines

void MineLifeComponent::OnRegisterEntity(ECSEntity& piece) {
    WorkplaceLifeComponent::OnRegisterEntity(piece);
    TimerWork->Delay = kWorkerDelay;
    HP = MineOf(GetPiece()->PieceType()).Size;
}
CurrencyPair MineLifeComponent::Energy() const { return MineOf(GetPiece()->PieceType()).Price; }
std::string MineLifeComponent::Price() const {
    return Format(LocalizationService::Get("gameboard.bubble.button.mine"), PriceText(Energy()));
}
std::string MineLifeComponent::Message() const { return LocalizationService::Get("gameboard.bubble.message.mine"); }

void MineLifeComponent::OnTimerComplete() {
    WorkplaceLifeComponent::OnTimerComplete();
    if (const auto board = FirstBoard()) board->Events().Raise(MineUsed{GetPiece()});
}

IRewardsSource::Pieces MineLifeComponent::GetRewards() {
    Pieces pieces;
    PieceMineDef def = MineOf(GetPiece()->PieceType());
    if (const auto sequence = FindSequence(def.Uid)) sequence->GetNextDict(def.StepPiecesRange.Range(), pieces);
    if (IsDead())
        for (const auto& last : def.LastPiecesRewards) pieces[last.Piece()] += last.WeightCurrent();
    return pieces;
}
void MineLifeComponent::OnRewardsDropped(bool all) {
    if (all) {
        const int type = GetPiece()->PieceType();
        CurrencyHelper::Grant(MineOf(type).StepCurrencyRewards)->Rise(StartPosition());
        if (IsDead()) {
            const auto board = GetPiece()->Board();
            const auto rubble = board->BoardLogic()->GetComponent<MatchActionBuilderComponent>()->GetMatchAction(
                {Cell()}, type, Cell());
            if (!rubble) return;
            Mines()->DecrementLoop(type);
            board->ActionExecutor()->PerformAction(rubble);
        }
    }
    WorkplaceLifeComponent::OnRewardsDropped(all);
}

// ---- rubble

// True if the player hasn't worked this mine yet: the rubble is on the board from the beginning. OnAddToBoard() counts
// such rubble as the first round.
bool MinePieceStateComponent::IsUntouched() const {
    const auto* mine = MineDefOf(Worked());
    return mine && mine->Loop < Mines()->GetCurrentLoop(Worked()) + 1;
}
void MinePieceStateComponent::InitDefParameters() {
    const auto* def = GetPieceDef(Worked());
    if (const auto* mine = MineDefOf(Worked()); def && mine) {
        const auto chains = GameData<MatchDefinitionComponent>();
        const int first = chains && chains->GetIndexInChain(Worked()) == 1;
        const int left = Mines()->GetCurrentLoop(Worked()), times = left > 0 && IsUntouched() ? left : left + 1;
        SetDuration(std::max(0, def->Delay + (first + mine->Loop - times) * mine->Delay));
        price_ = def->ExchangePrice.value_or(CurrencyPair());
    } else {
        PieceStateComponent::InitDefParameters();
        if (const auto* own = GetPieceDef(GetPiece()->PieceType()))
            price_ = own->ExchangePrice.value_or(CurrencyPair());
    }
    Timer()->IsCanceled = false;
}
void MinePieceStateComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    if (IsUntouched()) Mines()->DecrementLoop(Worked());
    PieceStateComponent::OnAddToBoard(position, piece);
}

Handle<BubbleView> MinePieceStateComponent::SetBubbleData() {
    const auto view = ViewDefinitionComponent::Of(*GetPiece()).AddView(ViewType::Bubble);
    const Handle<BubbleView> bubble = dynamic_cast<BubbleView*>(view.Get());
    if (!bubble) return nullptr;
    const std::string time = DateTimeExtension::GetDelayText(Duration(), {.icon = true});
    const std::string costs = price_.Amount > 0 ? PriceText(price_) + "  " : std::string();
    const std::string send = Format(LocalizationService::Get("gameboard.bubble.button.send"), "<sprite name=Worker>");
    const Later<Piece&> work{this, [this] { Work(); }};
    bubble->SetData(costs + time, costs.empty() ? send : "", work);
    if (!costs.empty()) bubble->SetBuyButton(send, work);
    return bubble;
}
bool MinePieceStateComponent::PrepareWork(int delay) {
    if (price_.Amount <= 0) return PieceStateComponent::PrepareWork(delay);
    if (!CurrencyHelper::IsCanPurchase(price_, true) || !PieceStateComponent::PrepareWork(delay)) return false;
    CurrencyHelper::Spend(price_);
    AnalyticsService::Current()->SendPurchase("board_main", PieceType::Parse(GetPiece()->PieceType()), {price_}, {});
    return true;
}

std::vector<int> MineMatchActionBuilder::GetKeys() const { return PieceType::GetIdsByFilter(PieceTypeFilter::Mine); }
int MineMatchActionBuilder::Next(const MatchDefinitionComponent& chains, int pieceType) const {
    const int worked = chains.GetPrevious(pieceType, false), next = LoneMatchActionBuilder::Next(chains, pieceType);
    const bool again = PieceType::Is(pieceType, PieceTypeFilter::Fake) && worked != PieceType::None && Mines() &&
                       Mines()->GetCurrentLoop(worked) != 0;
    return again ? worked : next;
}

// ---- chained mines

namespace {
class ChainedMineComponent : public LockedPieceStateComponent {
    void Unlock() override {
        // The queue id contains the piece's id, because several mines may wait for the same wonder.
        DefaultSafeQueueBuilder::BuildAndRun("UnlockMineQueueAction_" + std::to_string(GetPiece()->Id()),
                                             SafeQueuePriority::DEFAULT - 1, true,
                                             {this, &ChainedMineComponent::BreakChains});
    }
    void BreakChains() {
        if (State() != BuildingState::LockedWithCondition || breaks_) return;
        const auto board = GetPiece()->Board();
        const auto cells = GetPiece()->Footprint();
        // If the mine's cells are locked, for example while the player drags the mine, try again a little later.
        if (board->BoardLogic()->IsLockedCell(cells.front())) {
            Tween(this).Wait(0.2).Call([this] { BreakChains(); });
            return;
        }
        breaks_ = true;
        board->BoardLogic()->LockCells(cells, *this);
        const auto fall = New<BreakChainsAnimation>(GetPiece());
        fall->OnComplete.Connect(Always{[self = Share(this), cells, board] {
            if (!board) return;
            board->BoardLogic()->UnlockCells(cells, *self);
            self->ForceChangeStateToComplete();
        }});
        board->GetComponent<BoardRenderer>()->AddAnimationToQueue(fall);
    }
    bool breaks_ = false;
};

// ---- piece builders

class MinePieceBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece).ViewIds.push_back(ViewType::MineProgress);
        const auto life = New<MineLifeComponent>();
        life->IsUseWorker = !WorksWithoutBuilders();
        AddObserver(*piece, life);
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
            std::vector{Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()}, 0, Taps::IsReadyToWork));
        return piece;
    }
};

class MineWithChainsPieceBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        const int monument = PieceType::Parse(MineOf(PieceType::BuildingOf(type)).LockedByMonument);
        if (monument <= PieceType::Empty) {
            AddObserver<PieceStateComponent>(*piece, New<MinePieceStateComponent>());
            piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Taps::Building()}));
            return piece;
        }
        auto chained = New<ChainedMineComponent>();
        chained->WaitForPiece = monument;
        AddObserver<PieceStateComponent>(*piece, std::move(chained));
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Tap{[](Piece& mine) {
            return static_cast<bool>(
                UIService::Current()->ShowWindow(HelpUnlockMine{PieceType::BuildingOf(mine.PieceType())}));
        }}}));
        return piece;
    }
};
}  // namespace

void AddMines(PieceBuilders& builders) {
    const auto mine = std::make_shared<MinePieceBuilder>();
    const auto rubble = std::make_shared<MineWithChainsPieceBuilder>();
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Mine))
        if (type % 2) builders[type] = rubble;
        else builders[type] = mine;
}
