#include "ui/button_look.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"

void SetText(const Button& button, std::string text) {
    auto* face = button.Owner()->Find("face/label");
    if (!face) return;
    auto& label = *face->Get<Label>();
    if (label.Text() != text) Touch::Changed(button);
    label.SetText(std::move(text));
}
void SetColor(Button& button, ButtonColor color) {
    static constexpr const char* kFrames[]{"ui_button_red", "ui_button_green", "ui_button_blue", "ui_button_cream",
                                           "ui_button_grey"};
    button.careful = color == ButtonColor::Blue || color == ButtonColor::Red;
    if (auto* frame = button.Owner()->Find("face/frame"))
        frame->Get<Image>()->SetSprite(kFrames[static_cast<int>(color)]);
}

void SwapButtons(Button& comes, Button& goes) {
    constexpr double kSeconds = 0.35;
    // The button that appears is drawn in front of the other one.
    if (comes.Owner()->SiblingIndex() < goes.Owner()->SiblingIndex())
        comes.Owner()->SetSiblingIndex(static_cast<std::ptrdiff_t>(goes.Owner()->SiblingIndex()));
    for (auto* button : {&comes, &goes}) {
        auto* object = button->Owner();
        Tween::Kill(object);
        object->SetActive(true);
        const bool shown = button == &comes;
        object->SetScale(shown ? Vec3{0, 0, 1} : Vec3{1, 1, 1});
        Tween(button)
            .Tagged(object)
            .Append(ScaleTo(object, shown ? Vec3{1, 1, 1} : Vec3{0, 0, 1}, kSeconds).Ease(Ease::InOutSine))
            .Call([button = Handle(button), shown] {
                button->Owner()->SetActive(shown);
                // The player can read the new text only from now on. A quick tap may still be meant for the other
                // button, so buttons that pay ignore it.
                if (shown) Touch::Changed(*button);
            });
    }
}
