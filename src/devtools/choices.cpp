#include "devtools/choices.h"
#include "engine/ui/label.h"
#include "ui/button_look.h"

namespace {
class ChoiceButton : public ListItem<Choice> {
public:
    static void Describe(Fields<ChoiceButton>& f) { f.Bind("face/frame", &ChoiceButton::frame_); }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] {
            const auto take = Item().Take;  // A copy: the call may refill the list, which replaces Item().
            take();
        });
    }
    void OnFill() override {
        constexpr float kLetter = 64, kWord = 170;
        SetText(*Owner()->Get<Button>(), Item().Name);
        Owner()->box->SetSize({Item().Name.size() < 4 ? kLetter : kWord, Owner()->box->Size().y});
        frame_->SetColor(*Color::From(Item().IsTaken ? "#A9E06A" : "#BFE0F7"));
    }

private:
    Handle<Image> frame_;
};
const InTemplates<ChoiceButton, AnyListItem> choice_button("ChoiceButton");
const InTemplates<ChoicesRow, AnyListItem> choices_row("ChoicesRow");
}  // namespace

void ChoicesRow::Describe(Fields<ChoicesRow>& f) {
    f.Bind("text", &ChoicesRow::text_).Bind("choices", &ChoicesRow::choices_);
}
void ChoicesRow::OnFill() {
    text_->SetText(Item().Text);
    choices_->Fill<ChoiceButton>(Item().All);
}
