#include "live/promo_codes.h"
#include <algorithm>
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "core/login.h"
#include "core/queue_conditions.h"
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

Signal<const DeferredLink&> DeepLinkPromoCodeHandler::OnValidationComplete;

namespace {
constexpr const char* kErrorTitle = "window.promocode.error.title";

std::string ValidationId(const std::string& link) { return "PromoValidation" + link; }
std::string RewardId(const std::string& link) { return "PromoConditions" + link; }
std::string NoticeId(const std::string& link) { return "PromoError" + link; }

DeferredLink* Pending(const std::string& link) {
    const auto links = DeepLinkService::Current();
    return links ? links->Pending(link) : nullptr;
}
// True if this player has used the code under another id, for example as a guest before signing in. The server doesn't
// know that, and would give the present again.
bool IsTakenUnderAnotherId(const std::string& code, const std::string& player) {
    const auto save = Saved<DeepLinkSaveComponent>();
    return save && std::ranges::any_of(save->TakenCodes,
                                       [&](const auto& one) { return one.Code == code && one.Player != player; });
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
Status CheckLocally(const DeferredLink& link, bool was_requested) {
    if (!IsOnline()) return Status::ConnectionError;
    // Don't refuse a retry: the first request passed the checks below, and the server may have counted the code.
    if (was_requested) return Status::Ok;
    const auto levels = GameData<LevelsDataManager>();
    if (link.GetParam("new-players") == "true" && levels && levels->Level() > 2) return Status::NewPlayersOnly;
    const auto version = QvVersion::Get().VersionToLong(QvVersion::Get().ProductionVersion());
    const auto least = QvVersion::Get().VersionToLong(link.GetParam("min-version"));
    const auto most = QvVersion::Get().VersionToLong(link.GetParam("max-version"));
    if (least > 0 && version < least) return Status::WrongClientVersion;
    return most > 0 && version > most ? Status::Expired : Status::Ok;
}

const char* Reason(Status status) {  // Returns a text key, or null for a general message.
    switch (status) {
        case Status::PromoCodeNotExists:
            return "window.promocode.error.reason.unknown";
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

// True if the code can be a part of the request's path: without characters that have a special meaning there.
bool IsCode(std::string_view code) {
    return !code.empty() && code != "." && code != ".." && std::ranges::none_of(code, [](unsigned char c) {
        return c < 0x20 || c == 0x7F || std::string_view("/\\?#%").find(static_cast<char>(c)) != std::string_view::npos;
    });
}
// False if the response came from another server, such as a proxy or a hotel's sign-in page, if the server failed, or
// if the response was cut off. The code may still be valid.
bool IsFromService(const HttpResponse& answer) {
    return answer.outcome == HttpResponse::Outcome::Answered && answer.status < 500 &&
           (answer.status != 200 || JsonText::Parse(answer.body));
}
// True if the server may have refused the id of the request because it was used before. The server has no special
// status for that.
bool MayMeanUsedRequestId(Status status) {
    return status == Status::AccessDenied || status == Status::PromoCodeCantBeUsed || status == Status::Unknown;
}
std::string EncodePath(std::string_view path) {
    std::string text;
    for (const char c : path) {
        const bool plain = c > ' ' && c < 0x7F && std::string_view("\"<>^`{|}").find(c) == std::string_view::npos;
        text += plain ? std::string(1, c) : c == ' ' ? "%20" : Codecs::UrlEncode(std::string_view(&c, 1));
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
    const auto* shown = UIService::Current()->GetShowedModel<PromoCodeModel>();
    return queue && !Holds(requested_, id) && !(shown && shown->Link == id) &&
           !queue->IsActionScheduled(ValidationId(id)) && !queue->IsActionScheduled(RewardId(id)) &&
           !queue->IsActionScheduled(NoticeId(id));
}

bool DeepLinkPromoCodeHandler::StaysForNextSave(const DeferredLink& link) const {
    return !link.LoadedFromSave || !link.HasFlag(FLAG_VALID);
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
    if (ProfileService::Current()->CurrentProfile()->PlayedFieldName() != "main")
        Queue(ValidationId(link.OriginalLink), priority, validate, no_lesson);
    else
        Queue(ValidationId(link.OriginalLink), priority, validate, no_lesson,
              CheckQuestCondition(QuestOfFirstTrees(), QuestState::Claimed));
}

void DeepLinkPromoCodeHandler::Validate(const std::string& id, bool once_more) {
    auto* link = Pending(id);
    if (!link) return;
    // The code works only once. If the player is about to choose between two saves, wait: the present could go to the
    // save that they give up.
    if (LoginService::IsChoosing() || LoginService::WillChoose()) {
        if (LoginService::IsChoiceBlocked()) Keep(*link, "window.progress.save.waits");
        return Queue(ValidationId(id), SafeQueuePriority::DEEPLINK_PROMOCODE_REWARD,
                     {this, [this, id, once_more] { Validate(id, once_more); }}, ElapsedTimeQueueConditionComponent(1));
    }
    if (const auto status = CheckLocally(*link, once_more || !link->Payload.empty()); status != Status::Ok)
        return Handle(id, status);
    const std::string code = link->GetParam("name"), player = KVOSDK::kvoQuor::currentQuorId().value_or("");
    if (!IsCode(code)) return Handle(id, Status::PromoCodeNotExists);
    if (IsTakenUnderAnotherId(code, player)) return Handle(id, Status::UserLimitReached);
    const SentRequest sent{id, player, !link->Payload.empty(), !link->HasFlag(FLAG_NO_ANSWER_NOTIFIED)};
    if (!sent.is_retry) {
        link->Payload = Codecs::NewGuid();
        // The id of the request must be saved, as the game may end before the response arrives.
        Presents::Save();
    }
    auto request = Request(code, player, link->Payload);
    if (!request) return Handle(id, Status::Unknown);
    if (sent.shows_waiting) Waiting{}.Show();
    requested_.push_back(id);
    Http::Send(std::move(*request), {this, [this, sent](const HttpResponse& answer) {
                                         if (sent.shows_waiting) Waiting::Hide();
                                         std::erase(requested_, sent.link);
                                         OnAnswer(sent, answer);
                                     }});
}

std::optional<HttpRequest> DeepLinkPromoCodeHandler::Request(std::string_view code, std::string_view player,
                                                             const std::string& id) {
    const auto& addresses = Addresses::Get();
    if (addresses.PromoCodes.empty() || player.empty() || !IsCode(code)) return {};
    const std::string token = KVOSDK::kvoSettings::getString("game_service_token", "").value_or("");
    const std::string path =
        "/redemption/v1/gameTokens/" + token + "/promotions/" + std::string(code) + "/users/" + std::string(player);
    const std::string time =
        std::to_string(DateTimeExtension::ConvertToUnixTime(DateTimeExtension::GetCurrentTime()) * 1000);
    return HttpRequest{.url = addresses.PromoCodes + EncodePath(path),
                       .headers = {{"X-REQUEST-TS", time},
                                   {"X-REQUEST-ID", id},
                                   {"X-SIGNATURE", Codecs::Sha256(id + "GET" + Codecs::UrlEncode(path) + time +
                                                                  addresses.PromoCodesKey)}},
                       .timeout = 16,
                       .most = 64 << 10};
}

Status DeepLinkPromoCodeHandler::Classify(const HttpResponse& answer) {
    if (answer.outcome != HttpResponse::Outcome::Answered) return Status::ConnectionError;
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

void DeepLinkPromoCodeHandler::OnAnswer(const SentRequest& sent, const HttpResponse& answer) {
    const std::string& id = sent.link;
    auto* link = Pending(id);
    // If the link is gone, the game is being reloaded, and will repeat the request.
    if (!link) return;
    if (!IsFromService(answer)) return Keep(*link);
    const auto status = Classify(answer);
    if (sent.is_retry && MayMeanUsedRequestId(status)) {
        link->Payload.clear();
        return Validate(id, true);
    }
    if (status == Status::Ok) {
        link->Flags |= FLAG_VALID;
        link->Payload = Presents::Write(GetReward(answer.body));
        Saved<DeepLinkSaveComponent>()->TakenCodes.push_back({link->GetParam("name"), sent.player});
        Presents::Save();
    }
    const Later<> handle{this, [this, id, status] { Handle(id, status); }};
    if (sent.shows_waiting) handle();
    else Queue(ValidationId(id), SafeQueuePriority::DEEPLINK_PROMOCODE_REWARD, handle);
    if (const auto* left = Pending(id)) OnValidationComplete(*left);
}

void DeepLinkPromoCodeHandler::Keep(DeferredLink& link, const char* why) {
    if (const auto internet = InternetMonitorService::Current())
        internet_ = internet->OnStateChange.Connect(this, &DeepLinkPromoCodeHandler::AskAgain);
    if (link.HasFlag(FLAG_NO_ANSWER_NOTIFIED)) return;
    link.Flags |= FLAG_NO_ANSWER_NOTIFIED;
    Presents::Save();
    Tell(why);
}
void DeepLinkPromoCodeHandler::AskAgain(InternetConnectionState state) {
    if (state != InternetConnectionState::Available) return;
    for (const auto& link : std::vector(DeepLinkService::Current()->PendingLinks()))
        if (CanHandle(*link) && !link->HasFlag(FLAG_VALID) && CanExecute(*link)) Execute(*link);
}

void DeepLinkPromoCodeHandler::Handle(const std::string& id, Status status) {
    auto* link = Pending(id);
    if (!link) return;
    if (status == Status::Ok) return Provide(*link, true);
    if (status == Status::ConnectionError) return Keep(*link);
    DeepLinkService::Current()->Consume(id);
    if (const char* reason = Reason(status)) Show(id, kErrorTitle, reason, "PromoCodeErrorGeneric");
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
    if (ProfileService::Current()->CurrentProfile()->PlayedFieldName() != "main")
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
