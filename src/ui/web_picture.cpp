#include "ui/web_picture.h"
#include "core/content.h"

static const InTemplates<WebPicture> registered("WebPicture");

namespace {
std::shared_ptr<const Sprite> IconOf(const std::string& id) {
    const auto icons = IconService::Current();
    const std::string sprite = icons ? icons->GetSpriteNameById(id) : "";
    if (!sprite.empty()) return Sprites::Get(sprite);
    return Sprites::Has(id) ? Sprites::Get(id) : nullptr;
}
}  // namespace

void WebPicture::OnCreated() { own_ = Owner()->Get<Image>()->GetSprite(); }
void WebPicture::Show(const std::string& source, Later<bool> on_done, std::shared_ptr<Fetched> fetched) {
    constexpr std::size_t kMost = 4 << 20;  // Maximum size of a picture, in bytes.
    call_.Abort();
    const int asked = ++asked_;
    const auto show = [this, on_done](const std::shared_ptr<const Sprite>& picture) {
        Owner()->Get<Image>()->SetSprite(picture ? picture : own_);
        on_done(picture != nullptr);
    };
    if (!source.starts_with("http")) return show(source.empty() ? nullptr : IconOf(source));
    if (fetched)
        if (const auto known = fetched->find(source); known != fetched->end()) return show(known->second);
    Owner()->Get<Image>()->SetSprite(own_);
    call_ = Http::Send({.url = source, .most = kMost}, {this, [=, this](const HttpResponse& answer) {
                                                            if (asked != asked_) return;
                                                            const auto picture = answer.Good()
                                                                                     ? Sprites::FromBytes(answer.body)
                                                                                     : tl::unexpected(answer.error);
                                                            if (picture && fetched) (*fetched)[source] = *picture;
                                                            show(picture.value_or(nullptr));
                                                        }});
}
