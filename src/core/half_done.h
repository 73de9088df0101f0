// For changes that mustn't be saved halfway. For example, when the player pays for clearing a fog, the fog disappears a
// second later. Implement IHalfDone in a component of the board or of the game data. While IsHalfDone() returns true,
// automatic saves wait, but only for about ten seconds. When the player leaves the game, Finish() is called before
// saving.
#pragma once

class IHalfDone {
public:
    virtual ~IHalfDone() = default;
    virtual bool IsHalfDone() const = 0;
    virtual void Finish() = 0;  // Completes the change, at once or in the next board step.
};
