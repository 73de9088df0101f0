#include "ui/icon.h"
#include "core/content.h"
#include "ui/ui_manager.h"
#include "ui/window.h"

static const InTemplates<Icon> icon("Icon");

void Icon::OnCreated() {
    if (shown_.empty()) Show(id_);
}
void Icon::Clear() {
    if (content_) UIService::Current()->PoolContainer().Return(*content_);
    content_ = nullptr;
    if (picture_) picture_->Owner()->SetActive(false);
}
void Icon::Show(std::string_view id) {
    if (id == shown_) return;
    Clear();
    shown_ = id;
    const auto names = ContentService::Current();
    const auto icons = IconService::Current();
    if (id.empty() || !names || !icons) return;
    if (names->IsObjectRegistered(id)) {
        if (auto* content = UIService::Current()->PoolContainer().Take(id))
            content_ = Owner()->AddChild(Share(content), Keep::Nothing);
    } else if (const auto sprite = icons->GetSpriteNameById(id); !sprite.empty()) {
        if (!picture_) {
            auto* object = Owner()->AddChild("picture");
            auto* box = object->Add<Box>();
            box->SetAnchors({0, 0}, {1, 1});
            box->SetInsets({});
            picture_ = object->Add<Image>();
            picture_->SetShape(Image::Shape::Fitted);
        }
        picture_->Owner()->SetActive(true);
        picture_->SetSprite(sprite);
    } else {
        const auto* window = Window::Of(*Owner());
        LogBook::Warning("There is no icon " + shown_ + (window ? " for " + window->Owner()->name : ""));
    }
    if (sepia_) SetSepia(true);
}
void Icon::SetSepia(bool on) {
    sepia_ = on;
    for (auto* image : Owner()->AllBelow<Image>()) image->SetMaterial(on ? Material::Named("UiSepia") : nullptr);
}
