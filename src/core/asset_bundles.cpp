#include "core/asset_bundles.h"
#include <algorithm>
#include "core/addresses.h"
#include "core/data_mapper.h"
#include "engine/base/clock.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/draw/sprite_books.h"
#include "engine/draw/sprites.h"
#include "engine/system/bundles.h"
#include "engine/system/codecs.h"
#include "engine/system/http.h"
#include "engine/system/json_text.h"
#include "engine/system/main_thread.h"
#include "engine/system/plain_text.h"
#include "engine/system/resources.h"

using Result = BundleLoadingResultCode;
using Code = BundleStatusCode;

namespace {
std::string PicturesOf(std::string_view uid) { return "bundles/" + std::string(uid) + "/pictures"; }

void OpenPictures(std::string_view uid) {
    if (!SpriteBooks::IsAnyOpen()) return;
    if (const auto names = Resources::Find(PicturesOf(uid) + "/pictures.tsv")) Sprites::Load(names->parent_path());
}

// If a picture is needed before its bundle is loaded, for example in the Book of Things, opens all pictures of the
// bundle at once. This works only if the bundle came with the game.
const bool brings_pictures = [] {
    SpriteBooks::on_missing = [](std::string_view name) {
        static const auto list = QvAssetBundleManager::ReadList();
        for (const auto& bundle : list)
            if (std::ranges::any_of(bundle.Pictures, [&](auto& begin) { return name.starts_with(begin); }))
                return OpenPictures(bundle.Uid);
    };
    return true;
}();

Code StatusOf(const std::string& uid) {
    const auto bundles = QvAssetBundleService::Current();
    return bundles ? bundles->GetBundleStatus(uid) : Code::Loaded;
}
}  // namespace

void QvAssetBundleData::Describe(Members& m) {
    m("Uid", Uid)("HashVersion", HashVersion)("IsLocal", IsLocal)("IsDependsOnQuality", IsDependsOnQuality);
    m("RemotePath", RemotePath)("ManualLoad", ManualLoad)("Pictures", Pictures);
}
std::string QvAssetBundleData::Address() const {
    const auto paths = JsonText::Parse(RemotePath);
    if (!paths) return {};
    const std::string path = LooseJson::Text(LooseJson::Member(*paths, IsDependsOnQuality ? "fhd" : "DefaultPath"));
    if (!path.starts_with('/')) return path;
    return Addresses::Get().Bundles.empty() ? "" : Addresses::Get().Bundles + path;
}

std::vector<QvAssetBundleData> QvAssetBundleManager::ReadList() {
    const ResourceConfigDataMapper file("qv/assetbundles.data");
    if (!file.IsDataExists()) return {};
    auto list = file.LoadData<std::vector<QvAssetBundleData>>();
    if (!list) LogBook::Error(list.error());
    return list.value_or(std::vector<QvAssetBundleData>());
}
QvAssetBundleManager::QvAssetBundleManager(std::vector<QvAssetBundleData> list) : list_(std::move(list)) {}

const QvAssetBundleData* QvAssetBundleManager::GetBundleData(std::string_view uid) const {
    const auto at = std::ranges::find(list_, uid, &QvAssetBundleData::Uid);
    return at == list_.end() ? nullptr : &*at;
}
Code QvAssetBundleManager::GetBundleStatus(std::string_view uid) const {
    if (!GetBundleData(uid)) return Code::Loaded;
    const auto at = status_.find(uid);
    return at == status_.end() ? Code::NotLoaded : at->second;
}
bool QvAssetBundleManager::IsCached(std::string_view uid) const {
    const auto* bundle = GetBundleData(uid);
    return bundle && (bundle->IsLocal ? Bundles::IsOpen(bundle->Uid) : Bundles::Has(uid, bundle->HashVersion));
}

void QvAssetBundleManager::SetStatus(const std::string& uid, Code status) {
    status_[uid] = status;
    OnUpdateBundleStatusEvent();
}

void QvAssetBundleManager::Load(const std::string& uid, Done done) {
    auto& waiting = waiting_[uid];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return;  // If another callback is waiting, the bundle is already loading.
    SetStatus(uid, Code::LoadingStart);
    MainThread::Post([bundles = Handle(this), uid] {
        if (!bundles) return;
        const auto* bundle = bundles->GetBundleData(uid);
        if (!bundle) bundles->Finish(uid, Result::UnknownError, "unknown bundle");
        else if (bundle->IsLocal || bundles->IsCached(uid)) bundles->Open(*bundle);
        else bundles->Download(*bundle);
    });
}

