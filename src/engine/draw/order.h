// The order in which renderers are drawn.
//
// Each renderer has a queue number. Renderers with numbers up to 2500 are drawn first, then all others. Within both
// parts, the order is: sorting layer, sorting order, queue, z from far to near, age (oldest first). A sorting group
// takes one place in this order; its items are sorted inside the group.
#pragma once
#include "engine/scene/scene.h"

template <class T>
class Fields;

struct SortKey {
    std::uint64_t group = 0, place = 0;  // `group`: layer, order and queue. `place`: z and age.
    auto operator<=>(const SortKey&) const = default;
};
class SortingItem;
// The items of one sorting group, or all items that are in no group.
struct Pile {
    std::vector<SortingItem*> items;
    bool unsorted = false, hidden = false;
    // Set for a Canvas: the items are drawn in the order of this object's tree. Null: they are sorted by their keys.
    SceneObject* by_tree = nullptr;
};

// Base class of everything that has a place in the drawing order: renderers and sorting groups.
class SortingItem : public Behaviour {
public:
    static constexpr int kEarly = 2500;  // Renderers with a queue number up to this one are drawn before all others.

    int SortingLayer() const { return layer_; }
    int SortingOrder() const { return order_; }
    void SetSortingLayer(int layer) { Put(layer_, layer); }
    void SetSortingOrder(int order) { Put(order_, order); }
    void SetQueue(int queue) { Put(queue_, queue); }
    bool LeavesGroup() const { return leaves_; }
    // True: the item is sorted among all items of the scene, not inside its sorting group.
    void SetLeavesGroup(bool on) { Put(leaves_, on); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnMoved() override { Change(); }

protected:
    // Adds the template fields for the drawing order. For Describe() in derived classes.
    template <class T>
    static void DescribeOrder(Fields<T>& f) {
        f.Field("layer", &SortingItem::layer_)
            .Field("order", &SortingItem::order_)
            .Field("queue", &SortingItem::queue_)
            .Field("leaves", &SortingItem::leaves_);
    }
    void Change();  // Requests a Refresh() before the next frame is drawn.
    template <class V>
    void Put(V& field, std::type_identity_t<V> value) {
        field = std::move(value);
        Change();
    }
    virtual void Refresh();
    Pile* inside_ = nullptr;  // The contents of a sorting group; null for renderers.

private:
    friend class Drawing;
    friend class SortingGroup;
    friend class Canvas;
    void Leave();
    SortKey Key() const;
    std::int32_t layer_ = 0, order_ = 0, queue_ = 3000;
    bool leaves_ = false, on_ = false;
    int changed_at_ = -1;  // Index in Drawing::changed_. -1 if the item isn't in that list.
    SortKey key_;
    // The pile that contains this item, and the item's index there.
    Pile* home_ = nullptr;
    std::size_t place_ = 0;
};

// Gives its object and all descendants a single place in the drawing order.
class SortingGroup : public SortingItem {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        DescribeOrder(f);
    }
    SortingGroup() { inside_ = &pile_; }
    bool Shown() const { return !pile_.hidden; }
    // False: nothing in the group is drawn or can be touched, but its objects stay active.
    void SetShown(bool on);
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    Pile pile_;
};

// A group whose items are drawn in tree order, parents first.
class Canvas : public SortingGroup {
public:
    template <class T>
    static void Describe(Fields<T>&) {}
    void OnEnabled() override {
        pile_.by_tree = Owner();
        SortingGroup::OnEnabled();
    }
    void OnDescendantsChanged() override;
};
