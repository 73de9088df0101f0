#include "trade/finds.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "economy/currency_text.h"
#include "progress/codex.h"
#include "trade/flights.h"

void FindsComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    auto& flyer = *boardLogic.GetComponent<PieceFlyerComponent>();
    flyer.OnReached.Connect(this, [](Piece& piece, BoardPosition at, std::string_view panel) {
        const auto codex = GameData<CodexDataManager>();
        auto* flights = dynamic_cast<Flights*>(FlightsService::Current().Get());
        if (codex && flights && !codex->IsPieceUnlocked(piece.PieceType()))
            flights->FlyPicture(CurrencyText::Icon(PieceType::Parse(piece.PieceType())),
                                piece.Board()->BoardDef()->GetScreenPosition(at.X, at.Y), panel);
    });
}
