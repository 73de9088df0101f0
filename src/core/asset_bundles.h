// Content that isn't needed all the time stands in bundles (engine/system/bundles.h): the pictures of islanders and of
// the islands of events. qv/assetbundles.data lists them. Those that came with the game only have to be opened; a build
// that is to be small leaves them out and names an address. Whatever is wrong with one, the game goes on without it,
// and it is tried again.
//
//     bundles->Load("graphics_event1", {this, &Island::OnPictures});
#pragma once
#include <climits>
#include <functional>
#include <map>
#include "core/queue.h"
#include "core/record.h"

struct QvAssetBundleData {
    std::string Uid;
    std::string HashVersion;  // of the archive that is downloaded: its MD5
    bool IsLocal = true;      // came with the game
    bool IsDependsOnQuality = false;
    std::string RemotePath;             // {"DefaultPath": "/bundles/NAME.zip"}, or {"fhd": ...} where it has qualities
    bool ManualLoad = false;            // not from the start
    std::vector<std::string> Pictures;  // it has those whose names begin so
    void Describe(Members& m);
    std::string Address() const;  // empty: there is none
};

enum class BundleStatusCode { Undefined = -1, NotLoaded, Loading, Loaded, ErrorLoading, LoadingStart };
enum class BundleLoadingResultCode { Ok, ConnectionProblem, NotEnoughFreeSpace, UnknownError = INT_MAX };

struct BundleDownload {  // how far the latest one has come, and why it failed
    static constexpr std::int64_t kUnknown = -1;
    std::int64_t LoadedSize = 0, TotalSize = 0;  // bytes; kUnknown: the server doesn't say
    int NetworkStatusCode = 0;
    std::string ErrorMessage;
};

class QvAssetBundleManager : public Object {
public:
    using Done = Later<BundleLoadingResultCode>;
    explicit QvAssetBundleManager(std::vector<QvAssetBundleData> list = ReadList());
    static std::vector<QvAssetBundleData> ReadList();

    const std::vector<QvAssetBundleData>& List() const { return list_; }
    const QvAssetBundleData* GetBundleData(std::string_view uid) const;
    BundleStatusCode GetBundleStatus(std::string_view uid) const;  // what nobody knows counts as loaded
    bool IsCached(std::string_view uid) const;                     // is on this device
    BundleDownload DownloadOf(std::string_view uid) const;
    Signal<> OnUpdateBundleStatusEvent;

    void Load(const std::string& uid, Done done = {});  // once, however many ask
    // One after the other, once it is known how much there is to download. `done`: whether all of them are there.
    void LoadAll(std::vector<std::string> uids, Later<bool> done = {});
    void UnloadCachedBundle(const std::string& uid);  // what is still shown stays until it goes

private:
    void LoadNext(std::vector<std::string> uids, Later<bool> done);
    void Measure(std::vector<std::string> uids, Later<> done);  // what will be downloaded
    void Download(const QvAssetBundleData& bundle);
    void Fetch(const std::string& uid);
    void Check(const std::string& uid, std::string archive);
    void Open(const QvAssetBundleData& bundle);
    void Finish(const std::string& uid, BundleLoadingResultCode result, const std::string& error = {}, int status = 0);
    void SetStatus(const std::string& uid, BundleStatusCode status);
    std::vector<QvAssetBundleData> list_;
    std::map<std::string, BundleStatusCode, std::less<>> status_;
    std::map<std::string, BundleDownload, std::less<>> downloads_;
    std::map<std::string, std::vector<Done>> waiting_;
};
class QvAssetBundleService : public QvService<QvAssetBundleManager> {};

// ---- for queued actions

using BundleNames = std::function<std::vector<std::string>()>;  // asked for at each look

struct IsSpecificBundlesCachedQueueConditionComponent
    : QueueConditionComponent {  // one of them is on the device, or not
    bool Status = false;
    std::vector<std::string> BundleUids;
};
struct IsAnyBundleStatusQueueConditionComponent : QueueConditionComponent {
    bool State = true;
    std::vector<BundleStatusCode> Status;      // one of them is so ...
    std::vector<BundleStatusCode> ExitStatus;  // ... or all are so
    BundleNames GetDependencyBundles;
};
struct IsAllBundleStatusQueueConditionComponent : QueueConditionComponent {
    bool State = true;
    std::vector<BundleStatusCode> Status;
    BundleNames GetDependencyBundles;
};

class IsSpecificBundlesCachedQueueConditionProcessorComponent
    : public ConditionProcessor<IsSpecificBundlesCachedQueueConditionComponent, ConditionProcessorSystemComponent> {
    bool IsMet(const IsSpecificBundlesCachedQueueConditionComponent& condition) const override;
};
class IsAnyBundleStatusQueueConditionProcessorComponent
    : public ConditionProcessor<IsAnyBundleStatusQueueConditionComponent> {
    void OnRegisterEntity(ECSEntity& queue) override;
    bool IsMet(const IsAnyBundleStatusQueueConditionComponent& condition) const override;
};
class IsAllBundleStatusQueueConditionProcessorComponent
    : public ConditionProcessor<IsAllBundleStatusQueueConditionComponent> {
    void OnRegisterEntity(ECSEntity& queue) override;
    bool IsMet(const IsAllBundleStatusQueueConditionComponent& condition) const override;
};
