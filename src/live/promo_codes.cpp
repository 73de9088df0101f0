#include "live/promo_codes.h"
#include <algorithm>
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "live/presents.h"
#include "profile/field_condition.h"
#include "progress/levels.h"
#include "quests/quest_condition.h"
#include "quests/start_conditions.h"
#include "tutorial/progress.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"

using Status = PromoCodeValidationStatus;

namespace {
constexpr const char* kErrorTitle = "window.promocode.error.title";

std::string ValidationId(const std::string& link) { return "PromoValidation" + link; }
std::string RewardId(const std::string& link) { return "PromoConditions" + link; }
std::string NoticeId(const std::string& link) { return "PromoError" + link; }

DeferredLink* Pending(const std::string& link) {
    const auto links = DeepLinkService::Current();
    return links ? links->Pending(link) : nullptr;
}
bool IsOnline() {
    const auto internet = InternetMonitorService::Current();
    return internet && internet->IsInternetAvailable();
}
void Tell(const char* message) {
    Message{.Title = LocalizationService::Get(kErrorTitle),
            .Text = LocalizationService::Get(message),
            .OnAccept = Message::Nothing()}
        .Show();
}
void Show(const std::string& link, const char* title, const char* message, const char* icon,
          std::vector<CurrencyPair> reward = {}) {
    UIService::Current()->ShowWindow(PromoCodeModel{LocalizationService::Get(title), LocalizationService::Get(message),
                                                    icon, link, std::move(reward)});
}
void Queue(std::string id, int priority, Later<> action, const auto&... conditions) {
    const auto queue = QueueService::Current();
    if (!queue) return;
    auto queued = DefaultSafeQueueBuilder::Build(std::move(id), priority, std::move(action));
    (queued->AddCondition(conditions), ...);
    queue->AddAction(queued, true);
}
Status CheckLocally(const DeferredLink& link) {
    if (!IsOnline()) return Status::ConnectionError;
    const auto levels = GameData<LevelsDataManager>();
    if (link.GetParam("new-players") == "true" && levels && levels->Level() > 2) return Status::NewPlayersOnly;
    const auto version = QvVersion::Get().VersionToLong(QvVersion::Get().ProductionVersion());
    const auto least = QvVersion::Get().VersionToLong(link.GetParam("min-version"));
    const auto most = QvVersion::Get().VersionToLong(link.GetParam("max-version"));
    if (least > 0 && version < least) return Status::WrongClientVersion;
    return most > 0 && version > most ? Status::Expired : Status::Ok;
}

const char* Reason(Status status) {  // none: a general message says it
    switch (status) {
        case Status::PromoCodeNotExists:
        case Status::PromoCodeCantBeUsed:
        case Status::MaxRedemptionReached:
            return "window.promocode.error.reason.maxredemptions";
        case Status::NewPlayersOnly:
            return "window.promocode.error.reason.newonly";
        case Status::WrongClientVersion:
            return "window.promocode.error.reason.version";
        case Status::BadRedemptionInterval:
            return "window.promocode.error.reason.redemptioninterval";
        case Status::UserLimitReached:
            return "window.promocode.error.reason.userlimit";
        case Status::Expired:
            return "window.promocode.error.reason.pastend";
        case Status::NotStarted:
            return "window.promocode.error.reason.notstarted";
        default:
            return nullptr;
    }
}

// It becomes a step of the path that the request is signed for.
bool IsCode(std::string_view code) {
    return !code.empty() && code != "." && code != ".." && std::ranges::none_of(code, [](unsigned char c) {
        return c < 0x20 || c == 0x7F || std::string_view("/\\?#%").find(static_cast<char>(c)) != std::string_view::npos;
    });
}
std::string OnTheWire(std::string_view path) {
    std::string text;
    for (const char c : path) {
        const bool plain = c > ' ' && c < 0x7F && std::string_view("\"<>^`{|}").find(c) == std::string_view::npos;
        text += plain ? std::string(1, c) : c == ' ' ? "%20" : Codecs::ToForm(std::string_view(&c, 1));
    }
    return text;
}
}  // namespace

