#include "engine/draw/order.h"
#include "engine/draw/drawing.h"

SortKey SortingItem::Key() const {
    const auto bits = [](std::int64_t v, int width) {
        return static_cast<std::uint64_t>(v + (std::int64_t{1} << (width - 1)));
    };
    // Rounds z to 1/1024 of a unit, as smaller differences are only rounding errors. If z is equal, the older item is
    // drawn first.
    const double z = std::clamp(std::floor(Owner()->World().at.z * 1024.0 + 0.5), -2147483647.0, 2147483647.0);
    return {bits(layer_, 16) << 48 | bits(order_, 32) << 16 | static_cast<std::uint64_t>(queue_),
            bits(-static_cast<std::int64_t>(z), 32) << 32 | (UseId() >> 24 & 0xFFFFFFFF)};
}

void SortingItem::Change() {
    if (!on_ || changed_at_ >= 0) return;
    changed_at_ = static_cast<int>(Drawing::changed_.size());
    Drawing::changed_.push_back(this);
}
void SortingItem::OnEnabled() {
    on_ = true;
    Change();
}
void SortingItem::OnDisabled() {
    on_ = false;
    if (changed_at_ >= 0) Drawing::changed_[static_cast<std::size_t>(std::exchange(changed_at_, -1))] = nullptr;
    Leave();
}
void SortingItem::Leave() {
    if (!home_) return;
    home_->items.back()->place_ = place_;
    home_->items[place_] = home_->items.back();
    home_->items.pop_back();
    home_->unsorted = Drawing::unsorted_ = true;
    home_ = nullptr;
}
void SortingItem::Refresh() {
    const SceneObject* o = Owner();
    // If this is a sorting group, start at the parent: the group is an item of the group around it, not of itself.
    if (inside_) o = o->Parent();
    while (o && !o->group) o = o->Parent();
    Pile* home = o && !leaves_ ? o->group->inside_ : &Drawing::scene_;
    if (home != home_) {
        Leave();
        home_ = home;
        place_ = home->items.size();
        home->items.push_back(this);
        home->unsorted = Drawing::unsorted_ = true;
    }
    const SortKey key = Key();
    if (home->by_tree || key == key_) return;
    key_ = key;
    home->unsorted = Drawing::unsorted_ = true;
}

void SortingGroup::OnEnabled() {
    SortingItem::OnEnabled();
    Owner()->group = this;
    Owner()->Each([](SceneObject& o) {  // Moves the items of this object and its descendants into the group.
        for (auto& b : o.Behaviours()) b->OnMoved();
    });
}
void SortingGroup::OnDisabled() {
    SortingItem::OnDisabled();
    Owner()->group = nullptr;
    for (SortingItem* s : pile_.items) {
        s->home_ = nullptr;
        s->Change();
    }
    pile_.items.clear();
}
void SortingGroup::SetShown(bool on) {
    pile_.hidden = !on;
    Drawing::unsorted_ = true;
}
void Canvas::OnDescendantsChanged() { pile_.unsorted = Drawing::unsorted_ = true; }

void Drawing::Sort(Pile& pile) {
    pile.unsorted = false;
    if (pile.by_tree) {
        std::uint64_t n = 0;
        pile.by_tree->Each([&](SceneObject& o) {
            for (auto& b : o.Behaviours())
                if (auto* s = dynamic_cast<SortingItem*>(b.get()); s && s->home_ == &pile) s->key_ = {0, ++n};
        });
    }
    // Pairs of key and pointer are sorted twice as fast as pointers alone.
    static std::vector<std::pair<SortKey, SortingItem*>> keyed;
    keyed.clear();
    for (SortingItem* s : pile.items) keyed.emplace_back(s->key_, s);
    const auto before = [](const auto& a, const auto& b) { return a.first < b.first; };
    if (std::is_sorted(keyed.begin(), keyed.end(), before)) return;
    ++counts.sorted;
    // Usually only a few items have moved. So wherever two neighbours are in the wrong order, take out both. Then sort
    // the items taken out and merge them back. As no two keys are equal, the sort needn't be stable.
    static std::vector<std::pair<SortKey, SortingItem*>> moved;
    moved.clear();
    std::size_t kept = 0;
    for (const auto& item : keyed) {
        if (kept == 0 || before(keyed[kept - 1], item)) keyed[kept++] = item;
        else moved.insert(moved.end(), {keyed[--kept], item});
    }
    std::sort(moved.begin(), moved.end(), before);
    static std::vector<std::pair<SortKey, SortingItem*>> merged;
    merged.resize(keyed.size());
    std::merge(keyed.begin(), keyed.begin() + static_cast<std::ptrdiff_t>(kept), moved.begin(), moved.end(),
               merged.begin(), before);
    keyed.swap(merged);
    for (std::size_t i = 0; i < keyed.size(); ++i) {
        pile.items[i] = keyed[i].second;
        keyed[i].second->place_ = i;
    }
}
void Drawing::Walk(Pile& pile, std::vector<Renderer*>& early, std::vector<Renderer*>& late) {
    if (pile.hidden) return;
    if (pile.unsorted) Sort(pile);
    for (SortingItem* s : pile.items) {
        if (s->inside_) Walk(*s->inside_, early, late);
        else (s->queue_ <= SortingItem::kEarly ? early : late).push_back(static_cast<Renderer*>(s));
    }
}
