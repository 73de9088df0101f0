// Touch areas of a view, used instead of its picture: the cells of an island for sale, or a box around an air ship. The
// board's camera checks the areas of all enabled regions. If the view moves during a touch, the area where the finger
// came down still counts.
#pragma once
#include <vector>
#include "engine/scene/scene.h"

class BoardElementView;
template <class T>
class Fields;

enum class TouchPhase { Down, Held, Up, Tap };

class TouchRegion : public Behaviour {
public:
    struct Area {  // In world units, relative to the object, but without its scale and rotation.
        static void Describe(Fields<Area>& f);
        Vec2 middle, size{1, 1};
    };
    static void Describe(Fields<TouchRegion>& f);

    void AddTouchRegion(const Area& area) { areas_.push_back(area); }
    void ClearTouchRegion() { areas_.clear(); }
    bool IsTouchableAt(Vec2 world, TouchPhase phase);
    Handle<BoardElementView> View() const;  // The view that contains this region.

    // Views with a touch area at this point. The region that was enabled last comes first.
    static std::vector<Handle<BoardElementView>> ViewsAt(Vec2 world, TouchPhase phase);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Rect GetWorldRect(const Area& area) const;

    std::vector<Area> areas_;
    // The touched area, as it was when the finger came down. If the finger hit none, the last of `areas_`.
    Rect pressed_;
    static inline std::vector<Handle<TouchRegion>> enabled_;
};
