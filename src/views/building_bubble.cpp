#include "views/building_bubble.h"
#include "board/piece.h"
#include "core/event_games.h"
#include "core/game_time.h"
#include "engine/ui/label.h"

static const InTemplates<BuildingBubbleView, BubbleView> registered("BuildingBubbleView");

void BuildingBubbleView::Describe(Fields<BuildingBubbleView>& f) {
    f.Bind("canvas/#panel/time/messageReal", &BuildingBubbleView::usual_)
        .Bind("canvas/#panel/time/goModifier/messageModifier", &BuildingBubbleView::shortened_);
    f.Bind("canvas/#panel/time/goModifier", &BuildingBubbleView::reduced_);
}

void BuildingBubbleView::SetData(const std::string& message, const std::string& button, int delay,
                                 Later<Piece&> onClick, bool isIgnoreHide) {
    BubbleView::SetData(message, button, std::move(onClick), isIgnoreHide);
    usual_->SetText(DateTimeExtension::GetDelayText(delay));
    const auto show = [this, delay] {
        const int shortened = EventRules::ShortenTime(delay, EventGamesService::Rules().BuildingTimeCut);
        shortened_->SetText(DateTimeExtension::GetDelayText(shortened));
        reduced_->Owner()->SetActive(shortened != delay);
    };
    show();
    if (const auto events = EventGamesService::Current()) rules_ = events->OnRulesChanged.Connect(this, show);
}
void BuildingBubbleView::ResetViewOnDestroy() {
    rules_ = {};
    BubbleView::ResetViewOnDestroy();
}
