// Lists: pooled copies of one template, one for each thing that is shown. The list stands on the box that holds them,
// and a Row, Column or Grid beside it says how they lie.
//
//     class DishCard : public ListItem<Dish> {
//         void OnFill() override { name_->SetText(Item().name); }
//         ...
//     };
//     {"extends": "ui/list", "children": {"content": {"Column": {}, "List": {"item": "ui/dish_card"}}}}
//
//     Handle<List> dishes_;
//     dishes_->Fill<DishCard>(all);       // in place of those that were there
//     dishes_->Select(0);                 // one at a time: each is told by OnSelect
//
// It is emptied once its window has closed.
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
    T item_{};  // for the list
};

class List : public Behaviour {
public:
    static void Describe(Fields<List>& f);
    Signal<int> OnSelect;  // also of what was selected already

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
    int IndexOf(const AnyListItem& item) const;  // -1: it isn't here
    void Select(int index);                      // none, when there is no such item
    int Selected() const;                        // -1: none
    ScrollView* Scroll() const { return Where()->GetAbove<ScrollView>(); }

private:
    template <class ItemView>
    ItemView* Add() {
        auto* view = Take() ? dynamic_cast<ItemView*>(items_.back().Get()) : nullptr;
        if (!view) throw std::logic_error(item_ + " is no template of such an item");
        return view;
    }
    bool Take();
    void Filled();

    std::string item_;  // its template
    std::vector<Handle<AnyListItem>> items_;
    Connection closed_;
};
