#include "ui/list.h"
#include "engine/scene/moves.h"
#include "ui/ui_manager.h"

static const InTemplates<List> list("List");

int AnyListItem::Index() const { return list_ ? list_->IndexOf(*this) : -1; }
void AnyListItem::Select() {
    if (list_) list_->Select(Index());
}

void List::Describe(Fields<List>& f) { f.Field("item", &List::item_).Field("OnSelect", &List::OnSelect); }

bool List::Take() {
    auto* object = UIService::Current()->PoolContainer().Take(item_);
    auto* item = object ? object->Get<AnyListItem>() : nullptr;
    if (!item) return false;
    item->list_ = this;
    item->selected_ = false;
    items_.emplace_back(item);
    Owner()->AddChild(Share(object), Keep::Local);
    return true;
}
void List::Clear() {
    for (auto& item : std::exchange(items_, {})) {
        if (!item) continue;
        Tween::Kill(item);
        item->Owner()->SetScale({1, 1, 1});
        UIService::Current()->PoolContainer().Return(*item->Owner());
    }
}
void List::Filled() {
    auto* window = Window::Of(*Owner());
    if (!window) return;
    closed_ = window->OnAfterClosed.Connect(this, &List::Clear);
    if (window->GetState() != Window::State::Opening) return;
    // While the window opens, the first `kOneByOne` items appear one after another, and then the others together. Items
    // after `kInSight` are out of sight and need no animation.
    constexpr double kFirst = 0.15, kApart = 0.05, kSeconds = 0.35;
    constexpr int kInSight = 24, kOneByOne = 12;
    for (int i = 0; i < std::min(Size(), kInSight); ++i) {
        auto* item = items_[static_cast<std::size_t>(i)]->Owner();
        const Vec3 own = item->Scale();
        item->SetScale({0, 0, 1});
        Tween(this)
            .RealTime()
            .Tagged(items_[static_cast<std::size_t>(i)])
            .Wait(kFirst + kApart * std::min(i, kOneByOne))
            .Append(ScaleTo(item, own, kSeconds).Ease(Ease::OutBack));
    }
}

int List::IndexOf(const AnyListItem& item) const {
    const auto i = std::ranges::find(items_, &item, [](auto& one) { return one.Get(); });
    return i == items_.end() ? -1 : static_cast<int>(i - items_.begin());
}
int List::Selected() const {
    const auto i = std::ranges::find_if(items_, [](auto& item) { return item && item->selected_; });
    return i == items_.end() ? -1 : static_cast<int>(i - items_.begin());
}
void List::Select(int index) {
    if (index < 0 || index >= Size()) return;
    for (const auto all = items_; const auto& item : all) {
        if (!item) continue;
        item->selected_ = item == all[static_cast<std::size_t>(index)];
        Guarded(*item, [&] { item->OnSelect(item->selected_); });
    }
    OnSelect(index);
}
