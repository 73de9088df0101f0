// Layout parts: groups that place the child boxes of their box, and parts that set the size of their box.
//
// Groups place the children in order, from the upper left, and leave out those that are switched off. The wanted size
// of a child comes from its label, its own group or its Wants part; a plain box wants to keep its size. After changing
// a field at runtime, call Changed().
#pragma once
#include "engine/ui/box.h"

class LayoutPart : public Behaviour, public BoxPart {
public:
    void OnAttached() override { Join(*this); }
    void OnRead() override { NeedsBox(*this); }
    void OnEnabled() override { Changed(); }
    void OnDisabled() override { Changed(); }
    void Changed() {
        if (Owner()->box) Owner()->box->Changed();
    }

protected:
    Box& Mine() const { return *Owner()->box; }
};

class Group : public LayoutPart {
public:
    float left = 0, right = 0, top = 0, bottom = 0;  // Padding.
    Vec2 gap;
    Vec2 align{0.5F, 0.5F};  // Position of the children in spare space. (0, 1) is the upper left.
protected:
    float Before(int axis) const { return axis == 0 ? left : bottom; }
    float Padding(int axis) const { return axis == 0 ? left + right : top + bottom; }
    template <class F>
    void Children(F f) {
        for (auto& c : Owner()->Children())
            if (c->box && c->IsOn()) f(*c->box);
    }
    template <class T>
    static Fields<T>& DescribeGroup(Fields<T>& f);
};

class Line : public Group {
public:
    explicit Line(int along) : along_(along) {}
    void Measure(int axis, SizeHint& w) override;
    void Arrange(int axis) override;
    bool stretch = false;  // Children fill the whole width of a column or height of a row.
private:
    int along_;
};
class Row : public Line {
public:
    Row() : Line(0) {}
    static void Describe(Fields<Row>& f);
};
class Column : public Line {
public:
    Column() : Line(1) {}
    static void Describe(Fields<Column>& f);
};

class Grid : public Group {
public:
    static void Describe(Fields<Grid>& f);
    void Measure(int axis, SizeHint& w) override;
    void Arrange(int axis) override;
    int columns = 0;  // 0: as many as fit.
    Vec2 cell{100, 100};

private:
    int Across() const;
};

// Sets the size that its box wants. Values below 0 change nothing.
class Wants : public LayoutPart {
public:
    static void Describe(Fields<Wants>& f);
    void Measure(int axis, SizeHint& w) override;
    bool RunsLast() const override { return true; }
    Vec2 least{-1, -1}, best{-1, -1}, grow{-1, -1};
};

// Gives its box the size that the content wants.
class FitContent : public LayoutPart {
public:
    static void Describe(Fields<FitContent>& f);
    void Resize(int axis) override;
    bool width = true, height = true;
    Vec2 most;           // Maximum size; 0: no limit.
    bool fills = false;  // True: at least as large as the parent.
};

// Makes its box cover the whole parent, with a fixed ratio of width to height.
class CoverParent : public LayoutPart {
public:
    static void Describe(Fields<CoverParent>& f);
    void Resize(int axis) override;
    float ratio = 1;
};
