// Some changes that belong together come one after the other: a fog is paid for, and lifts a second later. A component
// of the board or of the game data that does so says when it is half-way. Then the game puts off saving by itself, for
// some ten seconds at most; who leaves it can't wait, and all that is half done is finished at once.
#pragma once

class IHalfDone {
public:
    virtual ~IHalfDone() = default;
    virtual bool IsHalfDone() const = 0;
    virtual void Finish() = 0;  // in this call, or with the next board step
};
