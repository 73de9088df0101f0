#include "board/pathfinder.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "engine/base/holds.h"

namespace {
bool Passes(int moving, int standing) {
    if (standing == PieceType::Fog) return false;
    if (moving == PieceType::Fog) return true;
    const auto& type = PieceType::GetDefById(standing);
    return !type.Is(PieceTypeFilter::Obstacle) || type.Is(PieceTypeFilter::Mobile);
}
}  // namespace

void PathfinderComponent::OnRegisterEntity(ECSEntity& board) { board_ = dynamic_cast<BoardController*>(&board); }

bool PathfinderComponent::Check(const Piece& piece, BoardPosition position) const {
    const auto& logic = *board_->BoardLogic();
    if (board_->BoardDef()->Scenery.Has(position)) return true;
    if (!logic.IsPointValid(position)) return false;
    const bool locked = logic.IsLockedCell(position);
    if (locked && logic.IsLockedCell(position, IgnoredLockers)) return false;
    const auto* there = logic.PieceAt(position);
    if (!there || there == &piece) return true;
    if (locked && piece.PieceType() == PieceType::Fog) return false;
    return Passes(piece.PieceType(), there->PieceType());
}

PathfinderComponent::Path PathfinderComponent::HasPath(BoardPosition from, const CellSet& to,
                                                       const Piece& piece) const {
    if (to.Has(from)) return {true, {}};
    const auto& logic = *board_->BoardLogic();
    const auto& scenery = board_->BoardDef()->Scenery;
    const auto place = [&](BoardPosition p) { return static_cast<std::size_t>(p.X * logic.Height() + p.Y); };
    seen_.resize(static_cast<std::size_t>(logic.Width() * logic.Height()));
    ++search_;

    Path path;
    std::vector<BoardPosition> reached{from};
    const auto visit = [&](BoardPosition p) { return std::exchange(seen_[place(p)], search_) != search_; };
    visit(from);
    for (std::size_t i = 0; i < reached.size(); ++i) {
        const auto at = reached[i];
        // If this is the second cell of scenery in a row, the path can't go on from here.
        if (scenery.Has(at)) continue;
        for (const auto step : {BoardPosition{-1, 0}, {0, 1}, {1, 0}, {0, -1}}) {
            auto next = at + step;
            if (scenery.Has(next)) next = next + step;
            if (!logic.IsPointValid(next) || !visit(next)) continue;
            if (Check(piece, next)) {
                if (to.Has(next)) return {true, std::move(path.Blockers)};
                reached.push_back(next);
            } else if (const auto* there = logic.PieceAt(next)) {
                const auto anchor = there->CachedPosition();
                if (!Holds(path.Blockers, anchor)) path.Blockers.push_back(anchor);
            }
        }
    }
    return path;
}