bool DeepLinkPromoCodeHandler::CanHandle(const DeferredLink& link) const {
    const bool mine = link.LastPathStep() == "promocode" && !link.GetParam("name").empty();
    return mine && (link.HasFlag(FLAG_VALID) || !Addresses::Get().PromoCodes.empty());
}

bool DeepLinkPromoCodeHandler::CanExecute(const DeferredLink& link) const {
    const auto queue = QueueService::Current();
    const auto& id = link.OriginalLink;
    return queue && !Holds(asked_, id) && !queue->IsActionScheduled(ValidationId(id)) &&
           !queue->IsActionScheduled(RewardId(id)) && !queue->IsActionScheduled(NoticeId(id));
}

void DeepLinkPromoCodeHandler::Execute(DeferredLink& link) {
    if (link.HasFlag(FLAG_VALID)) {
        if (!link.LoadedFromSave) link.Flags &= ~(FLAG_FIELD_NOTIFIED | FLAG_TUTORIAL_NOTIFIED);
        return Provide(link, false);
    }
    const TutorialQueueConditionComponent no_lesson(
        {Lesson::Merge5, Lesson::Orb, Lesson::Helper},
        TutorialQueueConditionComponent::TutorialState::NotStartedOrCompleted);
    const Later<> validate{this, [this, id = link.OriginalLink] { Validate(id); }};
    const auto priority = SafeQueuePriority::DEEPLINK_PROMOCODE_REWARD;
    if (ProfileService::Current()->CurrentProfile()->CurrentFieldName() != "main")
        Queue(ValidationId(link.OriginalLink), priority, validate, no_lesson);
    else
        Queue(ValidationId(link.OriginalLink), priority, validate, no_lesson,
              CheckQuestCondition(QuestOfFirstTrees(), QuestState::Claimed));
}

void DeepLinkPromoCodeHandler::Validate(const std::string& id) {
    const auto* link = Pending(id);
    if (!link) return;
    if (const auto status = CheckLocally(*link); status != Status::Ok) return Handle(id, status);
    const std::string code = link->GetParam("name");
    if (!IsCode(code)) return Handle(id, Status::PromoCodeNotExists);
    auto request = Request(code, KVOSDK::kvoQuor::currentQuorId().value_or(""));
    if (!request) return Handle(id, Status::Unknown);
    Waiting{}.Show();
    asked_.push_back(id);
    Http::Send(std::move(*request), {this, [this, id](const HttpAnswer& answer) { OnAnswer(id, answer); }});
}

std::optional<HttpRequest> DeepLinkPromoCodeHandler::Request(std::string_view code, std::string_view player) {
    const auto& addresses = Addresses::Get();
    if (addresses.PromoCodes.empty() || player.empty() || !IsCode(code)) return {};
    const std::string token = KVOSDK::kvoSettings::getString("game_service_token", "").value_or("");
    const std::string path =
        "/redemption/v1/gameTokens/" + token + "/promotions/" + std::string(code) + "/users/" + std::string(player);
    const std::string time =
        std::to_string(DateTimeExtension::ConvertToUnixTime(DateTimeExtension::GetCurrentTime()) * 1000);
    const std::string id = Codecs::NewGuid();
    return HttpRequest{.url = addresses.PromoCodes + OnTheWire(path),
                       .headers = {{"X-REQUEST-TS", time},
                                   {"X-REQUEST-ID", id},
                                   {"X-SIGNATURE", Codecs::Sha256(id + "GET" + Codecs::ToForm(path) + time +
                                                                  addresses.PromoCodesKey)}},
                       .timeout = 16};
}

