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
bool OpenQuestion::IsThere() const {
    const auto views = about_ ? about_->GetComponent<ViewDefinitionComponent>() : nullptr;
    if (!views) return false;
    constexpr ViewType kQuestions[]{ViewType::Bubble, ViewType::BuildingBubble, ViewType::ObstacleBubble,
                                    ViewType::HarvestBubble, ViewType::WorkerBubble};
    return std::ranges::any_of(kQuestions, [&](ViewType type) {
        const auto view = views->GetView<UIBoardView>(type);
        return view && view->IsShow();
    });
}
