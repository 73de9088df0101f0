// A part of the profile that copies the state of the running game into itself whenever it is written.
// It may do so only while AllowDataCollect() is on: before the board stands, and for the islands that aren't played,
// what was read is what is written.
#pragma once

class IProfileSaveComponent {
public:
    virtual ~IProfileSaveComponent() = default;
    bool AllowDataCollect() const { return allow_; }
    virtual void SetAllowDataCollect(bool allow) { allow_ = allow; }

private:
    bool allow_ = false;
};
