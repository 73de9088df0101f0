// List: shows each record of a vector as an item. Items are copies of one template and come from a pool. Add the List
// to the object that will contain the items, and a Row, Column or Grid to the same object for the layout.
//
//     class DishCard : public ListItem<Dish> {
//         void OnFill() override { name_->SetText(Item().name); }
//         ...
//     };
//     {"extends": "ui/list", "children": {"content": {"Column": {}, "List": {"item": "ui/dish_card"}}}}
//
//     Handle<List> dishes_;
//     dishes_->Fill<DishCard>(all);       // Replaces the old items.
//     dishes_->Select(0);                 // Deselects the others. Calls OnSelect() of all items.
//
// When the window has closed, the list is cleared.
#pragma once
#include "engine/scene/fields.h"
#include "engine/ui/controls.h"

class List;

class AnyListItem : public Behaviour {
public:
    virtual void OnFill() {}
    virtual void OnSelect(bool /*on*/) {}
    int Index() const;
    bool IsSelected() const { return selected_; }
    void Select();

private:
    friend class List;
    Handle<List> list_;
    bool selected_ = false;
};

template <class T>
class ListItem : public AnyListItem {
public:
    using Shown = T;
    const T& Item() const { return item_; }
    T item_{};  // Set by List::Fill().
};

class List : public Behaviour {
public:
    static void Describe(Fields<List>& f);
    Signal<int> OnSelect;  // Also raised if the item was already selected.

    template <class ItemView>
    void Fill(const std::vector<typename ItemView::Shown>& all) {
        Clear();
        for (auto& one : all)
            if (auto* view = Add<ItemView>()) {
                view->item_ = one;
                Guarded(*view, [&] { view->OnFill(); });
            }
        Filled();
    }
    void Clear();

    int Size() const { return static_cast<int>(items_.size()); }
    template <class ItemView>
    Handle<ItemView> At(int index) const {
        return index >= 0 && index < Size() ? dynamic_cast<ItemView*>(items_[static_cast<std::size_t>(index)].Get())
                                            : nullptr;
    }
    int IndexOf(const AnyListItem& item) const;  // -1 if the item isn't in this list.
    void Select(int index);                      // Does nothing if there is no such item.
    int Selected() const;                        // -1 if no item is selected.
    ScrollView* Scroll() const { return Owner()->GetAbove<ScrollView>(); }

private:
    template <class ItemView>
    ItemView* Add() {
        auto* view = Take() ? dynamic_cast<ItemView*>(items_.back().Get()) : nullptr;
        if (!view) throw std::logic_error(item_ + " is missing, or isn't a template for items of this list");
        return view;
    }
    bool Take();
    void Filled();

    std::string item_;  // Name of the template for the items.
    std::vector<Handle<AnyListItem>> items_;
    Connection closed_;
};
