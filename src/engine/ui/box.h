// Boxes: the rectangles that windows are made of, and how they settle.
//
// A box hangs on its parent's by anchors. Its size is worked out when asked and never stale; where it stands, and what
// groups and fitters decide, comes with the settle pass: once a frame, before the ends of frame, or at once by
// SettleNow(). The pass goes only where something changed, and may be asked for as often as you like.
// A box moved by its object's position, as tweens do, stays where it was moved to.
#pragma once
#include "engine/scene/fields.h"

class Box;

struct Wish {                             // for a length
    float least = 0, best = 0, grow = 0;  // grow: its share of spare room
};

// A part with a say in its box's size, or in where the box's children stand. Call Join() in OnAttached.
class BoxPart {
public:
    virtual ~BoxPart() = default;
    virtual void Measure(int /*axis*/, Wish&) {}  // changes what its box wants; heights may ask for the width
    virtual void Resize(int /*axis*/) {}          // sets its own box's length
    virtual void Arrange(int /*axis*/) {}         // the box's length is known
    virtual void OnLook() {}                      // alpha, clip or material from above is another now
    virtual bool SpeaksLast() const { return false; }
    static void NeedsBox(const Behaviour& self);  // for OnRead: refuses templates where there is none

protected:
    friend class Box;
    void Join(const Behaviour& self);
};

class Box : public Behaviour {
public:
    static void Describe(Fields<Box>& f);

    Box* Parent() const { return Where()->Parent() ? Where()->Parent()->box : nullptr; }
    Box* Above() const;  // the nearest, also beyond objects that have none
    Vec2 Size() const;
    Rect Inside() const;  // around the pivot, which is its object's place
    Vec2 At() const;      // the pivot, from where the anchors hold it
    Vec2 Pivot() const { return pivot_; }
    void SetAt(Vec2 v);
    void SetSize(Vec2 v);
    void SetPivot(Vec2 v);
    void SetAnchors(Vec2 low, Vec2 high);  // parts of the parent's rectangle
    Rect Insets() const;                   // how far each edge stands inside the rectangle between the anchors
    void SetInsets(const Rect& r);
    Vec3 InWorld(Vec2 part) const;  // a point of it in the world: (0, 0) is the lower left, (1, 1) the upper right
    void SettleNow();               // with all below
    bool Settled() const { return !dirty_[0] && !dirty_[1]; }

    // What holds for it and all below. A lower one may cut itself off by `alone`.
    float Alpha() const { return alpha_; }
    void SetAlpha(float a);
    struct Fading {
        float own = 1;
        std::shared_ptr<const float> together;
    };
    Fading Faded() const;  // with the boxes above: by itself, and as one picture with others
    float SeenAlpha() const {
        const Fading f = Faded();
        return f.own * (f.together ? *f.together : 1);
    }
    bool Interactive() const;  // its own switch and those above
    bool interactive = true;   // off: touch parts stand still, and still keep touches from behind
    bool catches = true;       // off: touches pass through
    bool alone = false;        // those above have no say, their clips apart
    bool clips = false;        // what stands out is neither seen nor touched; set by template
    // What of the world is left by the boxes above that clip; `inside`: by itself as well.
    std::optional<Rect> Clip(bool inside = false) const;

    // For parts, inside the pass.
    const Wish& Wants(int axis);
    void Changed(int axis = -1);                   // settles again, and all above it
    void SetLength(int axis, float length);        // axis: 0 across, 1 up
    void Put(int axis, float from, float length);  // from the parent's left or lower edge
    template <class F>
    void EachPart(F f) const {
        for (auto& p : parts_)
            if (auto* part = p.Get()) f(*part);
    }

    static void SettleAll();           // the pass: all that changed, anywhere
    static std::vector<Box*> Roots();  // live boxes with none above

    void OnAttached() override;
    void OnEnabled() override;
    void OnDisabled() override { listed_ = false; }
    void OnChildrenChanged() override;
    void OnNewParent(Keep keep) override;
    void OnFieldsMoved() override;

private:
    friend class BoxPart;
    void Enlist();
    bool Stretched(int axis) const { return given_[axis] < 0 && low_[axis] != high_[axis]; }
    Vec2 Held() const;
    void Hang();
    void Settle(int axis);
    void Look();

    Vec2 low_{0.5F, 0.5F}, high_{0.5F, 0.5F}, pivot_{0.5F, 0.5F};
    Vec2 size_{100, 100};  // beyond the anchors
    Vec2 at_, put_;        // put_: the position that came of at_; moved since: that counts
    Vec2 given_{-1, -1};   // by a group: then it counts, the lower left holds the box, and size_ is what it wants
    float alpha_ = 1;
    mutable std::shared_ptr<float> together_;  // the same, for all that fades with it
    std::vector<Handle<BoxPart>> parts_;
    Wish wish_[2];
    bool measured_[2] = {}, dirty_[2] = {true, true};
    float laid_[2] = {-1, -1};
    bool listed_ = false;  // among the roots
};
