// Tabs, one of which is open. A tap or Open() opens another one. The tabs are the children of the object with "Tabs".
//     {"Row": {}, "Tabs": {"pages": ["/panel/orders", "/panel/recipes"], "OnOpen": "OrdersWindow.OnClickTab"},
//      "children": {"orders": {"extends": "ui/text_tab"}, "recipes": {"extends": "ui/text_tab"}}}
#pragma once
#include "engine/ui/controls.h"

// One tab, as in the template ui/tab. An open tab is larger than the others.
class Tab : public Button {
public:
    static void Describe(Fields<Tab>&) {}
    void Show(bool open);
    void SetMark(bool on);  // Shows or hides the "!".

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
    std::vector<Handle<SceneObject>> pages_;  // One for each tab; visible while the tab is open.
    int opened_ = -1;
};
