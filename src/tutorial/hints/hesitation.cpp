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

void Hesitation::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    touched_ = Clock::Now();
    for (auto* touch : {&Touch::OnDown, &Touch::OnHeld, &Touch::OnUp})
        touch->Connect(this, [this](const Finger&) {
            touched_ = Clock::Now();
            Hide();
        });
}
void Hesitation::Hide() {
    if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
}

void Hesitation::Point(Piece& piece, const HintArrowOptions& options, std::function<bool(Piece&)> when) {
    const int type = piece.PieceType();
    std::erase_if(wishes_, [type](auto& wish) { return wish.type == type; });
    wishes_.push_back({type, &piece, options, std::move(when), Clock::Now()});
}

// She plays, reads a question that she opened, or follows another arrow.
bool Hesitation::IsBusy() const {
    constexpr double kHesitates = 3;  // seconds
    if (Clock::Now() - touched_ < kHesitates) return true;
    if (const auto question = board_->GetComponent<OpenQuestion>(); question && question->IsThere()) return true;
    const auto ui = UIService::Current();
    for (const char* name : {"MainWindow", "ResourcePanelWindow"})
        if (const auto window = ui ? ui->GetShowed(name) : nullptr; window && window->Hints().IsPointing()) return true;
    const auto shown = HintArrowView::Latest();
    return shown && shown != arrow_;
}
bool Hesitation::IsSeen(const Piece& piece) const {
    const auto& definition = *board_->BoardDef();
    const auto at = definition.GetPiecePosition(piece.CachedPosition().X, piece.CachedPosition().Y);
    const auto camera = definition.ViewCamera;
    return camera && camera->Uncovered().Has(camera->ToScreen(at));
}

void Hesitation::Execute() {
    constexpr double kLooks = 0.5;  // seconds from one to the next
    if (Clock::Now() - looked_ < kLooks) return;
    looked_ = Clock::Now();
    if (IsBusy()) Hide();
    else if (!arrow_)
        DefaultSafeQueueBuilder::BuildAndRun("Hesitation", SafeQueuePriority::FIRST_TIME_HINT, true,
                                             {this, &Hesitation::ShowOne});
}
void Hesitation::ShowOne() {
    if (IsBusy()) return;
    const double a_minute_ago = Clock::Now() - 60;  // what is older is no news
    std::erase_if(wishes_, [&](auto& wish) {
        return !wish.piece || !wish.piece->IsValidPieceAt(wish.piece->CachedPosition()) ||
               (!wish.when && wish.since < a_minute_ago);
    });
    const auto wish = std::ranges::find_if(wishes_, [this](auto& one) {
        return !board_->BoardLogic()->IsLockedCell(one.piece->CachedPosition()) && IsSeen(*one.piece) &&
               (!one.when || one.when(*one.piece));
    });
    if (wish == wishes_.end()) return;
    arrow_ = HintArrowView::Over(*wish->piece, wish->options);
    wishes_.erase(wish);
}
