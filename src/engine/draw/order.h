// The order in which things are drawn.
//
// Queues up to 2500 first. Then sorting layer, sorting order, queue, z from far to near, age. A sorting group is one
// item among the others, and its own items sort inside it.
#pragma once
#include "engine/scene/scene.h"

template <class T>
class Fields;

struct SortKey {
    std::uint64_t group = 0, place = 0;  // layer, order, queue; z and age
    auto operator<=>(const SortKey&) const = default;
};
class Sorted;
struct Pile {
    std::vector<Sorted*> items;
    bool unsorted = false, hidden = false;
    SceneObject* by_tree = nullptr;
};

// What has a place in the order: a renderer or a group.
class Sorted : public Behaviour {
public:
    static constexpr int kEarly = 2500;  // the last queue that is drawn before all others

    int SortingLayer() const { return layer_; }
    int SortingOrder() const { return order_; }
    void SetSortingLayer(int layer) { Put(layer_, layer); }
    void SetSortingOrder(int order) { Put(order_, order); }
    void SetQueue(int queue) { Put(queue_, queue); }
    bool LeavesGroup() const { return leaves_; }
    void SetLeavesGroup(bool on) { Put(leaves_, on); }  // sorts against the whole scene

    void OnEnabled() override;
    void OnDisabled() override;
    void OnMoved() override { Change(); }

protected:
    // What templates may say of the order; for the Describe of those that derive.
    template <class T>
    static void DescribeOrder(Fields<T>& f) {
        f.Field("layer", &Sorted::layer_)
            .Field("order", &Sorted::order_)
            .Field("queue", &Sorted::queue_)
            .Field("leaves", &Sorted::leaves_);
    }
    void Change();  // Refresh() before the next drawing
    template <class V>
    void Put(V& field, std::type_identity_t<V> value) {
        field = std::move(value);
        Change();
    }
    virtual void Refresh();
    Pile* inside_ = nullptr;  // of a group

private:
    friend class Drawing;
    friend class SortingGroup;
    friend class Canvas;
    void Leave();
    SortKey Key() const;
    std::int32_t layer_ = 0, order_ = 0, queue_ = 3000;
    bool leaves_ = false, on_ = false;
    int changed_at_ = -1;  // in the list of those to refresh
    SortKey key_;
    Pile* home_ = nullptr;
    std::size_t place_ = 0;  // in home_
};

// Everything below it sorts as one item.
class SortingGroup : public Sorted {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        DescribeOrder(f);
    }
    SortingGroup() { inside_ = &pile_; }
    bool Shown() const { return !pile_.hidden; }
    void SetShown(bool on);  // off: neither seen nor touched, while all in it lives on
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    Pile pile_;
};

// A group whose items are drawn in the order of the tree, parents first.
class Canvas : public SortingGroup {
public:
    template <class T>
    static void Describe(Fields<T>&) {}
    void OnEnabled() override {
        pile_.by_tree = Where();
        SortingGroup::OnEnabled();
    }
    void OnReordered() override;
};
