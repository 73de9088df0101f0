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
// What never ends has no bar, and some questions have a time below them.
void WorkBubbleView::FitHeight() {
    constexpr float kBar = 36;
    auto& panel = GetViewTransform();
    auto& message = *message_->Where()->box;
    if (height_ == 0) height_ = panel.Size().y, line_ = message.Size().y;
    const float lines = std::max(line_, message_->Preferred(message.Size().x).size.y);
    message.SetSize({message.Size().x, lines});
    panel.SetSize({panel.Size().x, height_ + lines - line_ - (life_->HP == -1 ? kBar : 0)});
}

void WorkBubbleView::OnClick() {
    if (!IsShow() || !life_ || life_->Rewards->IsScatter()) return;
    if (Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
    const auto& type = PieceType::GetDefById(Context->PieceType());
    if (life_->Work(false)) {
        const bool rubble = type.Is(PieceTypeFilter::Fake);
        if (type.Is(PieceTypeFilter::Mine)) PlaySound(rubble ? SoundId::WorkerChop : SoundId::WorkerMine);
        else if (type.Is(PieceTypeFilter::Obstacle) && life_->IsUseWorker) PlaySound(SoundId::ButtonClick);  // he chops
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
// Its price may lie over fruit that the bed has just thrown, and that she reaches for.
double HarvestBubbleView::DeafFor() const {
    constexpr int kFresh = 10;  // seconds
    const bool fresh = life_ && life_->TimerCooldown && life_->TimerCooldown->PassedSeconds() < kFresh;
    return fresh ? 1.2 : WorkBubbleView::DeafFor();
}
void HarvestBubbleView::ShowData() {
    WorkBubbleView::ShowData();
    const auto* bed = dynamic_cast<ReproductionLifeComponent*>(life_.Get());
    if (!bed) return;
    icon_->SetSprite(bed->GetDef().ReproductionId);
    ShowTime(bed->UsualEnd(), bed->TimerCooldown->CompleteTime);
    SetColor(*button_, TimerPrice::IsFree(*bed->TimerCooldown) ? ButtonColor::Green : ButtonColor::Blue);
}
void HarvestBubbleView::Rested() {  // it sold the wait for what is ripe now
    if (IsShow()) Change(false);
}
// The usual time is struck out while an event shortens it.
void HarvestBubbleView::ShowTime(DateTime usual, DateTime end) {
    constexpr float kBoth = 330;
    const bool sooner = end != usual;
    usual_->SetText(DateTimeExtension::GetTimeLeftText(usual));
    usual_->Where()->Find("strike")->SetActive(sooner);
    sooner_->Where()->SetActive(sooner);
    sooner_->SetText(DateTimeExtension::GetTimeLeftText(end));
    auto& panel = GetViewTransform();
    if (sooner) panel.SetSize({std::max(panel.Size().x, kBoth), panel.Size().y});
}
