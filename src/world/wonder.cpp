#include "world/wonder.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_type.h"
#include "pieces/drop_to_piece_component.h"
#include "render/board_renderer.h"
#include "views/animations/spawn_animations.h"
#include "views/view_definition.h"
#include "world/building.h"
#include "world/making_life.h"
#include "world/taps.h"
#include "world/upgradeable.h"

namespace {
class FeedWonderAction : public IBoardAction {
public:
    FeedWonderAction(Handle<Piece> fed, Handle<Piece> wonder) : fed_(fed), wonder_(wonder) {}
    bool PerformAction(BoardController& board) override {
        for (const auto& piece : {fed_, wonder_})
            if (!piece || !piece->IsValidPieceAt(piece->CachedPosition())) return false;
        const auto upgrades = wonder_->GetComponent<UpgradeablePieceComponent>();
        const auto points = UpgradesOf(*fed_);
        const auto given = points.find(wonder_->PieceType());
        if (!upgrades || upgrades->IsReachedMaxLevel() || given == points.end()) return false;

        const auto from = fed_->CachedPosition();
        board.BoardLogic()->RemovePieceAt(from);
        board.BoardLogic()->LockCell(from, *this);
        upgrades->AddPoints(given->second, true);
        const auto flight = New<CollapsePieceToAnimation>();
        flight->To = wonder_->Multicellular()->GetTopPosition();
        flight->Positions = {from};
        flight->OnComplete.Connect(Always{[self = Share(this), from, board = Handle(&board)] {
            if (board) board->BoardLogic()->UnlockCell(from, *self);
        }});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(flight);
        return true;
    }

private:
    Handle<Piece> fed_, wonder_;
};

class HouseBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        auto* drop = piece->Add<DropToPieceComponent>();
        const Handle<Piece> house = piece;
        drop->IsCanDropToPredicate = [house](Piece& there, BoardPosition, BoardPosition) {
            const auto upgrades = there.GetComponent<UpgradeablePieceComponent>();
            return upgrades && !upgrades->IsReachedMaxLevel() && UpgradesOf(*house).contains(there.PieceType());
        };
        drop->OnDropAction = [house](Piece& there, BoardPosition, BoardPosition) {
            there.Board()->ActionExecutor()->AddAction(New<FeedWonderAction>(house, Handle<Piece>(&there)));
        };
        return piece;
    }
};

class PlinthBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        auto state = New<PieceStateComponent>();
        state->StartState = BuildingState::Default;
        auto levels = New<UpgradeablePieceComponent>(std::vector{1, 1, 1, 1, 1});
        levels->OnLevel.Connect(state.get(), [state = Handle(state), levels = Handle(levels)] {
            if (levels->IsReachedMaxLevel()) state->SetState(BuildingState::Warning);
        });
        AddObserver(*piece, levels);  // before the stars that show them
        ViewDefinitionComponent::Of(*piece).ViewIds.push_back(ViewType::UpgradeableProgress);
        AddObserver(*piece, state);
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Taps::Building()}));
        return piece;
    }
};

class WonderBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        AddObserver(*piece, New<UpgradeablePieceComponent>());
        ViewDefinitionComponent::Of(*piece).ViewIds.push_back(ViewType::UpgradeableProgress);
        AddObserver(*piece, New<MakingLifeComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
            std::vector{Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()}, 0, Taps::IsReadyToWork));
        return piece;
    }
};
}  // namespace

void AddWonders(PieceBuilders& builders) {
    using Flag = PieceTypeFilter;
    const auto house = std::make_shared<HouseBuilder>();
    const auto plinth = std::make_shared<PlinthBuilder>();
    const auto wonder = std::make_shared<WonderBuilder>();
    for (const int type : PieceType::GetIdsByFilter(Flag::Normal)) {
        const auto& def = PieceType::GetDefById(type);
        const bool site = def.Is(Flag::Fake);
        if (!def.Is(Flag::Multicellular)) {
            if (!site) builders[type] = house;
        } else if (site) builders[type] = plinth;
        else builders[type] = wonder;
    }
}
