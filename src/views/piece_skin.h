// Other looks of a piece's body. A template lists them in their order; the piece's view chooses and steps.
#pragma once
#include "engine/draw/renderers.h"

struct Skin {
    int Weight = 1;    // its chance, where chance decides
    std::string Name;  // the picture
    Vec2 Offset;       // where that lies
    static void Describe(Fields<Skin>& f);
};

class PieceSkin : public Behaviour {
public:
    static void Describe(Fields<PieceSkin>& f);
    virtual void Init(int value) { Show(value); }
    virtual void UpdateView() {}  // a step of work is done
    void OnReturned() override;   // whoever is shown next may choose none

protected:
    void Show(int index);  // the nearest one that there is
    const std::vector<Skin>& Skins() const { return skins_; }

private:
    void Put(const Skin& skin);
    Handle<SpriteRenderer> image_;
    std::vector<Skin> skins_;
    std::optional<Skin> own_;  // as its template has it, once another is shown
};

class OrdinalPieceSkin : public PieceSkin {  // one for each step that is left
public:
    static void Describe(Fields<OrdinalPieceSkin>&) {}
    void Init(int value) override { Show(index_ = value - 1); }
    void UpdateView() override { Show(index_ = std::max(0, index_ - 1)); }

private:
    int index_ = 0;
};

class RandomPieceSkin : public PieceSkin {  // any of them, for as long as the piece is seen
public:
    static void Describe(Fields<RandomPieceSkin>&) {}
    void Init(int value) override;
    int Choose(int draw) const;  // from 0 to the sum of all weights
};
