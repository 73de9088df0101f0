// Small windows about events. EventPreview announces an event, and EventHint explains it. When an event's time is up,
// EventAlmost offers the next reward for a price. EventSubscriptionWindow explains the golden ticket, which will unlock
// more gifts but isn't for sale yet.
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/ui_manager.h"
#include "windows/events/event_look.h"
#include "windows/events/hint_picture.h"

namespace {
class EventPreviewWindow : public Showing<EventPreview, Popup> {
public:
    static void Describe(Fields<EventPreviewWindow>& f) {
        f.Bind("#message", &EventPreviewWindow::message_).Bind("panel/content/anchor", &EventPreviewWindow::picture_);
        f.Bind("panel/content/timerLabel", &EventPreviewWindow::time_);
    }
    void OnShow() override {
        const auto event = Model().Event;
        SetTitle(EventLook::EventText(Model().Key, event ? "title" : "timeout.title"));
        message_->SetText(EventLook::EventText(Model().Key, event ? "preview.message" : "timeout.message"));
        picture_->Show(Model().Key + "Preview");
        if (event) {
            ticks_ = event->TimeController->OnTimeChanged.Connect(this, &EventPreviewWindow::ShowTime);
            begins_ = EventGamesLogicComponent::Current()->OnStateChanged.Connect(this, [this](EventGame& changed) {
                if (Model().Event == &changed && changed.State() > EventGameState::Preview) Close();
            });
        }
        ShowTime();
    }
    void OnClose() override {
        ticks_.Stop();
        begins_.Stop();
    }
    void OnClosed() override { std::exchange(Model(), {}).OnClosed(); }

private:
    void ShowTime() {
        const auto event = Model().Event;
        time_->SetText(event ? EventLook::TimeLeft("window.event.preview.timer", *event->TimeController) : "");
    }
    Handle<Label> message_, time_;
    Handle<Icon> picture_;
    Connection ticks_, begins_;
};
const InTemplates<EventPreviewWindow, Popup> preview("EventPreviewWindow");

class EventHintWindow : public Showing<EventHint, Popup> {
public:
    static void Describe(Fields<EventHintWindow>& f) {
        f.Bind("#message", &EventHintWindow::message_).Bind("panel/content/anchor", &EventHintWindow::picture_);
    }
    void OnShow() override {
        SetTitle(Model().Title);
        message_->SetText(Model().Message);
        picture_->Show(Model().Picture + "Hint");
        if (auto* content = picture_->Content())
            if (auto* about = content->Get<HintPicture>()) about->ShowAbout(Model().Piece);
    }
    void OnClosed() override { picture_->Show(""); }

private:
    Handle<Label> message_;
    Handle<Icon> picture_;
};
const InTemplates<EventHintWindow, Popup> hint("EventHintWindow");

class EventGift : public ListItem<CurrencyPair> {
public:
    static void Describe(Fields<EventGift>& f) {
        f.Bind("anchor", &EventGift::icon_).Bind("label", &EventGift::label_);
    }
    void OnFill() override {
        icon_->Show(Item().Currency);
        label_->SetText("x" + std::to_string(Item().Amount));
    }

private:
    Handle<Icon> icon_;
    Handle<Label> label_;
};
const InTemplates<EventGift> gift("EventGift");

class EventAlmostWindow : public Showing<EventAlmost, Popup> {
public:
    static void Describe(Fields<EventAlmostWindow>& f) {
        f.Bind("#message", &EventAlmostWindow::message_).Bind("panel/content/message2", &EventAlmostWindow::advice_);
        f.Bind("panel/content/mark/markLabel", &EventAlmostWindow::mark_);
        f.Bind("panel/content/content", &EventAlmostWindow::gifts_)
            .Bind("panel/content/btnBuy", &EventAlmostWindow::buy_);
        f.Handler("OnClickBuy", &EventAlmostWindow::OnClickBuy);
    }
    void OnShow() override {
        const auto text = [this](const char* which) {
            return EventLook::EventText(Model().IsNear ? "almost" : "leftBehind", which);
        };
        SetTitle(text("title"));
        message_->SetText(text("message"));
        advice_->SetText(text(Model().ComesLater ? "later" : "message2"));
        mark_->Owner()->Parent()->SetActive(Model().IsNear);
        mark_->SetText(EventLook::EventText("almost", "mark"));
        SetText(*buy_, Format(LocalizationService::Get("common.button.buy"), CurrencyText::Of(Model().Price)));
        gifts_->Fill<EventGift>(Model().Rewards);
    }
    void OnCreated() override {
        for (const auto& button : {close, Handle(shade->Owner()->Get<Button>())})
            button->OnClick.Connect(this, [this] { Close(); });
    }
    // The back key does nothing: it is easily pressed by mistake, and this offer doesn't come again.
    void OnBack() override {}
    void OnClickBuy() {
        if (!CurrencyHelper::IsCanPurchase(Model().Price, true)) return;
        Model().OnBuy.Once();
        Close();
    }
    void OnClosed() override { std::exchange(Model(), {}).OnClosed(); }

private:
    Handle<Label> message_, advice_, mark_;
    Handle<List> gifts_;
    Handle<Button> buy_;
};
const InTemplates<EventAlmostWindow, Popup> almost("EventAlmostWindow");

class EventSubscriptionWindow : public Popup {
public:
    static void Describe(Fields<EventSubscriptionWindow>& f) { f.Bind("#message", &EventSubscriptionWindow::message_); }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.subscription.title"));
        message_->SetText(LocalizationService::Get("window.subscription.message"));
    }

private:
    Handle<Label> message_;
};
const InTemplates<EventSubscriptionWindow, Popup> ticket("EventSubscriptionWindow");
}  // namespace
