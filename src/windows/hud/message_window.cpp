#include "core/content.h"
#include "core/localization.h"
#include "core/timer.h"
#include "engine/ui/controls.h"
#include "ui/icon.h"
#include "ui/message.h"
#include "ui/ui_manager.h"

namespace {
void ShowText(const Handle<Label>& label, const std::string& text, bool on) {
    label->SetText(text);
    label->Owner()->SetActive(on);
}

constexpr float kPictureHeight = 250;
// As a fraction of the width. If the rays were higher, they would cover the title.
constexpr float kShineHeight = 0.65F;

class MessageWindow : public Showing<Message, Popup> {
public:
    static void Describe(Fields<MessageWindow>& f) {
        f.Bind("panel/messageTop", &MessageWindow::top_text_)
            .Bind("panel/message", &MessageWindow::text_)
            .Bind("panel/image", &MessageWindow::image_)
            .Bind("panel/anchor", &MessageWindow::anchor_)
            .Bind("panel/anchor/burst", &MessageWindow::shine_)
            .Bind("panel/anchor/shadow", &MessageWindow::shadow_)
            .Bind("panel/anchor/content", &MessageWindow::content_)
            .Bind("panel/timer", &MessageWindow::timer_)
            .Bind("panel/timer/plate/label", &MessageWindow::time_)
            .Bind("panel/buttonsPanel", &MessageWindow::buttons_)
            .Bind("panel/buttonsPanel/btnCancel", &MessageWindow::cancel_)
            .Bind("panel/buttonsPanel/btnAccept", &MessageWindow::accept_)
            .Bind("panel/buttonsPanel/btnBuy", &MessageWindow::buy_)
            .Bind("panel/delimiterImageAndTextTop", &MessageWindow::gap_above_image_)
            .Bind("panel/delimiterImageAndText", &MessageWindow::gap_below_image_)
            .Bind("panel/delimiterTimerAndButtons", &MessageWindow::gap_below_timer_)
            .Handler("OnClickAccept", &MessageWindow::OnClickAccept)
            .Handler("OnClickCancel", &MessageWindow::OnClickCancel);
    }

    void OnShow() override {
        const Message& m = Model();
        answer_ = Answer::None;
        passes_back = m.ProhibitCloseAndAllowAccept;
        close->Owner()->SetActive(!m.ProhibitClose && !m.ProhibitCloseAndAllowAccept);

        SetTitle(m.Title);
        ShowText(top_text_, m.Text, m.IsTopMessage);
        ShowText(text_, m.Text, !m.IsTopMessage && !m.Text.empty());
        image_->Owner()->SetActive(!m.Image.empty());
        if (!m.Image.empty()) image_->SetSprite(IconService::Current()->GetSpriteNameById(m.Image));
        anchor_->SetActive(!m.Content.empty());
        shine_->Owner()->SetActive(m.IsShine);
        shine_->SetSize({m.ShineSize, m.ShineSize * kShineHeight});
        content_->Show(m.Content);
        auto* picture = content_->Content();
        if (picture) m.OnContent(*picture);
        shadow_->SetActive(!picture);
        anchor_->box->SetSize({anchor_->box->Size().x, picture ? picture->box->Size().y : kPictureHeight});
        gap_above_image_->SetActive(m.IsTopMessage);
        gap_below_image_->SetActive(!m.IsTopMessage && !m.Text.empty() && !(m.Image.empty() && m.Content.empty()));

        const bool accepts = m.OnAccept || m.OnAcceptNow, cancels = m.OnCancel || m.OnCancelNow;
        ShowButton(accept_, accepts && !m.IsBuy, m.AcceptLabel, "common.button.ok", m.AcceptColor);
        ShowButton(buy_, accepts && m.IsBuy, m.AcceptLabel, "common.button.ok", ButtonColor::Blue);
        ShowButton(cancel_, cancels, m.CancelLabel, "common.button.no", m.CancelColor);
        if (accepts && cancels)
            // Ignore taps that were meant for what was here before: the player should read the question first.
            for (const auto& button : {accept_, buy_, cancel_}) button->careful = true;
        cancel_->Owner()->SetSiblingIndex(m.IsAcceptLeft ? 2 : 0);
        buttons_->SetActive(accepts || cancels);

        timer_->SetActive(static_cast<bool>(m.Timer));
        gap_below_timer_->SetActive(static_cast<bool>(m.Timer));
        if (!m.Timer) return;
        ticks_ = m.Timer->OnTimeChanged.Connect(this, &MessageWindow::ShowTime);
        ends_ = m.Timer->OnComplete.Connect(this, [this] {
            if (!Model().ProhibitClose) Close();
        });
        ShowTime();
    }

    void OnBack() override {
        if (!Model().ProhibitClose && !Model().ProhibitCloseAndAllowAccept) Close();
    }

    // Takes the message out of the window before its callbacks run, because they may show the next message here.
    void OnClosed() override {
        content_->Show("");
        ticks_.Stop();
        ends_.Stop();
        const Message m = std::exchange(Model(), {});
        if (answer_ == Answer::Accept || m.IsHardAccept) m.OnAccept();
        if (answer_ == Answer::Cancel) m.OnCancel();
        if (answer_ == Answer::None && !m.IsHardAccept) m.OnClose();
        m.OnClosePermanent();
    }

private:
    enum class Answer { None, Accept, Cancel };
    void OnClickAccept() { Reply(Answer::Accept, Model().OnAcceptNow); }
    void OnClickCancel() { Reply(Answer::Cancel, Model().OnCancelNow); }
    void Reply(Answer answer, const Later<>& now) {
        now();
        if (Model().ProhibitClose) return;
        answer_ = answer;
        Close();
    }
    static void ShowButton(const Handle<Button>& button, bool on, const std::string& text, const char* otherwise,
                           ButtonColor color) {
        button->Owner()->SetActive(on);
        SetText(*button, text.empty() ? LocalizationService::Get(otherwise, otherwise) : text);
        SetColor(*button, color);
    }
    void ShowTime() {
        if (const auto timer = Model().Timer)
            time_->SetText(DateTimeExtension::GetTimeLeftText(timer->GetCompleteTime(), timer->IsUtc()));
    }

    Handle<SceneObject> anchor_, shadow_, timer_, buttons_, gap_above_image_, gap_below_image_, gap_below_timer_;
    Handle<Label> top_text_, text_, time_;
    Handle<Image> image_;
    Handle<Box> shine_;
    Handle<Button> accept_, cancel_, buy_;
    Handle<Icon> content_;
    Connection ticks_, ends_;
    Answer answer_ = Answer::None;
};
const InTemplates<MessageWindow, Popup> registered("MessageWindow");
}  // namespace
