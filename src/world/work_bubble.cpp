#include "world/work_bubble.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "economy/timer_price.h"
#include "pieces/pieces_data_manager.h"
#include "ui/button_look.h"
#include "views/steps_bar.h"
#include "world/garden/bed.h"
#include "world/life.h"

namespace {
const InTemplates<WorkBubbleView, UIBoardView> work("WorkBubbleView");
const InTemplates<HarvestBubbleView, WorkBubbleView> harvest("HarvestBubbleView");
}  // namespace

void WorkBubbleView::Describe(Fields<WorkBubbleView>& f) {
    f.Bind("canvas/#panel/message", &WorkBubbleView::message_)
        .BindIfAny("canvas/#panel/price", &WorkBubbleView::button_);
    f.Bind("canvas/#panel/bar", &WorkBubbleView::bar_).Handler("OnClick", &WorkBubbleView::OnClick);
}

void WorkBubbleView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = 12;
    SetPriority(defaultPriority);
    life_ = piece.GetComponent<WorkplaceLifeComponent>();
    if (!life_) return;
    bar_->Init(life_->HP);
    if (!life_->TimerCooldown) return;
    time_ = life_->TimerCooldown->OnTimeChanged.Connect(this, &WorkBubbleView::ShowData);
    rested_ = life_->TimerCooldown->OnComplete.Connect(this, &WorkBubbleView::Rested);
}

bool WorkBubbleView::UpdateVisibility(bool isVisible) {
    const bool shown = UIBoardView::UpdateVisibility(isVisible);
    closing_ = {};
    if (!shown || !life_) return shown;
    closing_ = Context->Board()->Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
        if (event.Keep != Context->CachedPosition()) Change(false);
    });
    bar_->Show(life_->GetProgress(), life_->GetProgressNext());
    ShowData();
    return shown;
}
void WorkBubbleView::ShowData() {
    message_->SetText(life_->Message());
    WidenFor(*message_);
    FitHeight();
    SetText(*button_, life_->Price());
}
// Fits the panel to the message, which may have a second line for the time. Endless pieces have no progress bar.
void WorkBubbleView::FitHeight() {
    constexpr float kBar = 36;
    auto& panel = GetViewTransform();
    auto& message = *message_->Owner()->box;
    if (panel_height_ == 0) panel_height_ = panel.Size().y, message_height_ = message.Size().y;
    const float lines = std::max(message_height_, message_->Preferred(message.Size().x).size.y);
    message.SetSize({message.Size().x, lines});
    panel.SetSize({panel.Size().x, panel_height_ + lines - message_height_ - (life_->HP == -1 ? kBar : 0)});
}

void WorkBubbleView::OnClick() {
    if (!IsShow() || !life_ || life_->Rewards->IsScatter()) return;
    if (Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
    const auto& type = PieceType::GetDefById(Context->PieceType());
    if (life_->Work(false)) {
        const bool rubble = type.Is(PieceTypeFilter::Fake);
        if (type.Is(PieceTypeFilter::Mine)) PlaySound(rubble ? SoundId::WorkerChop : SoundId::WorkerMine);
        // If a builder works on a tree, play only a click, because the tree's view plays the sound of the axe.
        else if (type.Is(PieceTypeFilter::Obstacle) && life_->IsUseWorker) PlaySound(SoundId::ButtonClick);
        else PlaySound(SoundId::WorkerHarvest);
    }
    Change(false);
}

void WorkBubbleView::ResetViewOnDestroy() {
    closing_ = {}, time_ = {}, rested_ = {};
    life_ = nullptr;
    UIBoardView::ResetViewOnDestroy();
}

void HarvestBubbleView::Describe(Fields<HarvestBubbleView>& f) {
    f.Bind("canvas/#panel/buttonAccept", &HarvestBubbleView::button_);
    f.Bind("canvas/#panel/harvestIcon", &HarvestBubbleView::icon_);
    f.Bind("canvas/#panel/time/usual", &HarvestBubbleView::usual_);
    f.Bind("canvas/#panel/time/sooner", &HarvestBubbleView::sooner_);
}
// The bubble may cover fruit that the bed has just thrown out. In this case the bubble ignores touches for longer, so
// that players who reach for the fruit don't pay by mistake.
double HarvestBubbleView::SecondsIgnoringTaps() const {
    constexpr int kFresh = 10;  // In seconds.
    const bool fresh = life_ && life_->TimerCooldown && life_->TimerCooldown->PassedSeconds() < kFresh;
    return fresh ? 1.2 : WorkBubbleView::SecondsIgnoringTaps();
}
void HarvestBubbleView::ShowData() {
    WorkBubbleView::ShowData();
    const auto* bed = dynamic_cast<ReproductionLifeComponent*>(life_.Get());
    if (!bed) return;
    icon_->SetSprite(bed->GetDef().ReproductionId);
    ShowTime(bed->UsualEnd(), bed->TimerCooldown->CompleteTime);
    SetColor(*button_, TimerPrice::IsFree(*bed->TimerCooldown) ? ButtonColor::Green : ButtonColor::Blue);
}
// Closes the bubble when the next harvest is ripe, because there is nothing left to skip.
void HarvestBubbleView::Rested() {
    if (IsShow()) Change(false);
}
// Shows the time until the next harvest. If an event shortens this time, the usual time is crossed out, and the shorter
// one is shown beside it.
void HarvestBubbleView::ShowTime(DateTime usual, DateTime end) {
    constexpr float kWidthForBoth = 330;
    const bool sooner = end != usual;
    usual_->SetText(DateTimeExtension::GetTimeLeftText(usual));
    usual_->Owner()->Find("strike")->SetActive(sooner);
    sooner_->Owner()->SetActive(sooner);
    sooner_->SetText(DateTimeExtension::GetTimeLeftText(end));
    auto& panel = GetViewTransform();
    if (sooner) panel.SetSize({std::max(panel.Size().x, kWidthForBoth), panel.Size().y});
}