Status DeepLinkPromoCodeHandler::Classify(const HttpAnswer& answer) {
    if (answer.outcome != HttpAnswer::Outcome::Answered) return Status::ConnectionError;
    if (answer.body.empty()) return Status::BadPayload;
    switch (answer.status) {
        case 200:
            if (!JsonText::Parse(answer.body)) return Status::Unknown;
            return GetReward(answer.body).empty() ? Status::BadPayload : Status::Ok;
        case 403:
            return Status::AccessDenied;
        case 404:
            return Status::PromoCodeNotExists;
        case 422:
            break;
        default:
            return Status::Unknown;
    }
    constexpr std::pair<std::string_view, Status> kReasons[]{{"REDEMPTIONINTERVAL", Status::BadRedemptionInterval},
                                                             {"MAXREDEMPTIONS", Status::MaxRedemptionReached},
                                                             {"USERLIMIT", Status::UserLimitReached},
                                                             {"[past end]", Status::Expired},
                                                             {"Promotion past end date", Status::Expired},
                                                             {"[not started]", Status::NotStarted},
                                                             {"Promotion not started", Status::NotStarted}};
    for (const auto& [text, status] : kReasons)
        if (answer.body.find(text) != std::string::npos) return status;
    return Status::PromoCodeCantBeUsed;
}

void DeepLinkPromoCodeHandler::OnAnswer(const std::string& id, const HttpAnswer& answer) {
    Waiting::Hide();
    auto* link = Pending(id);
    if (!link) return;
    link->Payload = answer.body;
    Handle(id, Classify(answer));
    if (const auto* left = Pending(id)) OnValidationComplete(*left);
}

void DeepLinkPromoCodeHandler::Handle(const std::string& id, Status status) {
    if (status == Status::Ok) {
        auto& link = *Pending(id);
        link.Flags |= FLAG_VALID;
        Presents::Save();
        return Provide(link, true);
    }
    std::erase(asked_, id);
    DeepLinkService::Current()->Consume(id);
    if (status == Status::ConnectionError) Tell("common.message.no.internet.message");
    else if (const char* reason = Reason(status)) Show(id, kErrorTitle, reason, "PromoCodeErrorGeneric");
    else Tell("window.promocode.error.reason.badresponce");
}

void DeepLinkPromoCodeHandler::Provide(DeferredLink& link, bool at_once) {
    const auto reward = GetReward(link.Payload);
    const bool pieces = std::ranges::any_of(reward, [](auto& one) { return !Currency::GetCurrencyDef(one.Currency); });
    const int lesson = pieces ? Lesson::Helper : Lesson::Trees;
    const std::string id = link.OriginalLink;
    const auto provide = [id] {
        if (const auto queue = QueueService::Current()) queue->RemoveAction(NoticeId(id));
        if (const auto* pending = Pending(id))
            Show(id, "window.promocode.succsess.title", "window.promocode.succsess.main", "PromoCodeSuccess",
                 GetReward(pending->Payload));
    };
    const auto once = [&](int flag, const char* message, const char* icon) {
        if (!link.HasFlag(flag)) Notify(id, message, icon, at_once);
        link.Flags |= flag;
    };
    if (ProfileService::Current()->CurrentProfile()->CurrentFieldName() != "main")
        once(FLAG_FIELD_NOTIFIED, "window.promocode.error.reason.eventfield", "PromoCodeErrorField");
    else if (!TutorialProgressService::IsCompeted(lesson))
        once(FLAG_TUTORIAL_NOTIFIED, "window.promocode.error.reason.lowlevel", "PromoCodeErrorTutorial");
    else return provide();
    Queue(RewardId(id), SafeQueuePriority::DEEPLINK_PROMOCODE_REWARD, Always{provide}, CheckFieldCondition("main"),
          TutorialQueueConditionComponent({lesson}, TutorialQueueConditionComponent::TutorialState::Completed));
}

void DeepLinkPromoCodeHandler::Notify(const std::string& id, const char* message, const char* icon, bool at_once) {
    const auto show = [=] { Show(id, kErrorTitle, message, icon); };
    if (at_once) show();
    else Queue(NoticeId(id), SafeQueuePriority::DEEPLINK_PROMOCODE_ERROR, Always{show});
}

std::vector<CurrencyPair> DeepLinkPromoCodeHandler::GetReward(std::string_view payload) {
    const auto json = JsonText::Parse(payload);
    return json ? Presents::Read(*json) : std::vector<CurrencyPair>();
}
