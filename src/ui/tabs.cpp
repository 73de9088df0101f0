#include "ui/tabs.h"
#include "engine/ui/label.h"
#include "ui/warning_mark.h"

static const InTemplates<Tab, Button> tab("Tab");
static const InTemplates<Tabs> tabs("Tabs");

void Tab::Show(bool open) {
    if (std::exchange(open_, open) == open) return;
    constexpr Vec2 kLarger{16, 10}, kFrame{0, 13}, kLower{0, -6.5F};
    constexpr float kText = 1.15F;
    const float way = open ? 1.0F : -1.0F;
    Owner()->box->SetSize(Owner()->box->Size() + kLarger * way);
    if (auto* frame = Owner()->Find("frame")) {
        frame->Get<Image>()->SetSprite(open ? "ui_tab" : "ui_tab_back");
        frame->box->SetSize(frame->box->Size() + kFrame * way);
        frame->box->SetAt(frame->box->At() + kLower * way);
    }
    if (auto* object = Owner()->Find("label")) {
        auto* label = object->Get<Label>();
        label->SetSize(label->Wanted() * (open ? kText : 1 / kText));
    }
}
void Tab::SetMark(bool on) {
    if (auto* mark = Owner()->GetBelow<WarningMark>(true)) mark->Show(on);
}

void Tabs::Describe(Fields<Tabs>& f) { f.Field("pages", &Tabs::pages_).Field("OnOpen", &Tabs::OnOpen); }
void Tabs::OnCreated() {
    for (int i = 0; i < std::ssize(Owner()->Children()); ++i)
        if (const auto tab = At(i))
            tab->OnClick.Connect(this, [this, i] {
                if (i != opened_) Open(i);
            });
}
Handle<Tab> Tabs::At(int index) const {
    const auto& all = Owner()->Children();
    return index >= 0 && index < std::ssize(all) ? all[static_cast<std::size_t>(index)]->Get<Tab>() : nullptr;
}
void Tabs::Open(int index) {
    opened_ = index;
    for (int i = 0; i < std::ssize(Owner()->Children()); ++i)
        if (const auto tab = At(i)) tab->Show(i == index);
    for (std::size_t i = 0; i < pages_.size(); ++i)
        if (pages_[i]) pages_[i]->SetActive(static_cast<int>(i) == index);
    OnOpen(index);
}
