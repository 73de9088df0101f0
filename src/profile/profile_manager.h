// Owns one profile and writes it where it was read from. Whatever is written is complete before the next save begins.
#pragma once
#include <future>
#include "core/unsaved.h"
#include "profile/profile_data_mapper.h"
#include "profile/profile_error.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

// A profile from its bytes, brought to today's form. Whatever the bytes are, the answer is a whole profile or an error.
// `stored` gets its header as it was saved.
enum class Unreadable { IsAnError, LeaveOut };  // parts that can't be read; without islands and balances it always is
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
    void SaveMeanwhile() override;
    void FinishSaving() override;
    void TellNotSaved() override;
    void TellBeganAnew() override;
    void ToggleField(std::string_view field) override { profile_->ToggleField(field); }
    void UploadCurrentProfile(BackendUploadMode mode, Later<std::string> on_done = {}) override;

    // Writes it to `data` as the next version of itself and answers the bytes, or why nothing was written.
    tl::expected<std::string, std::string> Save(IProfileDataMapper& data);

    void SetBeganAnew() { began_anew_ = true; }           // in place of a save that can't be read
    void SetKeepFromCloud() { keep_from_cloud_ = true; }  // what is there may be better than this profile

private:
    std::string Encode();                 // throws when a component can't be written
    void Note(const std::string& error);  // how a save went
    std::shared_ptr<IProfileDataMapper> data_;
    std::shared_ptr<UserProfile> profile_;
    bool read_only_ = false, keep_from_cloud_ = false, began_anew_ = false;
    std::shared_ptr<void> hold_ = std::make_shared<char>();
    int failures_ = 0;   // one after the other
    bool told_ = false;  // the player knows of them
    std::future<Done> saving_;
    std::int64_t saved_ = ChangesToSave(), in_this_save_ = 0;  // the changes that are on disk, and on their way there
};
