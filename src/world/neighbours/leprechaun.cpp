#include "world/neighbours/leprechaun.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "engine/scene/fields.h"
#include "fields/field_data_manager.h"
#include "fields/mists_data_manager.h"
#include "profile/field_names.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"

static const InTemplates<LeprechaunView, AnimatedBoardElementView> registered("LeprechaunView");

namespace {
constexpr BoardPosition kPlace{2, 19, BoardLayer::Default};
constexpr Vec3 kBeside{-0.5F, -0.2F};

bool IsFirstMistGone(const BoardController& board) {
    const auto mists = GameData<MistsDataManager>();
    if (!mists || mists->Mists().empty()) return false;
    const auto* piece = board.BoardLogic()->PieceAt(mists->Mists().front().Position.SetZ(BoardLayer::Piece));
    return !piece || piece->PieceType() != PieceType::Mist;
}
}  // namespace

void LeprechaunView::Init(BoardRenderer& context) {
    AnimatedBoardElementView::Init(context);
    is_showed_ = false;
    if (IsFirstMistGone(*context.Board())) PlayIdle();
}
void LeprechaunView::PlayIdle() {
    is_showed_ = true;
    AnimatedBoardElementView::PlayIdle();
}
void LeprechaunView::PlayShow() {
    is_showed_ = true;
    AnimatedBoardElementView::PlayShow();
}
bool LeprechaunView::OnClick() {
    if (!is_showed_) return false;
    UIService::Current()->ShowWindow("TreasureIslandWindow");
    return true;
}

void LeprechaunOnBoard::OnSetUp(SetUpStage stage, BoardController& board, bool) {
    const auto field = GameData<FieldDataManager>();
    if (stage != SetUpStage::Ready || !field || field->Settings().Name != GameFieldNames::MAIN_FIELD_NAME) return;
    const auto view =
        board.GetComponent<BoardRenderer>()->CreateBoardElementAt<LeprechaunView>("LeprechaunView", kPlace);
    if (!view) return;
    view->Owner()->SetPosition(view->Owner()->Position() + kBeside);
    board.BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>()->AddView(view);
}
