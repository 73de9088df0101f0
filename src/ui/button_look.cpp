#include "ui/button_look.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"

void SetText(const Button& button, std::string text) {
    auto* face = button.Where()->Find("face/label");
    if (!face) return;
    auto& label = *face->Get<Label>();
    if (label.Text() != text) Touch::Changed(button);
    label.SetText(std::move(text));
}
void SetColor(Button& button, ButtonColor color) {
    static constexpr const char* kFrames[]{"ui_button_red", "ui_button_green", "ui_button_blue", "ui_button_cream",
                                           "ui_button_grey"};
    button.careful = color == ButtonColor::Blue || color == ButtonColor::Red;
    if (auto* frame = button.Where()->Find("face/frame"))
        frame->Get<Image>()->SetSprite(kFrames[static_cast<int>(color)]);
}

void TakeTurns(Button& comes, Button& goes) {
    constexpr double kSeconds = 0.35;
    if (comes.Where()->Sibling() < goes.Where()->Sibling())  // it grows over the other
        comes.Where()->SetSibling(static_cast<std::ptrdiff_t>(goes.Where()->Sibling()));
    for (auto* button : {&comes, &goes}) {
        auto* object = button->Where();
        Tween::Kill(object);
        object->SetActive(true);
        const bool shown = button == &comes;
        object->SetScale(shown ? Vec3{0, 0, 1} : Vec3{1, 1, 1});
        Tween(button)
            .Tagged(object)
            .Append(ScaleTo(object, shown ? Vec3{1, 1, 1} : Vec3{0, 0, 1}, kSeconds).Ease(Ease::InOutSine))
            .Call([button = Handle(button), shown] {
                button->Where()->SetActive(shown);
                if (shown) Touch::Changed(*button);  // only now she can read it
            });
    }
}
