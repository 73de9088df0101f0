// Handles taps on views that aren't pieces, such as the leprechaun on the main island. The class of the view implements
// ICustomTouchableBoardObject, and its template has a TouchRegion. Register each view with AddView().
#pragma once
#include "engine/base/holds.h"
#include "render/board_hand.h"

class ICustomTouchableBoardObject {
public:
    virtual ~ICustomTouchableBoardObject() = default;
    virtual bool OnClick() = 0;  // Returns true if the tap was handled.
};

class CustomTouchableBoardObjectLogicComponent : public Component<CustomTouchableBoardObjectLogicComponent>,
                                                 public ITouchableBoardObjectLogic {
public:
    void AddView(Handle<ICustomTouchableBoardObject> view) {
        if (!Holds(views_, view)) views_.push_back(view);
    }
    void RemoveView(const Handle<ICustomTouchableBoardObject>& view) { std::erase(views_, view); }
    template <class T>
    Handle<T> GetView() const {  // The first view of this class; null if none.
        for (const auto& view : views_)
            if (auto* found = dynamic_cast<T*>(view.Get())) return found;
        return nullptr;
    }

    bool Check(BoardElementView& view) const override { return static_cast<bool>(Find(view)); }
    bool OnClick(BoardElementView& view) override {
        const auto found = Find(view);
        return found && found->OnClick();
    }

private:
    Handle<ICustomTouchableBoardObject> Find(BoardElementView& view) const;
    std::vector<Handle<ICustomTouchableBoardObject>> views_;
};
