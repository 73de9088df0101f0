#include "world/neighbours/enemy.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "engine/base/holds.h"
#include "merge/group_actions.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/animation_overrides.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/taps.h"

void EnemiesDataManager::Reload() {
    enemies_.clear();
    auto table = HybridConfigDataMapper("configs/enemies.data").LoadData<std::vector<EnemyDef>>();
    if (!table) return LogBook::Error(table.error());
    enemies_ = *std::move(table);
}
const EnemyDef* EnemiesDataManager::GetEnemyDefById(int pieceType) const {
    const auto found =
        std::ranges::find(enemies_, pieceType, [](const EnemyDef& def) { return PieceType::Parse(def.Uid); });
    return found == enemies_.end() ? nullptr : &*found;
}

void AreaLockCrossComponent::OnAddToBoard(BoardPosition position, Piece& context) {
    auto& logic = *context.Board()->BoardLogic();
    cells_ = position.NeighborsFor(logic.Width(), logic.Height());
    logic.LockCells(cells_, *this);
}
void AreaLockCrossComponent::OnRemoveFromBoard(BoardPosition, Piece& context) {
    context.Board()->BoardLogic()->UnlockCells(std::exchange(cells_, {}), *this);
    context.Board()->Events().Raise(RegionsChanged{});
}

namespace {
void Bribe(Piece& piece) {
    const auto enemies = GameData<EnemiesDataManager>();
    const auto* def = enemies ? enemies->GetEnemyDefById(piece.PieceType()) : nullptr;
    const auto at = piece.CachedPosition();
    if (!def || !piece.IsValidPieceAt(at) || !CurrencyHelper::Purchase(Currency::Damage, 1, def->Price)) return;
    const auto leaves = New<CollapsePieceToAction>();
    leaves->To = at;
    leaves->Positions = {at};
    leaves->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
    piece.Board()->ActionExecutor()->AddAction(leaves);
    PlaySound(SoundId::BuyMarket);
    CurrencyHelper::Grant({def->Reward})->Rise(at, 0.7);
}

Tap Ask() {
    return {[](Piece& piece) {
        const auto enemies = GameData<EnemiesDataManager>();
        const auto* def = enemies ? enemies->GetEnemyDefById(piece.PieceType()) : nullptr;
        if (!def) return false;
        piece.Board()->Events().Raise(ClosePieceUI{piece.CachedPosition()});
        const Handle<BubbleView> bubble =
            dynamic_cast<BubbleView*>(ViewDefinitionComponent::Of(piece).AddView(ViewType::Bubble).Get());
        if (!bubble) return false;
        // The player pays when the bubble has closed. If they tap the enemy before that, the payment is canceled, and
        // the bubble asks again.
        bubble->OnHide = {};
        bubble->SetData(LocalizationService::Get(def->Name, def->Name), "", {});
        bubble->SetBuyButton(
            Format(LocalizationService::Get("gameboard.bubble.button.eradicate"), CurrencyText::Of(def->Price)),
            Always{[bubble](Piece& enemy) {
                bubble->OnHide = {&enemy, [held = Handle(&enemy)] { Bribe(*held); }};
                bubble->Change(false);
            }});
        Taps::OpenOrClose(*bubble);
        return true;
    }};
}

// The view of an enemy and of the cells that the enemy locks, which are red. A tap on these cells counts as a tap on
// the enemy.
class EnemyPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<EnemyPieceView>&) {}
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        const auto area = piece.GetComponent<AreaLockCrossComponent>();
        if (!area) return;
        for (const auto& cell : area->LockedCells())
            if (const auto mark =
                    renderer.CreateBoardElementAt<BoardElementView>("EnemyGround", cell.SetZ(BoardLayer::Default)))
                marks_.push_back(mark);
    }
    bool Covers(Vec2 world) const override {
        if (PieceBoardElementView::Covers(world)) return true;
        const auto enemy = ShownPiece();
        const auto area = enemy ? enemy->GetComponent<AreaLockCrossComponent>() : nullptr;
        if (!area) return false;
        const auto& board = *enemy->Board();
        const auto cell = board.BoardDef()->GetSectorPosition(world).SetZ(BoardLayer::Piece);
        if (!Holds(area->LockedCells(), cell)) return false;
        // The picture of a piece beside this cell may reach into the cell. A tap on that picture counts for the piece,
        // unless the piece is fog.
        return std::ranges::none_of(cell.Neighbors(), [&](auto beside) {
            const auto other = board.BoardLogic()->GetPieceAt(beside);
            if (!other || other == enemy || other->PieceType() == PieceType::Fog) return false;
            const auto seen = other->ActorView();
            return seen && seen->PieceBoardElementView::Covers(world);
        });
    }

protected:
    void ResetViewOnDestroy() override {
        for (const auto& mark : std::exchange(marks_, {}))
            if (mark) GetBoardRenderer()->DestroyElement(*mark);
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    std::vector<Handle<BoardElementView>> marks_;
};
const InTemplates<EnemyPieceView, PieceBoardElementView> enemy_view("EnemyPieceView");

class EnemyBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = GenericPieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<AreaLockCrossComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Ask()}));
        return piece;
    }

protected:
    void AddMatchableComponent(Piece&) const override {}
};
}  // namespace

void AddEnemies(PieceBuilders& builders) { builders[PieceType::Enemy1] = std::make_shared<EnemyBuilder>(); }
