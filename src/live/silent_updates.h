// Content packages: newer versions of the game's tables, for example with other prices. They are downloaded while the
// player plays, and installed at the next start. If the player returns to the game after half an hour, the packages are
// installed at once, and the board is reloaded. If one download fails, all are dropped, and repeated at the next start.
//
// Even a valid table may crash or block the game. So new packages are on trial: once the game has read a table from a
// package, the start counts as failed until the board is loaded and played. After two failed starts in a row, all
// packages on trial are removed, and never downloaded again. A start doesn't count if the player leaves within the
// first seconds, or if it waits for a time server.
#pragma once
#include "core/async_init.h"
#include "live/prefs_files.h"
#include "live/server_configs.h"

class SilentUpdateManager : public Object {
public:
    static constexpr int TIME_BEFORE_APPLY = 1800;  // In seconds.

    // Calls back once: with true when all downloads have ended, even if some failed; with false if the server didn't
    // send the list of packages.
    void Init(Later<bool> on_init_complete);
    bool ApplyPendingPackages();  // Installs the downloaded packages. Returns true if there were any.
    // Call when the player returns to the game. If they were away for TIME_BEFORE_APPLY, installs the downloaded
    // packages and reloads the board, except during a video ad. `time_in_background`: in seconds.
    void ApplyPendingAndReloadScene(std::int64_t time_in_background);
    std::string ListPendingPackages() const { return List(false); }  // Their ids: "3, 4".
    std::string ListInstalledPackages() const { return List(true); }

    void OnBoardLoaded();     // Call when the board's scene starts.
    void OnStartSucceeded();  // Call when the loaded board is played: the start has succeeded, and the trial ends.
    void OnLeft();            // Call when the player leaves before OnStartSucceeded().
    void OnCameBack();
    void IgnoreThisStart();  // Call if the start waits for something else: it doesn't count as failed.

    // Returns the installed version of a table, such as "configs/market.data", or null if there is none. The first call
    // that finds a table begins the trial.
    std::optional<std::string> InstalledTable(const std::string& path);

private:
    // Identifies a package. The same id with another checksum is another package.
    struct Mark {
        int Id = 0;
        std::string Crc;
        void Describe(Members& m) { m("Id", Id)("Crc", Crc); }
        friend bool operator==(const Mark&, const Mark&) = default;
    };
    struct Trial {
        std::vector<Mark> Good, Refused;
        int FailedStarts = 0;  // In a row, including the current start until it succeeds.
        void Describe(Members& m) { m("Good", Good)("Refused", Refused)("Starts", FailedStarts); }
    };
    using Batch = AsyncTaskSeries<SilentUpdatePackage>;
    void Check();
    void DownloadZip(SilentUpdatePackage package, const Batch::Report& report);
    void OnZipsDownloaded(bool ok, const SilentUpdatePackages& successful, const SilentUpdatePackages& failed);
    void RegisterPendingPackage(const SilentUpdatePackage& package);
    void InstallPackage(SilentUpdatePackage& package);
    void RemovePackage(int id);
    SilentUpdatePackage* Find(int id);
    void RemoveForgotten();
    std::vector<Mark> OnTrial() const;  // Installed packages without a successful start so far.
    void BeginTrial();
    void RefuseBad();
    void Save();
    void SaveTrial();
    std::string List(bool installed) const;

    PrefsFileSystem files_{"SilentUpdates"};
    SilentUpdatePackages packages_;  // Sorted by id.
    Trial trial_;
    bool is_on_trial_ = false;  // True if this start counts as failed so far.
    bool was_left_ = false;     // True if the player left early: the trial goes on when they return.
    std::int64_t trial_start_ = 0;
    // Packages on trial when the board's scene started. Only these pass the trial if the start succeeds: others may
    // have been installed since.
    std::vector<Mark> used_;
    std::shared_ptr<Batch> batch_;  // The downloads of this run of the game.
    Later<bool> on_init_complete_;
};
class SilentUpdateService : public QvService<SilentUpdateManager> {};
