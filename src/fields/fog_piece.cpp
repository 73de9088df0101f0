#include "fields/fog_piece.h"
#include "board/board_controller.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "fields/fog_observer.h"
#include "fields/mist.h"
#include "pieces/touch_reaction.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "ui/hint_line.h"
#include "views/view_definition.h"

namespace {
// A tap on a fog shows the first missing condition or, if there is none, the question whether to clear the fog.
class FogTouch : public TouchReactionComponent {
    bool Touch(BoardPosition) override {
        const auto* fog = dynamic_cast<FogObserver*>(dynamic_cast<Piece&>(*Entity()).Multicellular().Get());
        const auto def = fog ? fog->Def() : nullptr;
        if (!def) return false;
        const auto refuse = [](std::string text) {
            HintLine::AddErrorWithoutPreprocessing(std::move(text));
            return false;
        };
        if (auto missing = GameData<FogsDataManager>()->MissingConditionText(*def); !missing.empty())
            return refuse(std::move(missing));
        if (!fog->CanBeReached()) return refuse(LocalizationService::Get("message.error.action"));
        if (CurrencyHelper::IsCanPurchase(def->Price)) {
            GameData<FogsDataManager>()->AskAbout(fog->Key());
            fog->MoveCameraHere(true);
            return true;
        }
        PlaySound(SoundId::FogManaHint);
        fog->ItsPiece()->Board()->Events().Raise(
            LamplightMissing{def->Price.Amount - CurrencyHelper::Balance(def->Price.Currency)});
        return false;
    }
};
}  // namespace

std::shared_ptr<Piece> FogPieceBuilder::Build(int pieceType, BoardController& board) const {
    auto piece = GenericPieceBuilder::Build(pieceType, board);
    AddObserver(*piece, New<FogObserver>());
    piece->RegisterComponent<TouchReactionComponent>(New<FogTouch>());
    return piece;
}

void AddFogs(PieceBuilders& builders) {
    builders[PieceType::Fog] = std::make_shared<FogPieceBuilder>();
    builders[PieceType::Mist] = std::make_shared<MistPieceBuilder>();
}
