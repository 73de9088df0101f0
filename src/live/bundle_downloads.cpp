#include "live/bundle_downloads.h"
#include "core/asset_bundles.h"
#include "core/queue_conditions.h"
#include "core/settings.h"
#include "engine/scene/tween.h"
#include "engine/system/bundles.h"
#include "engine/system/preferences.h"
#include "live/start_steps.h"
#include "quests/islander_bundles.h"
#include "ui/safe_queue.h"
#include "ui/window_conditions.h"

namespace {
using Code = BundleStatusCode;
constexpr double kCheckInterval = 10, kRetryDelay = 30;  // In seconds.

void Add(std::string_view what, Later<> action, const auto&... conditions) {
    auto queued = New<QueueActionComponent>();
    queued->Uid = std::string(what) + "_" + IslanderBundles::kGroup;
    queued->Priority = SafeQueuePriority::CAMERA_MOVE_HINT;
    queued->SetAction(std::move(action));
    (queued->AddCondition(conditions), ...);
    QueueService::Current()->AddAction(queued, true);
}
IsAllBundleStatusQueueConditionComponent NotAllThere() {
    IsAllBundleStatusQueueConditionComponent condition;
    condition.State = false;
    condition.Status = {Code::Loaded};
    condition.GetDependencyBundles = IslanderBundles::Next;
    return condition;
}
IsAnyBundleStatusQueueConditionComponent Any(bool state, std::vector<Code> status, std::vector<Code> exit = {}) {
    IsAnyBundleStatusQueueConditionComponent condition;
    condition.State = state;
    condition.Status = std::move(status);
    condition.ExitStatus = std::move(exit);
    condition.GetDependencyBundles = IslanderBundles::Next;
    return condition;
}

void Fetch(double delay);
void RetryIfFailed(double delay) {
    Add("SilentBundleUpdateRetry", Always{[delay] {
            const auto bundles = QvAssetBundleService::Current();
            const auto is_there = [&](auto& uid) { return bundles->GetBundleStatus(uid) == Code::Loaded; };
            if (!bundles || std::ranges::all_of(IslanderBundles::Next(), is_there)) return;
            // The delay doubles each time, to save data: a bundle that is damaged on the server is downloaded
            // completely before the error is found.
            if (!InternetMonitorService::IsOffline()) return Fetch(std::max(kRetryDelay, 2 * delay));
            Add("BundleWaitingForConnection", Always{[] { Fetch(kRetryDelay); }},
                AutoCheckQueueConditionComponent(kCheckInterval),
                IsInternetConnectionChangedQueueConditionComponent(InternetConnectionState::Available));
        }},
        AutoCheckQueueConditionComponent(kCheckInterval), Any(true, {Code::ErrorLoading}, {Code::Loaded}));
}
void Fetch(double delay) {
    Add("SilentBundleUpdate", Always{[delay] {
            RetryIfFailed(delay);
            if (const auto bundles = QvAssetBundleService::Current()) bundles->LoadAll(IslanderBundles::Next());
        }},
        AutoCheckQueueConditionComponent(delay), NotAllThere(), Any(false, {Code::Loading, Code::LoadingStart}));
}
void FetchAfterEachIslander() {  // Each time an islander wakes, other bundles are needed.
    Add("NextSilentBundleUpdate", Always{[] {
            Fetch(1);
            FetchAfterEachIslander();
        }},
        ElapsedTimeQueueConditionComponent(1),
        IsWindowCloseTriggeredQueueConditionComponent({IslanderBundles::kChangeAfter}));
}
}  // namespace

void BundleDownloads::Queue() {
    Fetch(1);
    FetchAfterEachIslander();
}

void LocalAssetBundlesCacheInitComponent::Execute() {
    const auto bundles = New<QvAssetBundleManager>();
    QvAssetBundleService::SetManager(bundles);
    constexpr auto kVersion = "LocalBundlesCacheVersion";
    const std::string version = QvVersion::Get().CurrentVersion();
    // Remove bundles that another version of the game has downloaded: they may not fit this one.
    if (Preferences::Text(kVersion, "") != version) Bundles::DropAll();
    Preferences::Set(kVersion, version);
    std::vector<std::string> from_the_start;
    for (const auto& bundle : bundles->List())
        if (bundle.IsLocal && !bundle.ManualLoad) from_the_start.push_back(bundle.Uid);
    bundles->LoadAll(from_the_start, {this, [this] { Tween(this).Call([this] { Complete(); }); }});
}

void RemoteAssetBundlesCacheInitComponent::Execute() {
    constexpr double kMaxWait = 5;  // In seconds. Then the game starts without these bundles.
    const auto go_on = [this] {
        if (!IsCompleted()) Complete();
    };
    Tween(this).RealTime().Wait(kMaxWait).Call(go_on);
    bundles_ = IslanderBundles::Blocking();
    QvAssetBundleService::Current()->LoadAll(bundles_, {this, go_on});
}
auto RemoteAssetBundlesCacheInitComponent::Downloads() const -> std::optional<Megabytes> {
    const auto all = QvAssetBundleService::Current();
    const auto is_on_its_way = [&](auto& uid) { return all->GetBundleStatus(uid) == Code::Loading; };
    if (IsCompleted() || !all || std::ranges::none_of(bundles_, is_on_its_way)) return {};
    constexpr double kMegabyte = 1024 * 1024;
    Megabytes sum;
    for (const auto& uid : bundles_) {
        const auto download = all->DownloadOf(uid);
        if (download.TotalSize <= 0) continue;
        sum.Loaded += static_cast<double>(download.LoadedSize) / kMegabyte;
        sum.Total += static_cast<double>(download.TotalSize) / kMegabyte;
    }
    return sum.Total > 0 ? std::optional(sum) : std::nullopt;
}

void SilentLoadAssetBundlesInitComponent::Execute() {
    BundleDownloads::Queue();
    Complete();
}
