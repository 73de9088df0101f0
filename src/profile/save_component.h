// A part of the profile that copies the state of the running game into itself before it is written. It may do so only
// while AllowDataCollect() is on: before the board stands, and for the islands that aren't played, what was read is
// what is written. Features begin with saved_part.h.
#pragma once

class IProfileSaveComponent {
public:
    virtual ~IProfileSaveComponent() = default;
    virtual void Collect() {}  // called before each save while it is allowed
    bool AllowDataCollect() const { return allow_; }
    virtual void SetAllowDataCollect(bool allow) { allow_ = allow; }

private:
    bool allow_ = false;
};
