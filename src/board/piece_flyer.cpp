#include "board/piece_flyer.h"
#include "board/board_controller.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"

namespace {
bool IsReached(const Piece& piece) {
    const auto paths = piece.Board() ? piece.Board()->PathfindLocker() : nullptr;
    return paths && paths->HasPath(piece);
}
}  // namespace

void PieceFlyerComponent::UpdateQuestsAboutPieces(Piece& piece) {
    if (!Locker.IsLocked() && IsReached(piece)) OnReachedForQuests(piece);
}
void PieceFlyerComponent::FlyToCodex(Piece& piece, int x, int y, std::string_view target) {
    if (!Locker.IsLocked() && IsReached(piece)) OnReached(piece, {x, y, 1}, target);
}
