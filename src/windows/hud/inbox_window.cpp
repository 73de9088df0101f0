// The inbox: a list of the player's letters, unread ones first, and the open letter beside it. The list doesn't change
// while the window is open.
#include <algorithm>
#include <cmath>
#include "core/analytics.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/scene/moves.h"
#include "engine/system/culture.h"
#include "engine/system/native.h"
#include "online/social.h"
#include "pieces/reward_value.h"
#include "publisher/wickery.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/web_picture.h"
#include "ui/window.h"

namespace {
using Letter = WickeryManager::Letter;

std::string InboxText(const char* part) {
    const std::string key = std::string("window.inbox.") + part;
    return LocalizationService::Get(key, key);
}

// Returns a text such as "10h" or "2d". Empty if the letter never expires, or doesn't show its time limit.
std::string TimeLeft(const WickeryMessageDef& letter) {
    constexpr std::int64_t kDay = 86'400, kLastDay = 253'402'300'799;
    const std::int64_t end = letter.endTimestamp / 1000;
    if (!letter.Timer || end < 1 || end > kLastDay) return "";
    const auto left = std::max<std::int64_t>(DateTimeExtension::GetTimeLeft(DateTime::OfUnix(end)).WholeSeconds(), 0);
    const bool hours = left <= kDay;
    const float units = static_cast<float>(left) / (hours ? 3600.F : 86'400.F);
    return std::to_string(std::max(1, static_cast<int>(std::nearbyint(units)))) +
           LocalizationService::Get(hours ? "common.abbreviation.hour" : "common.abbreviation.day");
}

class InboxRow : public ListItem<Letter> {
public:
    static void Describe(Fields<InboxRow>& f) {
        f.Bind("#selected", &InboxRow::open_).Bind("#badgeIco", &InboxRow::badge_);
        f.Bind("#lblHeader", &InboxRow::header_).Bind("#lblTimestamp", &InboxRow::time_);
        f.Bind("#lblExpire", &InboxRow::left_);
    }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] {
            if (!IsSelected()) Select();
        });
    }
    void OnFill() override {
        const auto& letter = *Item();
        header_->SetText(letter.GetLocalizedHeader());
        time_->SetText(Culture::ShortDate(ToLocal(DateTime::OfUnix(letter.ReceivedTimestamp))));
        const std::string left = TimeLeft(letter);
        left_->SetText(left.empty() ? "" : InboxText("master.expire") + " <color=red>" + left + "</color>");
        OnSelect(false);
        UpdateBadge();
    }
    void OnSelect(bool on) override {
        open_->SetActive(on);
        Owner()->box->SetAlpha(Item()->IsUnread() || on ? 1 : 0.7F);
    }
    void UpdateBadge() {
        const bool gift =
            Item()->ActionType == WickeryActionType::Gift && Item()->State < WickeryMessageState::Consumed;
        badge_->Owner()->SetActive(gift || Item()->IsUnread());
        badge_->SetSprite(gift ? "gift_collection" : "exclamationMark");
    }

private:
    Handle<SceneObject> open_;
    Handle<Image> badge_;
    Handle<Label> header_, time_, left_;
};
const InTemplates<InboxRow, AnyListItem> row("InboxRow");

