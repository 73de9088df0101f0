// The view of a firefly. It flies in a straight line or hovers at its place. After a tap, it gives its gift and
// disappears.
#pragma once
#include "core/currency_pair.h"
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class FireflyLogicComponent;

class FireflyView : public BoardElementView {
public:
    enum class Kind { Common, Event, Ad };
    static void Describe(Fields<FireflyView>& f);

    void Fly(FireflyLogicComponent& logic, Kind kind, Vec2 from, Vec2 through);
    // Appears after `delay` seconds, and hovers at this place.
    void Rest(FireflyLogicComponent& logic, Vec2 at, double delay);
    void Stop();
    void GoOn();  // Continues from the present position, in the old direction.
    void OnTap(Later<> done = {});
    void PointAt(bool on);  // Shows or hides an arrow.

    CurrencyPair Reward;
    std::string ReportedAs;
    Kind GetKind() const { return kind_; }
    bool IsStatic() const { return is_static_; }
    Vec2 Home() const { return home_; }  // Where a resting firefly hovers. A drag changes this.
    Vec2 At() const { return Owner()->Position().Flat(); }

protected:
    void ResetViewOnDestroy() override;

private:
    void Begin(FireflyLogicComponent& logic, Kind kind, Vec2 at);
    void Move();
    bool HasRoom(int amount);  // If there isn't room for so many pieces, tells the player and returns false.
    BoardPosition Below() const;
    void GivePiece();
    void GiveReward(Later<> done);
    void ShowOffer();
    void Leave();  // Reports the firefly as used. After this, only its last animation plays.
    void Burst(std::string_view effect, double after);

    Handle<FireflyLogicComponent> logic_;
    Handle<SceneObject> body_, arrow_;
    Handle<SpriteRenderer> gift_;
    Handle<Particles> plume_;
    Kind kind_ = Kind::Common;
    Vec2 home_, to_, stopped_;
    bool is_static_ = false, busy_ = false;
};
