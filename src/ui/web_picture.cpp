#include "ui/web_picture.h"

static const InTemplates<WebPicture> registered("WebPicture");

void WebPicture::OnCreated() { own_ = Where()->Get<Image>()->GetSprite(); }
void WebPicture::Show(const std::string& url, Later<bool> on_done) {
    constexpr std::size_t kMost = 4 << 20;  // bytes
    call_.Abort();
    const int asked = ++asked_;
    if (url.empty()) return on_done(false);
    call_ = Http::Send({.url = url, .most = kMost}, {this, [this, asked, on_done](const HttpAnswer& answer) {
                                                         if (asked != asked_) return;
                                                         auto picture = answer.Good() ? Sprites::FromBytes(answer.body)
                                                                                      : tl::unexpected(answer.error);
                                                         Where()->Get<Image>()->SetSprite(picture ? *picture : own_);
                                                         on_done(picture.has_value());
                                                     }});
}
