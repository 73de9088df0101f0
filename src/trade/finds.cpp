#include "trade/finds.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "economy/currency_text.h"
#include "progress/codex.h"
#include "render/board_renderer.h"
#include "trade/flights.h"
#include "views/animations/spawn_animations.h"

namespace {
double ShowsAfter(const Piece& piece) {  // seconds: it may still lie under a fog that rolls off
    for (const auto& animation : piece.Board()->GetComponent<BoardRenderer>()->GetAnimationsQueue())
        if (const auto* spawn = dynamic_cast<SpawnPieceAtAnimation*>(animation.get());
            spawn && spawn->CreatedPiece.get() == &piece)
            return spawn->Delay;
    return 0;
}
}  // namespace

void FindsComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    auto& flyer = *boardLogic.GetComponent<PieceFlyerComponent>();
    flyer.OnReached.Connect(this, [this](Piece& piece, BoardPosition at, std::string_view panel) {
        const auto codex = GameData<CodexDataManager>();
        if (!codex || codex->IsPieceUnlocked(piece.PieceType())) return;
        const auto fly = [board = piece.Board(), picture = CurrencyText::Icon(PieceType::Parse(piece.PieceType())), at,
                          panel = std::string(panel)] {
            FlightsService::FlyPicture(picture, board->BoardDef()->GetScreenPosition(at.X, at.Y), panel);
        };
        Tween(this).Call([this, found = Handle(&piece), fly] {  // its animation is on its way by then
            const double after = found ? ShowsAfter(*found) : 0;
            if (after > 0) Tween(this).Wait(after).Call(fly);
            else fly();
        });
    });
}
