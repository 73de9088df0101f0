// Owns one profile, and saves it to the place that it was loaded from. A save begins only when the previous one is
// complete.
#pragma once
#include <future>
#include "core/unsaved.h"
#include "profile/profile_data_mapper.h"
#include "profile/profile_error.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

// What to do if parts of a profile can't be read. Unreadable islands or balances are always an error.
enum class Unreadable { IsAnError, LeaveOut };
// Reads a profile and migrates it to the current version. Returns a complete profile or an error, whatever the bytes
// contain. `stored`: receives the header as it was saved.
tl::expected<std::shared_ptr<UserProfile>, ProfileError> ReadProfile(std::string_view bson,
                                                                     Unreadable parts = Unreadable::IsAnError,
                                                                     ProfileHeader* stored = nullptr);

class ProfileManager : public IProfileManager {
public:
    ProfileManager(std::shared_ptr<IProfileDataMapper> data, std::shared_ptr<UserProfile> profile)
        : data_(std::move(data)), profile_(std::move(profile)) {}

    Handle<UserProfile> CurrentProfile() const override { return profile_; }
    bool ReadOnly() const override { return read_only_ || hold_.use_count() > 1; }
    void SetReadOnly() override { read_only_ = true; }
    std::shared_ptr<void> HoldSaving() override { return hold_; }
    bool AnythingToSave() override;
    void SaveInBackground() override;
    void FinishSaving() override;
    void TellNotSaved() override;
    void TellBeganAnew() override;
    void ToggleField(std::string_view field) override { profile_->ToggleField(field); }
    void UploadCurrentProfile(BackendUploadMode mode, Later<std::string> on_done = {}) override;

    // Saves the profile to `data`, with the next version number. Returns the written bytes, or an error message.
    tl::expected<std::string, std::string> Save(IProfileDataMapper& data);

    // Call if this new game has replaced an unreadable save: TellBeganAnew() then tells the player.
    void SetBeganAnew() { began_anew_ = true; }
    // Call to stop uploads of this profile, because the server's copy may be better.
    void SetKeepFromCloud() { keep_from_cloud_ = true; }

private:
    // Collects the state of the game and returns the whole profile as BSON. Throws if a component can't be saved.
    std::string Encode();
    void OnSaved(const std::string& error);  // Empty on success.
    std::shared_ptr<IProfileDataMapper> data_;
    std::shared_ptr<UserProfile> profile_;
    bool read_only_ = false, keep_from_cloud_ = false, began_anew_ = false;
    // Saving is on hold while there are copies of this pointer.
    std::shared_ptr<void> hold_ = std::make_shared<char>();
    int failures_ = 0;   // Failed saves in a row.
    bool told_ = false;  // True if the player has been told that saving fails.
    std::future<Done> saving_;
    // Values of ChangeCount() at the last successful save, and at the save that is running.
    std::int64_t saved_ = ChangeCount(), in_this_save_ = 0;
};
