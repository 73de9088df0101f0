// The player's profile as the rest of the game sees it: one is current, it can be saved, and one of its fields is
// played.
#pragma once
#include "core/service.h"

class UserProfile;

enum class BackendUploadMode { NoUpload, SafeUpload, ForceUpload };

class IProfileManager : public Object {
public:
    virtual Handle<UserProfile> CurrentProfile() const = 0;
    virtual bool ReadOnly() const = 0;                              // then it is neither changed nor saved
    virtual void ToggleField(std::string_view field) = 0;           // "main", "event1" ...
    virtual void UploadCurrentProfile(BackendUploadMode mode) = 0;  // saves it first
};

class ProfileService : public QvService<IProfileManager> {};
