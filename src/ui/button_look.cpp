#include "ui/button_look.h"
#include "engine/ui/label.h"

void SetText(const Button& button, std::string text) {
    if (auto* label = button.Where()->Find("face/label")) label->Get<Label>()->SetText(std::move(text));
}
void SetColor(const Button& button, ButtonColor color) {
    static constexpr const char* kFrames[]{"ui_button_red", "ui_button_green", "ui_button_blue", "ui_button_cream",
                                           "ui_button_grey"};
    if (auto* frame = button.Where()->Find("face/frame"))
        frame->Get<Image>()->SetSprite(kFrames[static_cast<int>(color)]);
}
