// Different pictures for the body of a piece, listed in its template. The view of the piece calls Init() to choose one.
#pragma once
#include "engine/draw/renderers.h"

struct Skin {
    int Weight = 1;    // Relative probability, for RandomPieceSkin.
    std::string Name;  // Name of the sprite.
    Vec2 Offset;       // Position of the sprite, relative to the piece.
    static void Describe(Fields<Skin>& f);
};

class PieceSkin : public Behaviour {
public:
    static void Describe(Fields<PieceSkin>& f);
    virtual void Init(int value) { Show(value); }
    virtual void UpdateView() {}  // Updates the picture. Call after each step of work.
    void OnReturned() override;   // Restores the template's picture, because the next piece may not call Init().

protected:
    void Show(int index);  // Shows the nearest picture if `index` is out of range.
    const std::vector<Skin>& Skins() const { return skins_; }

private:
    void Put(const Skin& skin);
    Handle<SpriteRenderer> image_;
    std::vector<Skin> skins_;
    std::optional<Skin> own_;  // The template's own picture. Empty until Show().
};

class OrdinalPieceSkin : public PieceSkin {  // Shows the picture for the number of remaining steps.
public:
    static void Describe(Fields<OrdinalPieceSkin>&) {}
    void Init(int value) override { Show(index_ = value - 1); }
    void UpdateView() override { Show(index_ = std::max(0, index_ - 1)); }

private:
    int index_ = 0;
};

class RandomPieceSkin : public PieceSkin {  // Init() chooses a picture at random.
public:
    static void Describe(Fields<RandomPieceSkin>&) {}
    void Init(int value) override;
    // Returns an index of Skins(). `draw`: a random number from 0 to the sum of all weights.
    int Choose(int draw) const;
};
