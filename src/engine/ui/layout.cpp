#include "engine/ui/layout.h"

static const InTemplates<Row> row("Row");
static const InTemplates<Column> column("Column");
static const InTemplates<Grid> grid("Grid");
static const InTemplates<Wants> wants("Wants");
static const InTemplates<FitContent> fit_content("FitContent");
static const InTemplates<CoverParent> cover_parent("CoverParent");

template <class T>
Fields<T>& Group::DescribeGroup(Fields<T>& f) {
    return f.Field("left", &T::left)
        .Field("right", &T::right)
        .Field("top", &T::top)
        .Field("bottom", &T::bottom)
        .Field("gap", &T::gap)
        .Field("align", &T::align);
}
void Row::Describe(Fields<Row>& f) { DescribeGroup(f).Field("stretch", &Row::stretch); }
void Column::Describe(Fields<Column>& f) { DescribeGroup(f).Field("stretch", &Column::stretch); }
void Grid::Describe(Fields<Grid>& f) { DescribeGroup(f).Field("columns", &Grid::columns).Field("cell", &Grid::cell); }
void Wants::Describe(Fields<Wants>& f) {
    f.Field("least", &Wants::least).Field("best", &Wants::best).Field("grow", &Wants::grow);
}
void FitContent::Describe(Fields<FitContent>& f) {
    f.Field("width", &FitContent::width)
        .Field("height", &FitContent::height)
        .Field("most", &FitContent::most)
        .Field("fills", &FitContent::fills);
}
void CoverParent::Describe(Fields<CoverParent>& f) { f.Field("ratio", &CoverParent::ratio); }

void Line::Measure(int axis, SizeHint& w) {
    SizeHint all;
    int n = 0;
    Children([&](Box& c) {
        const SizeHint& one = c.Wants(axis);
        if (axis == along_) all = {all.least + one.least, all.best + one.best, 0};
        else all = {std::max(all.least, one.least), std::max(all.best, one.best), 0};
        ++n;
    });
    const float gaps = axis == along_ ? static_cast<float>(std::max(0, n - 1)) * gap[axis] : 0;
    const float fixed = Padding(axis) + gaps;
    w = {all.least + fixed, all.best + fixed, 0};
}
void Line::Arrange(int axis) {
    const float room = Mine().Size()[axis] - Padding(axis);
    if (axis != along_) {
        Children([&](Box& c) {
            const float length = stretch ? room : c.Wants(axis).best;
            c.Put(axis, Before(axis) + (room - length) * align[axis], length);
        });
        return;
    }
    SizeHint all;
    int n = 0;
    Children([&](Box& c) {
        const SizeHint& w = c.Wants(axis);
        all = {all.least + w.least, all.best + w.best, all.grow + w.grow};
        ++n;
    });
    // If there is too little space, children shrink towards `least`. Spare space goes to children with `grow`. If no
    // child has `grow`, `align` decides on which side the space stays.
    float spare = room - all.best - static_cast<float>(std::max(0, n - 1)) * gap[axis];
    const float shrink = spare < 0 && all.best > all.least ? std::min(1.0F, -spare / (all.best - all.least)) : 0;
    const float grow = spare > 0 && all.grow > 0 ? spare / all.grow : 0;
    if (grow > 0 || shrink > 0) spare = 0;
    const float way = axis == 0 ? 1.0F : -1.0F;
    float at = axis == 0 ? left + spare * align.x : Mine().Size().y - top - spare * (1 - align.y);
    Children([&](Box& c) {
        const SizeHint& w = c.Wants(axis);
        const float length = w.best - (w.best - w.least) * shrink + w.grow * grow;
        c.Put(axis, axis == 0 ? at : at - length, length);
        at += way * (length + gap[axis]);
    });
}

int Grid::Across() const {
    constexpr float kRounding = 0.01F;
    if (columns > 0) return columns;
    return std::max(1, static_cast<int>((Mine().Size().x - Padding(0) + gap.x + kRounding) / (cell.x + gap.x)));
}
void Grid::Measure(int axis, SizeHint& w) {
    int n = 0;
    Children([&](Box&) { ++n; });
    const int across = Across(), count = axis == 0 ? std::min(n, across) : (n + across - 1) / across;
    w.least = w.best =
        Padding(axis) + static_cast<float>(count) * cell[axis] + static_cast<float>(std::max(0, count - 1)) * gap[axis];
}
void Grid::Arrange(int axis) {
    SizeHint all;
    Measure(axis, all);
    const int across = Across();
    const float spare = Mine().Size()[axis] - all.best;
    int i = 0;
    Children([&](Box& c) {
        const float step = static_cast<float>(axis == 0 ? i % across : i / across) * (cell[axis] + gap[axis]);
        const float from =
            axis == 0 ? left + spare * align.x + step : Mine().Size().y - top - spare * (1 - align.y) - step - cell.y;
        c.Put(axis, from, cell[axis]);
        ++i;
    });
}

void Wants::Measure(int axis, SizeHint& w) {
    if (least[axis] >= 0) {
        w.least = least[axis];
        w.best = std::max(w.best, w.least);
    }
    if (best[axis] >= 0) w.best = std::max(best[axis], w.least);
    if (grow[axis] >= 0) w.grow = grow[axis];
}
void FitContent::Resize(int axis) {
    if (!(axis == 0 ? width : height)) return;
    const Box* parent = fills ? Mine().Parent() : nullptr;
    const float best = std::max(Mine().Wants(axis).best, parent ? parent->Size()[axis] : 0);
    Mine().SetLength(axis, most[axis] > 0 ? std::min(best, most[axis]) : best);
}
void CoverParent::Resize(int axis) {
    const Box* p = Mine().Parent();
    if (axis == 0 || !p) return;  // Wait for axis 1: the parent's height, needed for the ratio, isn't known before.
    const Vec2 room = p->Size();
    const float width = std::max(room.x, room.y * ratio);
    if (std::abs(Mine().Size().x - width) > 0.01F) {
        Mine().SetLength(0, width);
        Mine().Changed(0);
    }
    Mine().SetLength(1, width / ratio);
}
