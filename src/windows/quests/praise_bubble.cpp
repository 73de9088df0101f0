// The speech bubble in which an islander thanks for a completed quest. Also shows the quest and its reward.
#include "core/localization.h"
#include "pieces/reward_value.h"
#include "quests/quests_data_manager.h"
#include "windows/quests/quest_picture.h"
#include "windows/quests/talk_stage.h"

namespace {
class PraiseBubble : public TalkBubble {
public:
    static void Describe(Fields<PraiseBubble>& f) {
        f.Bind("back/quest", &PraiseBubble::quest_).Bind("back/reward/amounts", &PraiseBubble::rewards_);
        f.Bind("back/reward/title", &PraiseBubble::reward_title_);
        f.Bind("back/#header_1", &PraiseBubble::first_line_).Bind("back/#header_2", &PraiseBubble::second_line_);
    }
    void Show(const ConversationAction& action, bool from_behind) override {
        TalkBubble::Show(action, from_behind);
        first_line_->SetText(LocalizationService::Get("quest.completed"));
        second_line_->SetText(LocalizationService::Get("quest.completed2"));
        reward_title_->SetText(LocalizationService::Get("window.airship.reward.title"));
        const auto quest = GameData<QuestsDataManager>()->GetActiveQuestById(action.QuestId);
        if (quest) quest_->Show(*quest, true);
        rewards_->SetText(quest ? RewardValue::Text(quest->Rewards(), "   ") : "");
    }

private:
    Handle<QuestPicture> quest_;
    Handle<Label> rewards_, reward_title_, first_line_, second_line_;
};
const InTemplates<PraiseBubble, TalkBubble> registered("PraiseBubble");
}  // namespace
