// Content packages: design tables that changed since the game was built, such as prices. They are fetched while the
// player plays, wait, and take the place of those that came with the game at its next start, or when she comes back
// after half an hour; then the board is loaded anew. She sees nothing else of it. What is no good on the way here is
// not taken, and fetched again at the next start.
//
// A table may be whole and still end the game, or hold it up for ever. So it is noted before the first one is read, and
// after two starts in a row that didn't come to their end from there all that are newer than the last good start go,
// for good. A start that she leaves in its first seconds says nothing about them, nor does one that never came so far,
// or that waits for the time: texts are read before.
#pragma once
#include "core/async_init.h"
#include "live/prefs_files.h"
#include "live/server_configs.h"

class SilentUpdateManager : public Object {
public:
    static constexpr int TIME_BEFORE_APPLY = 1800;  // seconds

    // Answers once, when it is known what to fetch and that has been tried; false: the server doesn't say.
    void Init(Later<bool> on_init_complete);
    bool ApplyPendingPackages();  // true: some waited
    void ApplyPendingAndReloadScene(std::int64_t time_in_background);
    std::string ListPendingPackages() const { return List(false); }  // their numbers: "3, 4"
    std::string ListInstalledPackages() const { return List(true); }

    void OnBoardLoaded();  // with all packages that are installed now
    void OnPlayed();       // it came to its end: they are good
    void OnLeft();         // before that
    void OnCameBack();
    void Excuse();  // this start: it waits for something else

    // Instead of the table that the game came with, as "configs/market.data". With the first one the trial begins.
    std::optional<std::string> InstalledTable(const std::string& path);

private:
    struct Mark {  // the same number with other bytes is another package
        int Id = 0;
        std::string Crc;
        void Describe(Members& m) { m("Id", Id)("Crc", Crc); }
        friend bool operator==(const Mark&, const Mark&) = default;
    };
    struct Trial {
        std::vector<Mark> Good, Refused;
        int Starts = 0;  // with others, one after the other, that didn't come to their end
        void Describe(Members& m) { m("Good", Good)("Refused", Refused)("Starts", Starts); }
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
    std::vector<Mark> OnTrial() const;  // installed, and in no good start yet
    void BeginTrial();
    void RefuseBad();
    void Save();
    void SaveTrial();
    std::string List(bool installed) const;

    PrefsFileSystem files_{"SilentUpdates"};
    SilentUpdatePackages packages_;  // by their numbers
    Trial trial_;
    bool is_on_trial_ = false;  // this start is counted
    bool was_left_ = false;     // and was, until she left
    std::int64_t counts_since_ = 0;
    std::vector<Mark> used_;        // on trial on this board: others may have come since
    std::shared_ptr<Batch> batch_;  // one a run of the game
    Later<bool> on_init_complete_;
};
class SilentUpdateService : public QvService<SilentUpdateManager> {};
