#include "views/open_question.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "views/view_definition.h"

void OpenQuestion::OnRegisterEntity(ECSEntity& board) {
    auto& controller = dynamic_cast<BoardController&>(board);
    controller.Events().On<ClosePieceUI>().Connect(this, [this, &controller](const ClosePieceUI& others) {
        about_ = controller.BoardLogic()->GetPieceAt(others.Keep);
    });
}
Handle<UIBoardView> OpenQuestion::Shown() const {
    const auto views = about_ ? about_->GetComponent<ViewDefinitionComponent>() : nullptr;
    if (!views) return nullptr;
    for (const auto type : {ViewType::Bubble, ViewType::BuildingBubble, ViewType::ObstacleBubble,
                            ViewType::HarvestBubble, ViewType::WorkerBubble})
        if (const auto view = views->GetView<UIBoardView>(type); view && view->IsShow()) return view;
    return nullptr;
}
bool OpenQuestion::IsThere() const { return static_cast<bool>(Shown()); }
bool OpenQuestion::Close() {
    const auto question = Shown();
    if (question) about_->Board()->Events().Raise(ClosePieceUI{});
    return question && !question->IsShow();
}