class InboxWindow : public Popup {
public:
    static void Describe(Fields<InboxWindow>& f) {
        f.Bind("#masterContent", &InboxWindow::letters_).Bind("#masterEmptyText", &InboxWindow::no_letters_);
        f.Bind("panel/content/#detailContent/empty", &InboxWindow::empty_)
            .Bind("panel/content/#detailContent/header", &InboxWindow::head_);
        f.Bind("panel/content/#detailContent/simple", &InboxWindow::body_)
            .Bind("#emptyText", &InboxWindow::empty_text_);
        f.Bind("#headerLabel", &InboxWindow::header_).Bind("#bodyLabel", &InboxWindow::text_);
        f.Bind("#senderIco", &InboxWindow::sender_).Bind("#image", &InboxWindow::picture_);
        f.Bind("#imageHost", &InboxWindow::frame_).Bind("#imageSpinner", &InboxWindow::spinner_);
        f.Bind("#buttonEnabled", &InboxWindow::button_).Bind("#buttonDisabled", &InboxWindow::done_);
        f.Handler("OnClickButton", &InboxWindow::OnClickButton);
    }
    void OnCreated() override { letters_->OnSelect.Connect(this, &InboxWindow::Open); }
    void OnShow() override {
        const auto inbox = WickeryService::Current();
        auto letters = inbox ? inbox->GetActualMessages() : std::vector<Letter>();
        if (inbox) inbox->AllowRefresh = false;
        is_claiming_ = false;
        std::ranges::stable_sort(letters, std::greater(),
                                 [](auto& one) { return std::pair(one->IsUnread(), one->ReceivedTimestamp); });
        fetched_ = std::make_shared<WebPicture::Fetched>();
        SetTitle(InboxText("title"));
        no_letters_->SetText(InboxText("master.no.messages"));
        empty_text_->SetText(InboxText("detail.no.messages"));
        no_letters_->Owner()->SetActive(letters.empty());
        empty_->SetActive(letters.empty());
        for (const auto& part : {head_, body_}) part->SetActive(!letters.empty());
        letters_->Fill<InboxRow>(letters);
        for (const auto& letter : letters) inbox->ReportImpression(*letter);
        letters_->Select(0);
        letters_->Scroll()->SetPosition({0, 1});
    }
    void OnClosed() override {
        for (const auto& picture : {sender_, picture_}) picture->Show("");  // Also cancels the download.
        fetched_.reset();
        letter_.reset();
        if (const auto inbox = WickeryService::Current()) {
            inbox->OnMessagesListUpdated();
            inbox->AllowRefresh = true;
        }
    }

private:
    void Open(int index) {
        const auto opened = letters_->At<InboxRow>(index);
        letter_ = opened->Item();
        header_->SetText(letter_->GetLocalizedHeader());
        const auto gift = RewardValue::Text(letter_->Gift, "   ");
        text_->SetText(letter_->GetLocalizedBody() + (gift.empty() ? "" : "\n<size=44>" + gift + "</size>"));
        sender_->Owner()->SetActive(false);
        sender_->Show(letter_->SenderIco, {this, [this](bool ok) { sender_->Owner()->SetActive(ok); }}, fetched_);
        ShowPicture();
        ShowButton();
        WickeryService::Current()->MarkViewed(*letter_);
        for (int i = 0; i < letters_->Size(); ++i)
            if (i != index) letters_->At<InboxRow>(i)->UpdateBadge();
    }
    void ShowPicture() {
        frame_->SetActive(!letter_->Image.empty());
        // Only pictures from the web need a spinner, because they must be downloaded first.
        spinner_->SetActive(letter_->Image.starts_with("http"));
        auto* image = picture_->Owner()->Get<Image>();
        // The placeholder fills the frame until the picture is loaded.
        image->SetShape(Image::Shape::Sliced);
        picture_->Show(letter_->Image,
                       {this,
                        [this, image](bool ok) {
                            if (!ok) return;
                            spinner_->SetActive(false);
                            image->SetShape(Image::Shape::Fitted);
                        }},
                       fetched_);
    }
    void ShowButton() {
        const bool gift = letter_->ActionType == WickeryActionType::Gift;
        const bool asks = letter_->ActionType == WickeryActionType::Wish || !letter_->GetUrl().empty();
        const bool done = is_claiming_ || letter_->State == WickeryMessageState::Consumed;
        std::string label = letter_->GetLocalizedCTA();
        if (label.empty()) label = InboxText(gift ? "detail.btn.claim.gift" : "detail.btn.go.to.url");
        for (const auto& button : {button_, done_}) SetText(*button, label);
        button_->Owner()->SetActive((gift || asks) && !done);
        done_->Owner()->SetActive((gift || asks) && done);
    }
    // Call when the state of the open letter has changed.
    void UpdateOpen() {
        if (!letter_) return;
        ShowButton();
        for (int i = 0; i < letters_->Size(); ++i) letters_->At<InboxRow>(i)->UpdateBadge();
    }
    void OnClickButton() {
        if (letter_->State == WickeryMessageState::Consumed) return;
        if (letter_->ActionType == WickeryActionType::Gift) Claim();
        else if (letter_->ActionType == WickeryActionType::Wish) GrantWish();
        else FollowLink();
    }
    void Claim() {
        const auto claim = [this, letter = letter_](bool may) {
            if (may && letter == letter_) ClaimNow();  // Do nothing if another letter is open by now.
        };
        LoginService::ChooseFirst(ILogin::Ask::IfUnknown, {this, claim});
    }
    void ClaimNow() {
        is_claiming_ = true;
        ShowButton();
        const Vec2 from = ScreenPoint(*button_->Owner()->box);
        WickeryService::Current()->Claim(
            *letter_, {this, [this, from, letter = letter_](const std::shared_ptr<EarnedRewards>& present) {
                           is_claiming_ = false;
                           UpdateOpen();
                           if (!present) return Message::Tell(InboxText("detail.gone"));
                           present->Fly(from);
                           OnPaid(letter->Gift);
                           if (letter->FromFriend && letter->FromFriend->IsCanBack) OfferToThank(letter);
                       }});
    }
    void OnPaid(const std::vector<CurrencyPair>& gift) {
        std::vector<CurrencyPair> currencies;
        std::ranges::copy_if(gift, std::back_inserter(currencies),
                             [](auto& one) { return Currency::GetCurrencyDef(one.Currency) != nullptr; });
        if (!currencies.empty()) AnalyticsService::Current()->SendPurchase("wickery", "gift", {}, currencies);
        // If the gift contains pieces, close the window, so that the player sees them arrive on the board.
        if (currencies.size() < gift.size()) Close();
    }
    // Static, as the window may close before the player answers.
    static void OfferToThank(const Letter& letter) {
        Message{.Title = letter->GetLocalizedHeader(),
                .Text = InboxText("friend.back.text"),
                .Image = letter->Image,
                .AcceptLabel = InboxText("friend.wish.button"),
                .CancelLabel = InboxText("friend.back.cancel"),
                .OnAccept = Always{[letter] { AnswerFriend(*letter, {}); }},
                .OnCancel = Message::Nothing()}
            .Show();
    }
    void GrantWish() {
        AnswerFriend(*letter_, {this, [this, letter = letter_] {
                                    WickeryService::Current()->Consume(*letter);
                                    UpdateOpen();
                                }});
    }
    void FollowLink() {
        if (InternetMonitorService::IsOffline()) return Message::TellNoInternet();
        if (!Native::Side().OpenUrl(letter_->GetUrl()))  // Keep the letter: the player can try again.
            return Message::TellError(LocalizationService::Get("common.network.error.message"));
        WickeryService::Current()->Consume(*letter_);
        UpdateOpen();
        Close();
    }

    Handle<List> letters_;
    Handle<Label> no_letters_, empty_text_, header_, text_;
    Handle<SceneObject> empty_, head_, body_, frame_, spinner_;
    Handle<WebPicture> sender_, picture_;
    Handle<Button> button_, done_;
    Letter letter_;             // The open letter. Null if there are no letters.
    bool is_claiming_ = false;  // True until the service has responded to Claim().
    std::shared_ptr<WebPicture::Fetched> fetched_;
};
const InTemplates<InboxWindow, Popup> registered("InboxWindow");
}  // namespace
