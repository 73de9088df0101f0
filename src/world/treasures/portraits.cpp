#include "world/treasures/portraits.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "engine/base/holds.h"
#include "merge/modification_pieces_action.h"
#include "pieces/match_definition.h"
#include "progress/codex.h"
#include "render/board_renderer.h"
#include "views/animations/spawn_animations.h"
#include "world/sky/air_ships.h"

namespace {
// The most valuable coins that a part of a portrait can turn into, as an index in the chain of coins.
constexpr int kMostCoins = 3;
constexpr double kBeforeReward = 1.2;  // In seconds.

// Turns the remaining parts of a portrait into coins. The board changes at once, but the player still sees the old
// parts until the merged parts have flown together. Then the old parts shrink, and the coins appear. The cells are
// locked until the end.
class Spares : public Object {
public:
    void Add(const Cells& cells, int coins, bool on_board) {
        for (const auto& cell : cells) {
            coins_.emplace_back(cell, coins);
            if (on_board) old_.push_back(cell);
        }
    }
    void Replace(BoardController& board) {
        auto& logic = *board.BoardLogic();
        logic.RemovePiecesAt(old_);
        for (const auto& [cell, type] : coins_) {
            auto piece = board.CreatePieceFromType(type);
            if (!piece || !logic.AddPieceToBoard(cell.X, cell.Y, piece)) continue;
            logic.LockCell(cell, *this);
            pieces_.emplace_back(cell, std::move(piece));
        }
    }
    void Collapse(BoardController& board) {
        left_ = old_.size();
        if (left_ == 0) return Grow(board);
        for (const auto& cell : old_) {
            const auto shrink = New<CollapsePieceToAnimation>();
            shrink->Positions = {cell};
            shrink->To = cell;
            Play(board, shrink, &Spares::Grow);
        }
    }

private:
    void Play(BoardController& board, const std::shared_ptr<BoardAnimation>& animation,
              void (Spares::*then)(BoardController&)) {
        animation->OnComplete.Connect(Always{[self = Share(this), then, board = Handle(&board)] {
            if (--self->left_ == 0 && board) ((*self).*then)(*board);
        }});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(animation);
    }
    void Grow(BoardController& board) {
        left_ = pieces_.size();
        for (const auto& [cell, piece] : pieces_) Play(board, New<SpawnPieceAtAnimation>(piece, cell), &Spares::Unlock);
    }
    void Unlock(BoardController& board) {
        for (const auto& [cell, piece] : pieces_) board.BoardLogic()->UnlockCell(cell, *this);
    }
    Cells old_;
    std::vector<std::pair<BoardPosition, int>> coins_;
    std::vector<std::pair<BoardPosition, std::shared_ptr<Piece>>> pieces_;
    std::size_t left_ = 0;  // Animations that are still running.
};
}  // namespace

int CoinsForPart(const MatchDefinitionComponent& chains, int part) {
    const auto coins = chains.GetChain(PieceType::Soft1);
    const auto place = static_cast<std::size_t>(chains.GetIndexInChain(part)) - 1;
    return coins.at(std::min<std::size_t>({place, kMostCoins, coins.size() - 1}));
}
std::vector<CurrencyPair> ReplaceSpareParts(std::vector<CurrencyPair> rewards) {
    // Without the table of the Book of Things, all islanders count as found.
    if (const auto book = GameData<CodexDataManager>(); !book || !book->IsLoaded()) return rewards;
    const auto chains = New<MatchDefinitionComponent>();
    for (auto& reward : rewards) {
        const int type = PieceType::Parse(reward.Currency);
        if (PieceType::Is(type, PieceTypeFilter::Artifact) && CodexService::IsPieceUnlocked(chains->GetLast(type)))
            reward.Currency = PieceType::Parse(CoinsForPart(*chains, type));
    }
    return rewards;
}

std::vector<int> PortraitMatchActionBuilder::GetKeys() const {
    const auto chains = New<MatchDefinitionComponent>();
    std::vector<int> last;
    for (const int islander : PieceType::GetIdsByFilter(PieceTypeFilter::Character, PieceTypeFilter::Ignore))
        if (const int part = chains->GetPrevious(islander); part != PieceType::None) last.push_back(part);
    return last;
}

MatchCheck PortraitMatchActionBuilder::Check(const MatchDefinitionComponent& chains, const Cells& matchField,
                                             int pieceType, BoardPosition) {
    const int islander = chains.GetNext(pieceType, false), needed = chains.GetPieceAmountForMatch(pieceType);
    if (islander == PieceType::None) return {};
    return {islander, 1, needed != -1 && static_cast<int>(matchField.size()) >= needed};
}

std::shared_ptr<IBoardAction> PortraitMatchActionBuilder::Build(const MatchDefinitionComponent& chains,
                                                                const Cells& matchField, int pieceType,
                                                                BoardPosition position) {
    const auto [islander, count, merges] = Check(chains, matchField, pieceType, position);
    if (!merges) return nullptr;
    auto& logic = *chains.Logic();
    const auto spares = New<Spares>();
    std::vector<std::pair<int, int>> cargo;
    for (const int part : chains.GetChain(islander)) {
        const int worth = CoinsForPart(chains, part);
        auto cells = logic.PositionsCache()->GetPiecePositionsByType(part);
        std::erase_if(cells, [&](auto cell) { return Holds(matchField, cell); });
        spares->Add(cells, worth, true);
        cargo.emplace_back(part, worth);
        if (part != pieceType) continue;
        auto surplus = matchField;
        std::erase(surplus, position);
        surplus.resize(matchField.size() - static_cast<std::size_t>(chains.GetPieceAmountForMatch(pieceType)));
        spares->Add(surplus, worth, false);
    }
    auto action = CreateAction(chains, {islander}, matchField, position, pieceType, false);
    action->OnCreatePiece = [reward = std::move(action->OnCreatePiece), spares, cargo,
                             board = logic.Board()](const ModificationPiecesAction::Pieces& created) {
        reward(created);
        spares->Replace(*board);
        if (const auto ships = board->BoardLogic()->GetComponent<AirShipLogicComponent>())
            for (const auto& [part, worth] : cargo) ships->ReplacePayload(part, worth);
    };
    // The reward appears later, so that the player sees the islander first.
    action->OnSuccess = [reward = std::move(action->OnSuccess), spares, board = logic.Board()](const Cells& where) {
        if (!board) return;
        Tween(&*board).Wait(kBeforeReward).Call([reward, where] { reward(where); });
        spares->Collapse(*board);
    };
    return action;
}
