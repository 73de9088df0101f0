#include "live/deep_links.h"
#include <algorithm>
#include "bridge/notification_center.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"
#include "engine/system/plain_text.h"
#include "live/promo_codes.h"
#include "live/start_steps.h"
#include "ui/message.h"
#include "ui/safe_queue.h"

namespace {
const InRecords<DeepLinkSaveComponent> registered("DeepLinkSaveComponent");

class DeepLinkOneLinkErrorHandler : public DeepLinkHandler {
public:
    bool CanHandle(const DeferredLink& link) const override { return link.IsError(); }
    bool CanExecute(const DeferredLink&) const override { return true; }
    void Execute(DeferredLink&) override {
        DefaultSafeQueueBuilder::BuildAndRun(
            "DeepLinkOneLinkErrorHandler", SafeQueuePriority::DEEPLINK_ONELINK_ERROR, true, Always{[] {
                Message{.Title = LocalizationService::Get("window.promocode.error.title"),
                        .Text = LocalizationService::Get("common.message.no.internet.message"),
                        .OnAccept = Message::Nothing()}
                    .Show();
                if (const auto links = DeepLinkService::Current()) links->Consume(DeferredLink::ONE_LINK_ERROR);
            }});
    }
};

DeferredLink ErrorLink() {
    DeferredLink link;
    link.OriginalLink = DeferredLink::ONE_LINK_ERROR;
    return link;
}
}  // namespace

std::string DeferredLink::GetParam(std::string_view name) const {
    const auto at = Params.find(name);
    return at == Params.end() ? "" : at->second;
}

std::optional<DeferredLink> DeferredLink::Parse(std::string_view text) {
    constexpr std::size_t kLongest = 2000;  // In bytes. Limited because links are saved.
    if (text.size() > kLongest) return {};
    const auto scheme = text.find("://");
    if (scheme == text.npos || scheme == 0 || text.find("://", scheme + 3) != text.npos) return {};
    const auto halves = Split(text.substr(scheme + 3), '?', Empty::Drop);
    if (halves.size() < 2) return {};
    DeferredLink link;
    link.OriginalLink = text;
    for (const auto step : Split(halves[0], '/', Empty::Drop)) link.Path.push_back(Codecs::UrlDecode(step));
    if (link.Path.empty()) return {};
    for (const auto pair : Split(halves[1], '&', Empty::Drop)) {
        const auto sides = Split(pair, '=', Empty::Drop);
        if (sides.size() < 2 || !link.Params.emplace(Codecs::UrlDecode(sides[0]), Codecs::UrlDecode(sides[1])).second)
            return {};
    }
    return link;
}

std::optional<DeferredLink> DeferredLink::Create(std::string_view notice) {
    if (notice.find("Can't get one link data") != notice.npos) return ErrorLink();
    const auto json = JsonText::Parse(notice);
    return json ? Parse(LooseJson::Text(LooseJson::Member(*json, "deepLinkString"))) : std::nullopt;
}

void DeepLinkManager::Init() {
    AddHandler(New<DeepLinkOneLinkErrorHandler>());
    AddHandler(New<DeepLinkPromoCodeHandler>());
    KVOSDK::NotificationCenter::Instance().AddObserver({this, &DeepLinkManager::OnDeepLinkReceived},
                                                       "NOTIFICATION_DEEPLINK_ONDEEPLINKRECEIVED");
}

void DeepLinkManager::OnDeepLinkReceived(const std::string& notice) {
    Native::Call("com.ostrivane.vospreygoog.DeepLinkHelper", "clearIntentListener");
    auto link = DeferredLink::Create(notice);
    if (!link) return;
    Add(std::move(*link));
    HandleAll();
}

DeferredLink* DeepLinkManager::Pending(std::string_view original) const {
    const auto at = std::ranges::find(pending_, original, &DeferredLink::OriginalLink);
    return at == pending_.end() ? nullptr : at->get();
}

void DeepLinkManager::Add(DeferredLink link) {
    if (Pending(link.OriginalLink)) return;
    pending_.push_back(std::make_shared<DeferredLink>(std::move(link)));
    MarkUnsaved();
}

void DeepLinkManager::Consume(std::string_view original) {
    if (std::erase_if(pending_, [&](const auto& link) { return link->OriginalLink == original; })) MarkUnsaved();
}

Handle<DeepLinkHandler> DeepLinkManager::HandlerOf(const DeferredLink& link) const {
    const auto handler = std::ranges::find_if(handlers_, [&](const auto& one) { return one->CanHandle(link); });
    return handler == handlers_.end() ? nullptr : *handler;
}
void DeepLinkManager::HandleAll() {
    if (!running_) return;
    const auto links = pending_;  // A copy: handlers may remove links during the loop.
    for (auto link = links.rbegin(); link != links.rend(); ++link) {
        const auto handler = HandlerOf(**link);
        if (!handler) Consume(std::string((*link)->OriginalLink));
        else if (handler->CanExecute(**link)) handler->Execute(**link);
    }
}

void DeepLinkManager::LoadFromSaveAndRun() {
    if (const auto save = Saved<DeepLinkSaveComponent>())
        for (const auto& kept : save->Items) {
            auto link = DeferredLink::Parse(kept.OriginalLink).value_or(ErrorLink());
            link.Payload = kept.Payload;
            link.Flags = kept.Flags;
            link.LoadedFromSave = true;
            Add(std::move(link));
        }
    for (const auto& link : std::exchange(go_along_, {})) Add(*link);
    if (std::exchange(running_, true)) return;
    HandleAll();
}

void DeepLinkManager::Stop() {
    const auto save = Saved<DeepLinkSaveComponent>();
    const auto goes_along = [&](const auto& link) {
        const bool is_kept = !save || Holds(save->Items, link->OriginalLink, &DeferredLink::OriginalLink);
        const auto handler = HandlerOf(*link);
        return !is_kept || (LoginService::IsLoggedIn() && handler && handler->StaysForNextSave(*link));
    };
    std::ranges::copy_if(pending_, std::back_inserter(go_along_), goes_along);
    running_ = false;
    pending_.clear();
}

void DeepLinkSaveComponent::Collect() {
    const auto links = DeepLinkService::Current();
    if (!links || !links->IsRunning()) return;  // The saved links aren't loaded yet: keep them.
    Items.clear();
    for (const auto& link : links->PendingLinks())
        if (!link->IsError()) Items.push_back(*link);
}

void DeepLinkInitComponent::Execute() {
    auto links = New<DeepLinkManager>();
    links->Init();
    DeepLinkService::SetManager(links);
    Complete();
}
