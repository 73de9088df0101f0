// Base class for parts of the profile that copy the state of the running game before each save. They do so only while
// AllowDataCollect() is true. Before the board is loaded, and for islands that aren't played, the loaded data is saved
// unchanged. For new features, begin with saved_part.h.
#pragma once

class IProfileSaveComponent {
public:
    virtual ~IProfileSaveComponent() = default;
    virtual void Collect() {}  // Called before each save while AllowDataCollect() is true.
    bool AllowDataCollect() const { return allow_; }
    virtual void SetAllowDataCollect(bool allow) { allow_ = allow; }

private:
    bool allow_ = false;
};
