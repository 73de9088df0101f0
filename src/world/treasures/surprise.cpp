#include "world/treasures/surprise.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "merge/basic_actions.h"
#include "pieces/event_settings.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/current_profile.h"
#include "profile/user_profile.h"
#include "views/view_definition.h"
#include "world/taps.h"

void SpawnPieceBoardObserver::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Rewards = piece_->Add<RewardsStoreComponent>(this);
}
void SpawnPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& piece) {
    Rewards->InitInSave(position);
    piece.Board()->Events().On<PieceThrown>().Connect(this, [this](const PieceThrown& event) {
        if (event.Thrown != piece_ || GetRewards().empty()) return;
        Rewards->MakeReady();
        LetOut();
    });
}
void SpawnPieceBoardObserver::LetOut() {
    if (!piece_->Board()->BoardLogic()->IsLockedCell(piece_->CachedPosition())) return Rewards->Drop(true);
    piece_->Board()->ActionExecutor()->AddAction(
        New<CallbackAction>(Later<BoardController&>{this, [this] { LetOut(); }}));
}

// The table names placeholders, such as Dynamic_A1, which only stand for a level. The event's island decides which
// chain the pieces belong to.
IRewardsSource::Pieces SpawnPieceBoardObserver::GetRewards() {
    const auto profile = CurrentProfile();
    const auto* event = profile ? EventSettings::OfField(profile->PlayedFieldName()) : nullptr;
    const auto* def = GetPieceDef(piece_->PieceType());
    Pieces held;
    if (!event || !def) return held;
    const auto& chains = *piece_->Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>();
    const auto own = chains.GetChain(event->Chain);
    for (const auto& [name, count] : def->SpawnPieces) {
        int type = PieceType::Parse(name);
        if (type == PieceType::None) continue;
        if (PieceType::GetDefById(type).Filter == PieceTypeFilter::Ignore) {
            const auto level = static_cast<std::size_t>(chains.GetIndexInChain(type)) - 1;
            if (level >= own.size()) {
                LogBook::Error("[SpawnPieceBoardObserver] => GetRewards: " + event->FieldName + " has no " + name);
                continue;
            }
            type = own[level];
        }
        held[type] += count;
    }
    return held;
}

namespace {
class SpawnPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<SpawnPieceBoardObserver>());
        piece->RegisterComponent<TouchReactionComponent>(New<RewardsTap>());
        return piece;
    }
    void AddMatchableComponent(Piece& piece) const override {
        piece.RegisterComponent<MatchablePieceComponent>(New<MatchableStoreComponent>());
    }
};
}  // namespace

void AddSurprises(PieceBuilders& builders) {
    const auto surprise = std::make_shared<SpawnPieceBuilder>();
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Spawn))
        // The last two digits of a type are its place in the chain. The first surprise of a chain releases nothing.
        if (type % 100 > 1) builders[type] = surprise;
}
