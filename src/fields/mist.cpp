#include "fields/mist.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece_ids.h"
#include "core/unsaved.h"
#include "engine/scene/fields.h"
#include "engine/scene/moves.h"
#include "fields/covered_cells.h"
#include "fields/field_def.h"
#include "pieces/touch_reaction.h"
#include "profile/saved_part.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"
#include "views/animations/animation_overrides.h"
#include "views/animations/spawn_animations.h"
#include "views/effects.h"
#include "views/still_fog.h"
#include "views/view_definition.h"

namespace {
const InTemplates<MistPieceView, PieceBoardElementView> registered("MistPieceView");

FogSaveItem* PaidFor(const std::string& uid, bool make) {
    const auto save = Saved<FieldDefComponent>();
    if (!save) return nullptr;
    if (make && !save->Mists) save->Mists.emplace();
    if (!save->Mists) return nullptr;
    const auto found = std::ranges::find(*save->Mists, uid, &FogSaveItem::Uid);
    if (found != save->Mists->end()) return &*found;
    return make ? &save->Mists->emplace_back(uid, 0) : nullptr;
}

// Replaces a mist by the piece under it, in one board step. Some types of pieces, such as money and chests, have their
// own animation for their removal. The mist above such a piece disappears with the same animation.
class OpenMistAction : public IBoardAction {
public:
    OpenMistAction(BoardPosition at, const MistDef& mist) : at_(at), piece_(mist.PieceId()), uid_(mist.Uid) {}
    bool PerformAction(BoardController& board) override {
        // The payment is removed from the save only now, together with the mist.
        if (const auto save = Saved<FieldDefComponent>(); save && save->Mists)
            std::erase_if(*save->Mists, [this](auto& item) { return item.Uid == uid_; });
        MarkUnsaved();
        auto& renderer = *board.GetComponent<BoardRenderer>();
        const auto mist = renderer.RemoveElementAt(at_, false);
        board.BoardLogic()->RemovePieceAt(at_);
        const auto own = piece_ > PieceType::Empty ? AnimationOverrideDataService::OnDestroyFromBoard(piece_) : "";
        if (const auto effect = mist ? renderer.CreateBoardElementAt<AnimationView>(own, at_) : nullptr) {
            effect->OnComplete.Connect(Always{[mist, board = Handle(&renderer)] {
                if (mist && board) board->DestroyElement(*mist);
            }});
            effect->Play(dynamic_cast<PieceBoardElementView*>(mist.Get()));
        } else if (mist)
            Tween(mist.Get())
                .Append(ScaleTo(mist->Owner(), 0, 0.3).Ease(Ease::InBack))
                .Call([mist, board = Handle(&renderer)] { board->DestroyElement(*mist); });
        const auto found = piece_ > PieceType::Empty ? board.CreatePieceFromType(piece_) : nullptr;
        if (found && board.BoardLogic()->AddPieceToBoard(at_.X, at_.Y, found))
            renderer.AddAnimationToQueue(New<SpawnPieceAtAnimation>(found, at_));
        for (const auto& next : at_.NeighborsWithDiagonal())
            if (auto* view = dynamic_cast<MistPieceView*>(renderer.GetElementAt(next).Get())) view->UpdateBorder();
        return true;
    }

private:
    BoardPosition at_;
    int piece_;
    std::string uid_;
};

// Once the player has paid a part of the price, a tap on the mist opens a window that explains silver mist.
class MistTouch : public TouchReactionComponent {
    bool Touch(BoardPosition) override {
        dynamic_cast<Piece&>(*Entity()).Board()->Events().Raise(ClosePieceUI{});
        UIService::Current()->ShowWindow("TreasureIslandWindow");
        return true;
    }
    bool IsIdle() const override {
        const auto mist = Entity()->GetComponent<MistObserver>();
        return !mist || mist->AlreadyPaid() == 0;
    }
};
}  // namespace

void MistObserver::OnAddToBoard(BoardPosition position, Piece& context) {
    piece_ = &context;
    const auto mists = GameData<MistsDataManager>();
    def_ = mists ? mists->GetDef(position.SetZ(0)) : nullptr;
    if (!def_) return;
    is_cheapest_ = def_ == &mists->Mists().front();
    mists->Register(*def_, this);
}
void MistObserver::OnRemoveFromBoard(BoardPosition, Piece&) {
    const auto mists = GameData<MistsDataManager>();
    if (def_ && mists) mists->Unregister(*def_);
}

int MistObserver::AlreadyPaid() const {
    const auto* paid = def_ ? PaidFor(def_->Uid, false) : nullptr;
    return paid ? paid->AlreadyPaid : 0;
}
void MistObserver::Fill(int amount) {
    if (auto* paid = PaidFor(def_->Uid, true)) paid->AlreadyPaid += amount;
    MarkUnsaved();
}

void MistObserver::ShowProgress() {
    const Handle<FogProgressView> bar =
        dynamic_cast<FogProgressView*>(ViewDefinitionComponent::Of(*piece_).AddView(ViewType::MistProgress).Get());
    if (!bar) return;
    if (!bar->IsShow() && !is_cheapest_) {
        bar->SetPriority(-1);
        bar->Change(true);
    }
    bar->UpdateProgress();
}

bool MistObserver::Open() {
    if (std::exchange(is_opening_, true)) return false;
    piece_->Board()->ActionExecutor()->AddAction(New<OpenMistAction>(piece_->CachedPosition(), *def_));
    return true;
}

void MistPieceView::Describe(Fields<MistPieceView>& f) { f.Bind("View/body", &MistPieceView::puff_); }
void MistPieceView::Init(BoardRenderer& context, Piece& piece) {
    PieceBoardElementView::Init(context, piece);
    UpdateBorder();
}
void MistPieceView::UpdateBorder() {
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    const auto cell = ShownPiece()->CachedPosition();
    SetPuffLook(*puff_, cell, CoveredCells(definition->Width, definition->Height), *definition,
                definition->GetPiecePosition(cell.X, cell.Y).Flat());
}
void MistPieceView::ResetViewOnDestroy() {
    RemovePuffExtras(*puff_);
    PieceBoardElementView::ResetViewOnDestroy();
}

std::shared_ptr<Piece> MistPieceBuilder::Build(int pieceType, BoardController& board) const {
    auto piece = GenericPieceBuilder::Build(pieceType, board);
    AddObserver(*piece, New<MistObserver>());
    piece->RegisterComponent<TouchReactionComponent>(New<MistTouch>());
    return piece;
}
