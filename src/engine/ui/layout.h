// Parts that lay out: groups that place their box's children, and parts that give a box its size.
// In a group shown children stand in order, from the upper left. What a child wants is what it says by its text, its
// own group or its Wants; a plain box wants the size that it has. After changing a field of a live part call Changed().
#pragma once
#include "engine/ui/box.h"

class LayoutPart : public Behaviour, public BoxPart {
public:
    void OnAttached() override { Join(*this); }
    void OnRead() override { NeedsBox(*this); }
    void OnEnabled() override { Changed(); }
    void OnDisabled() override { Changed(); }
    void Changed() {
        if (Where()->box) Where()->box->Changed();
    }

protected:
    Box& Mine() const { return *Where()->box; }
};

class Group : public LayoutPart {
public:
    float left = 0, right = 0, top = 0, bottom = 0;  // padding
    Vec2 gap;
    Vec2 align{0.5F, 0.5F};  // where spare room leaves the children; (0, 1) is the upper left
protected:
    float Before(int axis) const { return axis == 0 ? left : bottom; }
    float Padding(int axis) const { return axis == 0 ? left + right : top + bottom; }
    template <class F>
    void Children(F f) {
        for (auto& c : Where()->Children())
            if (c->box && c->IsOn()) f(*c->box);
    }
    template <class T>
    static Fields<T>& DescribeGroup(Fields<T>& f);
};

class Line : public Group {
public:
    explicit Line(int along) : along_(along) {}
    void Measure(int axis, Wish& w) override;
    void Arrange(int axis) override;
    bool stretch = false;  // children take the whole breadth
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
    void Measure(int axis, Wish& w) override;
    void Arrange(int axis) override;
    int columns = 0;  // 0: as many as fit
    Vec2 cell{100, 100};

private:
    int Across() const;
};

class Wants : public LayoutPart {  // says or replaces what its box wants; below 0: leaves it
public:
    static void Describe(Fields<Wants>& f);
    void Measure(int axis, Wish& w) override;
    bool SpeaksLast() const override { return true; }
    Vec2 least{-1, -1}, best{-1, -1}, grow{-1, -1};
};

class FitContent : public LayoutPart {  // its box takes the size that it wants
public:
    static void Describe(Fields<FitContent>& f);
    void Resize(int axis) override;
    bool width = true, height = true;
    Vec2 most;           // never larger than this; 0: no limit
    bool fills = false;  // never smaller than its parent
};

class CoverParent : public LayoutPart {  // its box covers the parent and keeps its ratio
public:
    static void Describe(Fields<CoverParent>& f);
    void Resize(int axis) override;
    float ratio = 1;
};