void QvAssetBundleManager::LoadAll(std::vector<std::string> uids, Later<bool> done) {
    std::erase_if(uids, [&](auto& uid) { return GetBundleStatus(uid) == Code::Loaded; });
    Measure(uids, {this, [this, uids, done] { LoadNext(uids, done); }});
}
void QvAssetBundleManager::LoadNext(std::vector<std::string> uids, Later<bool> done) {
    std::erase_if(uids, [&](auto& uid) { return GetBundleStatus(uid) == Code::Loaded; });
    if (uids.empty()) return done(true);
    const std::string first = uids.front();
    uids.erase(uids.begin());
    Load(first, {this, [this, uids, done](Result result) {
                     if (uids.empty()) return done(result == Result::Ok);
                     LoadNext(uids, Always{[result, done](bool all) { done(all && result == Result::Ok); }});
                 }});
}

BundleDownload QvAssetBundleManager::DownloadOf(std::string_view uid) const {
    const auto at = downloads_.find(uid);
    return at == downloads_.end() ? BundleDownload() : at->second;
}
void QvAssetBundleManager::Measure(std::vector<std::string> uids, Later<> done) {
    std::erase_if(uids, [&](auto& uid) {
        const auto* bundle = GetBundleData(uid);
        return !bundle || bundle->IsLocal || IsCached(uid) || bundle->Address().empty() || DownloadOf(uid).TotalSize;
    });
    if (uids.empty()) return done();
    HttpRequest request{.url = GetBundleData(uids.front())->Address(), .method = "HEAD", .timeout = 10};
    Http::Send(std::move(request), {this, [this, uids, done](const HttpResponse& answer) {
                                        const auto size = ReadLong(answer.headers.Get("Content-Length")).value_or(0);
                                        downloads_[uids.front()].TotalSize =
                                            answer.Good() && size > 0 ? size : BundleDownload::kUnknown;
                                        Measure(uids, done);
                                    }});
}

void QvAssetBundleManager::Download(const QvAssetBundleData& bundle) {
    if (bundle.Address().empty()) return Finish(bundle.Uid, Result::UnknownError, "it has no download address");
    SetStatus(bundle.Uid, Code::Loading);
    Measure({bundle.Uid}, {this, [this, uid = bundle.Uid] { Fetch(uid); }});
}
// A download may take any time, but is aborted if no data arrives for a minute.
void QvAssetBundleManager::Fetch(const std::string& uid) {
    constexpr double kMaxSecondsWithoutData = 60;
    const auto size = DownloadOf(uid).TotalSize;
    if (size > 0 && static_cast<std::uint64_t>(size) > Bundles::FreeSpace())
        return Finish(uid, Result::NotEnoughFreeSpace, "not enough disk space");
    struct Wire {
        HttpCall call;
        double last_data_at = Clock::RealNow();
    };
    const auto wire = std::make_shared<Wire>();
    const auto end = [this, uid](const HttpResponse& answer) {
        constexpr int kTimeout = 408;
        if (answer.Good()) {
            downloads_[uid].LoadedSize = static_cast<std::int64_t>(answer.body.size());
            return Check(uid, answer.body);
        }
        if (answer.outcome == HttpResponse::Outcome::Aborted)
            return Finish(uid, Result::ConnectionProblem, "no data received for a minute", kTimeout);
        Finish(uid, answer.status ? Result::UnknownError : Result::ConnectionProblem, answer.error, answer.status);
    };
    const auto on_progress = [this, uid, wire](float, std::int64_t received) {
        auto& loaded = downloads_[uid].LoadedSize;
        if (std::exchange(loaded, received) != received) {
            wire->last_data_at = Clock::RealNow();
            SetStatus(uid, Code::Loading);
        } else if (Clock::RealNow() - wire->last_data_at > kMaxSecondsWithoutData) wire->call.Abort();
    };
    downloads_[uid].LoadedSize = 0;
    wire->call = Http::Send({.url = GetBundleData(uid)->Address()}, {this, end}, {this, on_progress});
}

