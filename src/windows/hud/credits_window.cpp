// The credits: the team, the partners and the licenses. The text scrolls by itself, in a loop. Scrolling stops while a
// finger is on the text, so that the player can drag it, and for a second after each turn of the mouse wheel.
#include "core/localization.h"
#include "engine/scene/tween.h"
#include "engine/ui/graphic.h"
#include "ui/window.h"

namespace {
constexpr float kSeconds = 80;  // Seconds to scroll through the whole text.
constexpr auto kStyle = "<font=\"POETSENONE-REGULAR SDF\" material=\"POETSENONE-REGULAR Default\"><color=#983A07>";

void Replace(std::string& in, std::string_view from, std::string_view to) {
    for (std::size_t at = 0; (at = in.find(from, at)) != std::string::npos; at += to.size())
        in.replace(at, from.size(), to);
}
// Returns a text for a label. Translators write its tags in braces, such as {style} and {link}.
std::string Styled(std::string_view key) {
    std::string text = LocalizationService::Get(key);
    Replace(text, "{style}", kStyle);
    Replace(text, "{/style}", "</color></font>");
    for (std::size_t open = 0; (open = text.find("{link}", open)) != std::string::npos;) {
        const auto begin = open + 6, end = text.find("{/link}", begin);
        const std::string target = text.substr(begin, end == text.npos ? end : end - begin);
        text.replace(open, 6, "<link=\"" + target + "\">");
        open += target.size() + 9;
    }
    Replace(text, "{", "<");
    Replace(text, "}", ">");
    return text;
}

class CreditsWindow : public Popup {
public:
    static void Describe(Fields<CreditsWindow>& f) {
        f.Bind("#team", &CreditsWindow::team_).Bind("#ostrivan", &CreditsWindow::friends_);
        f.Bind("#trademark", &CreditsWindow::trademark_).Bind("#licenses", &CreditsWindow::licenses_);
        f.Bind("#logo1Image", &CreditsWindow::upper_logo_).Bind("#logo2Image", &CreditsWindow::lower_logo_);
        f.Bind("#scroll", &CreditsWindow::scroll_).Bind("#parrent", &CreditsWindow::text_);
        f.Handler("OnHold", &CreditsWindow::OnHold).Handler("OnWheel", &CreditsWindow::OnWheel);
    }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.credits.title"));
        team_->SetText(Styled("window.credits.team"));
        friends_->SetText(Styled("window.credits.teamOstrivan"));
        trademark_->SetText(Styled("window.credits.trademark"));
        licenses_->SetText(Styled("window.credits.licenses"));
        const std::string logo = "logo_" + LocalizationService::Current()->CurrentLocalization();
        for (const auto& image : {upper_logo_, lower_logo_})
            image->SetSprite(Sprites::Has(logo) ? logo : "logo_English");
        scroll_->by_hand = false;
        scroll_->SetPosition({0, 1});
    }
    void OnOpened() override { KeepScrolling(); }
    void OnClose() override {
        Tween::Kill(text_);
        released_.Stop();
    }

private:
    // Scrolls on until the whole text is out of view, then starts again.
    void KeepScrolling() {
        const Vec2 now = text_->At();
        const float height = std::max(text_->Size().y, 1.0F), left = std::clamp(1 - now.y / height, 0.0F, 1.0F);
        Tween::Kill(text_);
        scroll_->by_hand = false;
        Tween(this)
            .Tagged(text_)
            .Append(To(text_, &Box::At, &Box::SetAt, Vec2{now.x, height}, left * kSeconds).Ease(Ease::Linear))
            .Call([this] {
                scroll_->SetPosition({0, 1});
                KeepScrolling();
            });
    }
    void StopScrolling() {
        Tween::Kill(text_);
        scroll_->by_hand = true;
    }
    void OnHold(int finger) {
        StopScrolling();
        released_ = Touch::OnUp.Connect(this, [this, finger](const Finger& up) {
            if (up.id != finger) return;
            released_.Stop();
            KeepScrolling();
        });
    }
    void OnWheel() {
        StopScrolling();
        if (!released_) Tween(this).Tagged(text_).Wait(1).Call([this] { KeepScrolling(); });
    }

    Handle<Label> team_, friends_, trademark_, licenses_;
    Handle<Image> upper_logo_, lower_logo_;
    Handle<ScrollView> scroll_;
    Handle<Box> text_;
    Connection released_;
};
const InTemplates<CreditsWindow, Popup> registered("CreditsWindow");
}  // namespace
