// Asset bundles: content that isn't needed all the time, such as the pictures of islanders and of event islands. The
// table qv/assetbundles.data lists them. Bundles that come with the game only have to be opened; a small build can
// leave them out and name a download address instead. If a bundle can't be loaded, the game continues without it and
// tries again later.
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
    std::string HashVersion;  // MD5 of the archive to download.
    bool IsLocal = true;      // True if the bundle comes with the game, so that no download is needed.
    bool IsDependsOnQuality = false;
    // JSON with the path on the server: {"DefaultPath": "/bundles/NAME.zip"}. If IsDependsOnQuality is true, the key is
    // "fhd" instead of "DefaultPath".
    std::string RemotePath;
    bool ManualLoad = false;            // True if the bundle isn't loaded at the start of the game.
    std::vector<std::string> Pictures;  // The bundle has all pictures whose names begin with one of these.
    void Describe(Members& m);
    std::string Address() const;  // The full address for the download. Empty if there is none.
};

enum class BundleStatusCode { Undefined = -1, NotLoaded, Loading, Loaded, ErrorLoading, LoadingStart };
enum class BundleLoadingResultCode { Ok, ConnectionProblem, NotEnoughFreeSpace, UnknownError = INT_MAX };

// Progress and error of the latest download.
struct BundleDownload {
    static constexpr std::int64_t kUnknown = -1;
    std::int64_t LoadedSize = 0, TotalSize = 0;  // In bytes. kUnknown: the server doesn't report the size.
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
    BundleStatusCode GetBundleStatus(std::string_view uid) const;  // Returns Loaded if the list has no such bundle.
    bool IsCached(std::string_view uid) const;                     // True if the bundle is on this device.
    BundleDownload DownloadOf(std::string_view uid) const;
    Signal<> OnUpdateBundleStatusEvent;

    // Loads a bundle, then calls `done`. If the bundle is being loaded already, only adds the callback.
    void Load(const std::string& uid, Done done = {});
    // Loads the bundles one after another. First asks the server for the sizes of all downloads. `done`: true if all
    // bundles are loaded.
    void LoadAll(std::vector<std::string> uids, Later<bool> done = {});
    // Frees the pictures of a bundle, except those that are still shown.
    void UnloadCachedBundle(const std::string& uid);

private:
    void LoadNext(std::vector<std::string> uids, Later<bool> done);
    void Measure(std::vector<std::string> uids, Later<> done);  // Requests the sizes of the downloads.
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

// Conditions for queued actions (core/queue.h).

// Returns the ids of the bundles that a condition is about. Called whenever the condition is checked.
using BundleNames = std::function<std::vector<std::string>()>;

// Met if at least one of the bundles is on the device. If `Status` is false: met if at least one is missing.
struct IsSpecificBundlesCachedQueueConditionComponent : QueueConditionComponent {
    bool Status = false;
    std::vector<std::string> BundleUids;
};
// Met if at least one bundle has a status from `Status`, or if all bundles have a status from `ExitStatus`.
// If `State` is false, the condition is reversed: met if neither is the case.
struct IsAnyBundleStatusQueueConditionComponent : QueueConditionComponent {
    bool State = true;
    std::vector<BundleStatusCode> Status;
    std::vector<BundleStatusCode> ExitStatus;
    BundleNames GetDependencyBundles;
};
// Met if all bundles have a status from `Status`.
// If `State` is false, the condition is reversed: met if at least one bundle has another status.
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