void QvAssetBundleManager::Check(const std::string& uid, std::string archive) {
    const auto bytes = std::make_shared<const std::string>(std::move(archive));
    Background::Run([bytes] { return Codecs::Md5(*bytes); },
                    {this, [this, uid, bytes](const std::string& digest) {
                         const auto& bundle = *GetBundleData(uid);
                         if (digest != bundle.HashVersion)
                             return Finish(uid, Result::UnknownError, "the downloaded file has a wrong checksum");
                         Bundles::Keep(uid, digest, *bytes, {this, [this, uid](const ::Done& kept) {
                                                                 if (kept) Open(*GetBundleData(uid));
                                                                 else Finish(uid, Result::UnknownError, kept.error());
                                                             }});
                     }});
}

void QvAssetBundleManager::Open(const QvAssetBundleData& bundle) {
    if (!bundle.IsLocal) {
        Bundles::Open(bundle.Uid, bundle.HashVersion);
        Bundles::Drop(bundle.Uid, bundle.HashVersion);
    }
    if (!Bundles::IsOpen(bundle.Uid)) return Finish(bundle.Uid, Result::UnknownError, "its files are missing");
    OpenPictures(bundle.Uid);
    Finish(bundle.Uid, Result::Ok);
}

void QvAssetBundleManager::Finish(const std::string& uid, Result result, const std::string& error, int status) {
    if (result != Result::Ok) LogBook::Warning("bundle " + uid + ": " + error);
    auto& download = downloads_[uid];
    download.NetworkStatusCode = status;
    download.ErrorMessage = error;
    // Forget that the server didn't report the size, so that the next download asks again.
    if (download.TotalSize == BundleDownload::kUnknown) download.TotalSize = 0;
    const auto waiting = std::exchange(waiting_[uid], {});
    SetStatus(uid, result == Result::Ok ? Code::Loaded : Code::ErrorLoading);
    for (const auto& done : waiting) done(result);
}

void QvAssetBundleManager::UnloadCachedBundle(const std::string& uid) {
    const auto* bundle = GetBundleData(uid);
    if (!bundle) return;
    if (const auto names = Resources::Find(PicturesOf(uid) + "/pictures.tsv")) SpriteBooks::Close(names->parent_path());
    if (!bundle->IsLocal) Bundles::Close(uid);
    if (GetBundleStatus(uid) == Code::Loaded) SetStatus(uid, Code::NotLoaded);
}

bool IsSpecificBundlesCachedQueueConditionProcessorComponent::IsMet(
    const IsSpecificBundlesCachedQueueConditionComponent& condition) const {
    const auto bundles = QvAssetBundleService::Current();
    return std::ranges::any_of(condition.BundleUids,
                               [&](auto& uid) { return (bundles && bundles->IsCached(uid)) == condition.Status; });
}
void IsAnyBundleStatusQueueConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessorComponent::OnRegisterEntity(queue);
    if (const auto bundles = QvAssetBundleService::Current())
        bundles->OnUpdateBundleStatusEvent.Connect(this, [this] { InternalCheck(); });
}
bool IsAnyBundleStatusQueueConditionProcessorComponent::IsMet(
    const IsAnyBundleStatusQueueConditionComponent& condition) const {
    const auto uids = condition.GetDependencyBundles();
    const auto is = [&](const auto& codes) { return [&](auto& uid) { return Holds(codes, StatusOf(uid)); }; };
    if (std::ranges::any_of(uids, is(condition.Status))) return condition.State;
    const bool exit = !condition.ExitStatus.empty() && std::ranges::all_of(uids, is(condition.ExitStatus));
    return exit == condition.State;
}
void IsAllBundleStatusQueueConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessorComponent::OnRegisterEntity(queue);
    if (const auto bundles = QvAssetBundleService::Current())
        bundles->OnUpdateBundleStatusEvent.Connect(this, [this] { InternalCheck(); });
}
bool IsAllBundleStatusQueueConditionProcessorComponent::IsMet(
    const IsAllBundleStatusQueueConditionComponent& condition) const {
    const bool all = std::ranges::all_of(condition.GetDependencyBundles(),
                                         [&](auto& uid) { return Holds(condition.Status, StatusOf(uid)); });
    return all == condition.State;
}
