#include "world/garden/fading.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "render/board_materials.h"
#include "views/view_definition.h"
#include "world/garden/obstacles.h"
#include "world/taps.h"

void FadingComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Rewards = piece_->Add<RewardsStoreComponent>(this, true);
    if (!Check()) Listen();
}
void FadingComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    Rewards->InitInSave(position);
    if (const auto path = piece.PathfindLockListener())
        path->OnToggleLock.Connect(this, [this](bool locked) {
            if (!locked) Update();
        });
    Update();
}

void FadingComponent::Update() {
    if (faded_ || !piece_->IsValidPieceAt(piece_->CachedPosition())) return;
    if (!piece_->Board()->PathfindLocker()->HasPath(*piece_) || !Check()) return;
    faded_ = true;
    if (const auto view = piece_->ActorView()) view->UpdateView();
    Rewards->ShowBubble();
    if (const auto matchable = piece_->GetComponent<MatchablePieceComponent>()) matchable->Locker()->Lock(*this);
    ParticleView::Show("ReplaceReproductionPieceParticleSystem", piece_->CachedPosition().SetZ(BoardLayer::PieceUP1));
}

IRewardsSource::Pieces FadingComponent::GetRewards() {
    Pieces instead;
    const auto* def = GetPieceDef(piece_->PieceType());
    const int type =
        def && def->SpawnResources ? PieceType::Parse(def->SpawnResources->Currency) : int{PieceType::None};
    if (type != PieceType::None) instead[type] = def->SpawnResources->Amount;
    return instead;
}

void FadingPieceView::Init(BoardRenderer& renderer, Piece& piece) {
    PieceBoardElementView::Init(renderer, piece);
    UpdateView();
}
void FadingPieceView::UpdateView() {
    const auto fading = ShownPiece() ? ShownPiece()->GetComponent<FadingComponent>() : nullptr;
    SetLook(fading && fading->IsFaded() ? BoardElementMaterialType::PiecesLockedMaterial : "");
}

namespace {
const InTemplates<FadingPieceView, PieceBoardElementView> registered("FadingPieceView");

class RetiringComponent : public FadingComponent {
public:
    bool Check() const override { return ObstaclesDataManager::CheckProductionDead(ContextPiece()->PieceType()); }
    void OnRemoveFromBoard(BoardPosition, Piece& piece) override {
        piece.Board()->Events().Raise(ProductConverted{piece.PieceType()});
    }

protected:
    void Listen() override {
        if (const auto obstacles = GameData<ObstaclesDataManager>())
            obstacles->OnCropRetired.Connect(this, &RetiringComponent::Update);
        if (const auto levels = GameData<LevelsDataManager>())
            levels->OnLevelUp.Connect(this, &RetiringComponent::Update);
    }
};

class ToyComponent : public FadingComponent {
public:
    bool Check() const override {
        const auto codex = GameData<CodexDataManager>();
        return codex && codex->IsPieceUnlocked(codex->Chains().GetLast(ContextPiece()->PieceType()));
    }

protected:
    void Listen() override {
        if (const auto codex = GameData<CodexDataManager>())
            codex->OnNewItemUnlocked.Connect(this, [this](int) { Update(); });
    }
};

template <class Fading>
class FadingBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        std::shared_ptr<Piece> piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<Fading>());
        piece->RegisterComponent<TouchReactionComponent>(New<RewardsTap>());
        return piece;
    }
};
}  // namespace

std::shared_ptr<Piece> BuildRetired(int type, BoardController& board) {
    return FadingBuilder<RetiringComponent>().Build(type, board);
}

void AddFading(PieceBuilders& builders) {
    using Flag = PieceTypeFilter;
    for (const int seed : PieceType::GetIdsByFilter(Flag::Seed, Flag::Holder))
        builders[seed] = std::make_shared<FadingBuilder<RetiringComponent>>();
    const auto toy = std::make_shared<FadingBuilder<ToyComponent>>();
    for (const int type : PieceType::GetIdsByFilter(Flag::Extra, Flag::Fake))
        // The ninth toy of a set is the best one and never fades.
        if (!PieceType::Parse(type).ends_with('9')) builders[type] = toy;
}
