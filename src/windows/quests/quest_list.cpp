#include "windows/quests/quest_list.h"
#include "board/board_events.h"
#include "board/first_board.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "quests/conversations.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "ui/ui_manager.h"
#include "windows/quests/quest_window.h"

namespace {
const InTemplates<QuestButton> quest_button("QuestButton");
const InTemplates<QuestList> list("QuestList");
}  // namespace

void QuestButton::Describe(Fields<QuestButton>& f) {
    f.Bind("viewAnchor", &QuestButton::body_).Bind("shine", &QuestButton::shine_).Bind("arrow", &QuestButton::arrow_);
    f.Bind("viewAnchor/frame", &QuestButton::frame_).Bind("viewAnchor/checkmark", &QuestButton::checkmark_);
    f.Bind("viewAnchor/window/speaker", &QuestButton::speaker_);
    f.Bind("viewAnchor/wish/iconAnchor", &QuestButton::icon_).Bind("viewAnchor/amountLabel", &QuestButton::amount_);
    f.Bind("arrow/label", &QuestButton::news_).Bind("hintAnchor", &QuestButton::hint_);
}
void QuestButton::OnCreated() {
    Owner()->Get<Button>()->OnClick.Connect(this, [this] {
        if (!quest_ || IsCompletedOrClaimed(quest_->State)) return;
        if (const auto board = FirstBoard()) board->Events().Raise(ClosePieceUI{});
        const auto events = EventGamesLogicComponent::Current();
        const auto season = events ? events->Active(EventGroup::Seasonal) : nullptr;
        if (season && dynamic_cast<const TaskSeasonalPieceEntity*>(quest_->FirstTask().Get()))
            UIService::Current()->ShowWindow(SeasonPieces{season});
        else UIService::Current()->ShowWindow(QuestWindowModel{quest_});
    });
}
void QuestButton::OnReturned() {
    changes_.Stop();
    quest_ = nullptr;
    icon_->Show("");
}

// Hint arrows point at `hint_`. While a tag such as "New!" is visible, `hint_` moves to the right of the tag.
void QuestButton::LateUpdate() {
    constexpr float kBeside = 36;
    const auto* news = arrow_->box;
    hint_->SetAt({kBeside + (arrow_->IsOn() ? news->Size().x * news->Alpha() : 0), hint_->At().y});
}

void QuestButton::Show(QuestEntity& quest) {
    quest_ = &quest;
    id_ = quest.Id;
    Owner()->name = "#quest_" + id_;  // The tutorial finds buttons by this name.
    Owner()->box->SetAlpha(IsCompletedOrClaimed(quest.State) ? 0 : 1);
    SetBodyAlpha(1);
    for (const auto& part : {body_, shine_}) part->box->SetAt({});
    body_->SetScale({0, 0, 1});
    Tween(this).Tagged(body_).Append(ScaleTo(&*body_, 1, 0.35).Ease(Ease::OutBack));
    arrow_->SetActive(false);
    const auto talks = GameData<ConversationsDataManager>();
    speaker_->SetSprite("face_" + (talks ? talks->WhoAsks(id_) : "SleepingBeauty"));
    changes_ = quest.OnChanged.Connect(this, [this](QuestEntity&, TaskEntity* task) {
        Refresh();
        if (task && quest_->State == QuestState::InProgress && IsTagInSight())
            Announce("quest.arrow.progress", "ui_tag_green");
    });
    if (quest.State == QuestState::Pending) Announce("quest.arrow.new", "ui_tag_orange");
    Refresh();
}

void QuestButton::Refresh() {
    const auto task = quest_->FirstTask();
    const bool done = IsCompletedOrClaimed(quest_->State);
    icon_->Show(task ? QuestLook::Icon(*task) : "");
    amount_->SetText(task ? QuestLook::Progress(*task) : "");
    frame_->SetSprite(done ? "ui_card_done" : "ui_card");
    shine_->SetActive(done);
    checkmark_->SetActive(done);
    if (!done) return;
    if (auto* list = Owner()->GetAbove<QuestList>()) list->Rearrange();
    Owner()->SetSiblingIndex(0);
    arrow_->SetActive(false);
    Tween::Kill(this);
    Tween(this).Append(FadeTo(Owner()->box, 0, 1));
}

void QuestButton::Announce(std::string_view text, std::string_view sprite) {
    Tween::Kill(arrow_);  // Ends an earlier animation, which puts the tag back in its place.
    news_->SetText(LocalizationService::Get(text, text));
    arrow_->Get<Image>()->SetSprite(sprite);
    arrow_->SetActive(true);
    auto* tag = arrow_->box;
    tag->SetAlpha(0);
    const Vec2 place = tag->At();
    Tween(this)
        .Tagged(arrow_)
        .Append(FadeTo(tag, 1, 0.3))
        .Insert(0, To(tag, &Box::At, &Box::SetAt, place + Vec2{15, 0}, 0.35).Yoyo(6))
        .Insert(1.8, FadeTo(tag, 0, 0.3))
        .OnEnd([this, place] {
            arrow_->box->SetAt(place);
            arrow_->SetActive(false);
        });
}

