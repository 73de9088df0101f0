#include "trade/finds.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "economy/currency_text.h"
#include "progress/codex.h"
#include "render/piece_board_element_view.h"
#include "trade/flights.h"

namespace {
// True if the piece's view is in its cell and nearly full size. False, for example, while the piece flies out of a
// chest, or appears where a fog is being cleared.
bool IsSeen(const Piece& piece) {
    constexpr float kAlmost = 0.9F;
    const auto view = piece.ActorView();
    return view && !view->IsOutOfPlace() && view->Owner()->Scale().x > kAlmost;
}
}  // namespace

void FindsComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    auto& flyer = *boardLogic.GetComponent<PieceFlyerComponent>();
    flyer.OnReached.Connect(this, [this](Piece& piece, BoardPosition at, std::string_view panel) {
        const auto codex = GameData<CodexDataManager>();
        if (!codex || codex->IsPieceUnlocked(piece.PieceType())) return;
        const auto picture = CurrencyText::Icon(PieceType::Parse(piece.PieceType()));
        FlyOnceSeen(&piece, [board = piece.Board(), picture, at, panel = std::string(panel)] {
            FlightsService::FlyPicture(picture, board->BoardDef()->GetScreenPosition(at.X, at.Y), panel);
        });
    });
}
void FindsComponent::FlyOnceSeen(const Handle<Piece>& found, const Hook& fly) {
    constexpr double kRecheck = 0.1, kAfterReward = 0.9;  // In seconds.
    if (!found || IsSeen(*found)) Tween(this).Wait(kAfterReward).Call(fly);
    else Tween(this).Wait(kRecheck).Call([this, found, fly] { FlyOnceSeen(found, fly); });
}
