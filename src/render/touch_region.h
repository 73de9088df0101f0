// Where a view is touched, when that isn't its picture: the cells of a fog, the body of a bird. While it is on, the
// board's camera asks it about every finger. A finger is judged by the area that it went down on, wherever the view has
// gone since.
#pragma once
#include <vector>
#include "engine/scene/scene.h"

class BoardElementView;
template <class T>
class Fields;

enum class TouchPhase { Down, Held, Up, Tap };

class TouchRegion : public Behaviour {
public:
    struct Area {  // in units, from the object's place; neither scaled nor turned with it
        static void Describe(Fields<Area>& f);
        Vec2 middle, size{1, 1};
    };
    static void Describe(Fields<TouchRegion>& f);

    void AddTouchRegion(const Area& area) { areas_.push_back(area); }
    void ClearTouchRegion() { areas_.clear(); }
    bool IsTouchableAt(Vec2 world, TouchPhase phase);
    Handle<BoardElementView> View() const;  // the view that it belongs to

    // The views whose regions a finger touches, the last one enabled first.
    static std::vector<Handle<BoardElementView>> ViewsAt(Vec2 world, TouchPhase phase);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Rect GetWorldRect(const Area& area) const;

    std::vector<Area> areas_;
    Rect pressed_;  // the area last asked about when a finger went down
    static inline std::vector<Handle<TouchRegion>> enabled_;
};
