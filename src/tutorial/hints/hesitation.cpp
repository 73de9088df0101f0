#include "tutorial/hints/hesitation.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "engine/base/clock.h"
#include "engine/ui/touch.h"
#include "ui/hint_arrows.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/open_question.h"

void HesitationArrows::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    touched_ = Clock::Now();
    for (auto* touch : {&Touch::OnDown, &Touch::OnHeld, &Touch::OnUp})
        touch->Connect(this, [this](const Finger&) {
            touched_ = Clock::Now();
            Hide();
        });
}
void HesitationArrows::Hide() {
    if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
}

void HesitationArrows::Point(Piece& piece, const HintArrowOptions& options, std::function<bool(Piece&)> when) {
    const int type = piece.PieceType();
    std::erase_if(requests_, [type](auto& request) { return request.type == type; });
    requests_.push_back({type, &piece, options, std::move(when), Clock::Now()});
}

// True while the player is playing or reading an open question, and while another arrow is shown.
bool HesitationArrows::IsBusy() const {
    constexpr double kHesitates = 3;  // Seconds without a touch.
    if (Clock::Now() - touched_ < kHesitates) return true;
    if (const auto question = board_->GetComponent<OpenQuestion>(); question && question->IsThere()) return true;
    const auto ui = UIService::Current();
    for (const char* name : {"MainWindow", "ResourcePanelWindow"})
        if (const auto window = ui ? ui->GetShowed(name) : nullptr; window && window->Hints().IsPointing()) return true;
    const auto shown = HintArrowView::Latest();
    return shown && shown != arrow_;
}
bool HesitationArrows::IsSeen(const Piece& piece) const {
    const auto& definition = *board_->BoardDef();
    const auto at = definition.GetPiecePosition(piece.CachedPosition().X, piece.CachedPosition().Y);
    const auto camera = definition.ViewCamera;
    return camera && camera->UncoveredArea().Has(camera->ToScreen(at));
}

void HesitationArrows::Execute() {
    constexpr double kCheckInterval = 0.5;  // In seconds.
    if (Clock::Now() - looked_ < kCheckInterval) return;
    looked_ = Clock::Now();
    if (IsBusy()) Hide();
    else if (!arrow_)
        DefaultSafeQueueBuilder::BuildAndRun("Hesitation", SafeQueuePriority::FIRST_TIME_HINT, true,
                                             {this, &HesitationArrows::ShowOne});
}
void HesitationArrows::ShowOne() {
    if (IsBusy()) return;
    const double a_minute_ago = Clock::Now() - 60;  // Requests without `when` expire after a minute.
    std::erase_if(requests_, [&](auto& request) {
        return !request.piece || !request.piece->IsValidPieceAt(request.piece->CachedPosition()) ||
               (!request.when && request.since < a_minute_ago);
    });
    const auto request = std::ranges::find_if(requests_, [this](auto& one) {
        return !board_->BoardLogic()->IsLockedCell(one.piece->CachedPosition()) && IsSeen(*one.piece) &&
               (!one.when || one.when(*one.piece));
    });
    if (request == requests_.end()) return;
    arrow_ = HintArrowView::Over(*request->piece, request->options);
    requests_.erase(request);
}
