// Box: the rectangle of an object in a window or panel, and the layout of these rectangles.
//
// Anchors attach a box to the box of its parent. Size() is computed when it is called. The layout pass updates the
// rest: positions, and what groups and other layout parts decide. It runs in each frame before drawing, or at once by
// LayOutNow(), and visits only boxes that have changed. If code moves the object of a box, as tweens do, the box stays
// where it was moved to.
#pragma once
#include "engine/scene/fields.h"

class Box;

// Wanted width or height of a box: `best`, or down to `least` if space is short. `grow`: the box's weight when its
// group shares out spare space.
struct SizeHint {
    float least = 0, best = 0, grow = 0;
};

// Base class of behaviours that belong to a box: they change its size, place its child boxes or draw in it. Call Join()
// in OnAttached().
class BoxPart {
public:
    virtual ~BoxPart() = default;
    virtual void Measure(int /*axis*/, SizeHint&) {}  // Changes the wanted length. Heights may depend on Size().x.
    virtual void Resize(int /*axis*/) {}              // Sets the length of the part's own box.
    virtual void Arrange(int /*axis*/) {}  // Called when the length is known. Groups place their children here.
    virtual void OnAppearanceChanged() {}  // Called after a change of alpha or clipping in the box or a parent.
    // True: runs after the other parts of the box, and can replace the size that they want.
    virtual bool RunsLast() const { return false; }
    static void NeedsBox(const Behaviour& self);  // Call in OnRead(): throws if the object has no box.

protected:
    friend class Box;
    void Join(const Behaviour& self);
};

class Box : public Behaviour {
public:
    static void Describe(Fields<Box>& f);

    Box* Parent() const { return Owner()->Parent() ? Owner()->Parent()->box : nullptr; }
    Box* Above() const;  // The nearest box among the parents. Skips objects without a box. Null if none.
    Vec2 Size() const;
    Rect Inside() const;  // In local coordinates: the pivot is at (0, 0).
    Vec2 At() const;      // Position of the pivot, relative to the anchors.
    Vec2 Pivot() const { return pivot_; }
    void SetAt(Vec2 v);
    void SetSize(Vec2 v);
    void SetPivot(Vec2 v);
    void SetAnchors(Vec2 low, Vec2 high);  // The anchor rectangle, in fractions of the parent's box.
    Rect Insets() const;                   // How far each edge is inside the anchor rectangle.
    void SetInsets(const Rect& r);
    // World position of a point of the box. `part`: (0, 0) is the lower left corner, (1, 1) the upper right one.
    Vec3 InWorld(Vec2 part) const;
    void LayOutNow();  // Lays out this box and everything inside it now.
    bool IsLaidOut() const { return !dirty_[0] && !dirty_[1]; }

    // These settings also apply to all boxes inside this one.
    float Alpha() const { return alpha_; }
    void SetAlpha(float a);
    struct Fading {
        float own = 1;
        std::shared_ptr<const float> together;
    };
    // The alpha of this box and all its parents, as two factors. `own` applies to each graphic by itself. `together`
    // applies to all graphics that share it, as if they were one picture: covered parts don't show through. `together`
    // is null if no box is half transparent.
    Fading Faded() const;
    float SeenAlpha() const {
        const Fading f = Faded();
        return f.own * (f.together ? *f.together : 1);
    }
    bool Interactive() const;  // True if this box and all its parents are `interactive`.
    bool interactive = true;   // False: touch parts don't react, but still block touches.
    bool catches = true;       // False: touches pass through to what is behind.
    bool alone = false;        // True: ignores these settings of its parents, except for `clips`.
    bool clips = false;        // True: nothing is visible or can be touched outside the box. Only set in templates.
    // The part of the world that parents with `clips` leave visible. Null: everything. `inside`: the box's own clipping
    // counts, too.
    std::optional<Rect> Clip(bool inside = false) const;

    // Used by layout parts.
    const SizeHint& Wants(int axis);
    void Changed(int axis = -1);                   // Marks this box and its parents for the layout pass. -1: both axes.
    void SetLength(int axis, float length);        // `axis`: 0 is the width, 1 the height.
    void Put(int axis, float from, float length);  // `from`: distance from the parent's left or lower edge.
    template <class F>
    void EachPart(F f) const {
        for (auto& p : parts_)
            if (auto* part = p.Get()) f(*part);
    }

    static void LayOutAll();           // The layout pass, for all boxes that have changed.
    static std::vector<Box*> Roots();  // Active boxes that aren't inside another box.

    void OnAttached() override;
    void OnEnabled() override;
    void OnDisabled() override { listed_ = false; }
    void OnChildrenChanged() override;
    void OnNewParent(Keep keep) override;
    void OnFieldsAnimated() override;

private:
    friend class BoxPart;
    void Enlist();
    bool Stretched(int axis) const { return group_size_[axis] < 0 && low_[axis] != high_[axis]; }
    Vec2 AnchorPoint() const;
    void UpdatePosition();
    void LayOutAxis(int axis);
    void NotifyLook();

    Vec2 low_{0.5F, 0.5F}, high_{0.5F, 0.5F}, pivot_{0.5F, 0.5F};
    Vec2 size_{100, 100};  // Added to the size of the anchor rectangle.
    // `last_position_`: where the box last put its object. If the object is elsewhere now, code has moved it.
    Vec2 at_, last_position_;
    // Size that the parent's group has set; -1: none. While set, the box is attached to the parent's lower left corner,
    // and `size_` is only the wanted size.
    Vec2 group_size_{-1, -1};
    float alpha_ = 1;
    mutable std::shared_ptr<float> together_;  // Copy of `alpha_`, shared by all graphics that fade together.
    std::vector<Handle<BoxPart>> parts_;
    SizeHint wish_[2];
    bool measured_[2] = {}, dirty_[2] = {true, true};
    float last_length_[2] = {-1, -1};
    bool listed_ = false;  // True if this box is in the list `roots` in box.cpp, so that it isn't added twice.
};
