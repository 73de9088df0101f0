// Tabs: the children of one box, of which one is open; by a tap or by Open().
//     {"Row": {}, "Tabs": {"pages": ["/panel/orders", "/panel/recipes"], "OnOpen": "OrdersWindow.OnClickTab"},
//      "children": {"orders": {"extends": "ui/text_tab"}, "recipes": {"extends": "ui/text_tab"}}}
#pragma once
#include "engine/ui/controls.h"

class Tab : public Button {  // as ui/tab has one; the open one is larger and in front
public:
    static void Describe(Fields<Tab>&) {}
    void Show(bool open);
    void SetMark(bool on);  // "!"

private:
    bool open_ = false;
};

class Tabs : public Behaviour {
public:
    static void Describe(Fields<Tabs>& f);
    Signal<int> OnOpen;
    void Open(int index);
    int Opened() const { return opened_; }
    Handle<Tab> At(int index) const;
    void OnCreated() override;

private:
    std::vector<Handle<SceneObject>> pages_;  // each is seen while its tab is open
    int opened_ = -1;
};