// True if the list shows the whole height of the tag. The lowest button may be cut off.
bool QuestButton::IsTagInSight() const {
    const auto* list = Owner()->GetAbove<QuestList>();
    return !list || list->Shows(*arrow_->box);
}

void QuestButton::SetBodyAlpha(float alpha) { body_->box->SetAlpha(alpha); }
void QuestButton::ExpectIcon() {
    SetBodyAlpha(0);
    Tween::Kill(arrow_);
}
void QuestButton::Land() {
    constexpr float kCard = 0.6F;  // Scale of the picture that has arrived.
    SetBodyAlpha(1);
    Tween::Kill(body_);
    body_->SetScale({kCard, kCard, 1});
    Tween(this).Tagged(body_).Append(ScaleTo(body_.Get(), 1.15, 0.15)).Append(ScaleTo(body_.Get(), 1, 0.25));
    Announce("quest.arrow.new", "ui_tag_orange");
}
Vec3 QuestButton::Middle() const { return Owner()->box->InWorld({0.5F, 0.5F}); }
void QuestButton::GlideFrom(Vec3 place) {
    const auto& own = Owner()->World();
    const Vec2 way = (own.Back(place) - own.Back(Middle())).Flat();
    Tween::Kill(Owner());
    Tween glide(this);
    glide.Tagged(Owner());
    for (const auto& part : {body_, shine_}) {
        part->box->SetAt(way);
        glide.Insert(0, To(part->box, &Box::At, &Box::SetAt, Vec2(), 0.35).Ease(Ease::InOutSine));
    }
}

void QuestList::Describe(Fields<QuestList>& f) {
    f.Bind("questListViewport/questListScroll/content", &QuestList::content_);
    f.Bind("questListViewport", &QuestList::view_).Bind("questListViewport/questListScroll", &QuestList::scroll_);
    f.Bind("questListDelimiters", &QuestList::bars_);
}
Handle<QuestList> QuestList::Shown() {
    const auto main = UIService::Current()->GetShowed("MainWindow");
    return main ? main->Owner()->GetBelow<QuestList>() : nullptr;
}
void QuestList::OnCreated() {
    scroll_->OnDragEnd.Connect(this, [] { AnalyticsService::Current()->SendQuestListScroll(); });
}
void QuestList::OnEnabled() {
    const auto quests = GameData<QuestsDataManager>();
    if (!quests) return;
    changes_ = quests->OnActiveQuestsListChanged.Connect(this, &QuestList::Refresh);
    Refresh();
}
void QuestList::OnDisabled() {
    changes_.Stop();
    bars_->SetActive(false);
    const auto ui = UIService::Current();  // Null while the game shuts down.
    for (const auto& button : std::exchange(buttons_, {}))
        if (button && ui) ui->PoolContainer().Return(*button->Owner());
}

Handle<QuestButton> QuestList::ButtonOf(std::string_view quest) const {
    const auto found =
        std::ranges::find(buttons_, quest, [](auto& button) -> std::string_view { return button->QuestId(); });
    return found == buttons_.end() ? nullptr : *found;
}
bool QuestList::Shows(const Box& part) const {
    const auto height = [](const Box& box, float at) { return box.InWorld({0, at}).y; };
    return height(part, 0) >= height(*view_, 0) && height(part, 1) <= height(*view_, 1);
}
void QuestList::ShowAll() {
    for (const auto& button : buttons_) button->SetBodyAlpha(1);
}

void QuestList::Refresh() {
    const auto quests = GameData<QuestsDataManager>();
    auto& pools = UIService::Current()->PoolContainer();
    const auto before = buttons_;
    auto places = Places();
    std::erase_if(buttons_, [&](const Handle<QuestButton>& button) {
        if (quests->GetActiveQuestById(button->QuestId())) return false;
        pools.Return(*button->Owner());
        return true;
    });
    const auto add = [&](const auto& kind) {
        for (const auto& quest : kind) {
            if (ButtonOf(quest->Id)) continue;
            const auto button = pools.Create<QuestButton>("ui/quest_button");
            content_->AddChild(Share(button->Owner()), Keep::Nothing);
            button->Owner()->SetSiblingIndex(0);
            button->Show(*quest);
            buttons_.push_back(button);
        }
    };
    add(quests->ActiveQuestsOf<StoryQuestEntity>());
    add(quests->ActiveQuestsOf<RecurringQuestEntity>());
    if (buttons_ != before) Rearrange(std::move(places));
}
QuestList::Placed QuestList::Places() const {
    Placed places;
    for (const auto& button : buttons_) places.emplace_back(button, button->Middle());
    return places;
}
void QuestList::Rearrange(Placed before) {
    if (old_places_.empty()) old_places_ = std::move(before);
    StartRoutine(ShowFromTop());
}
Routine QuestList::ShowFromTop() {
    co_await EndOfFrame();  // Wait until the height of the content is known.
    bars_->SetActive(content_->box->Size().y > view_->Size().y);
    scroll_->SetPosition({0, 1});
    for (const auto& [button, place] : std::exchange(old_places_, {}))
        if (button) button->GlideFrom(place);
}
