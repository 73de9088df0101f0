// A firefly as it is seen: it flies straight on or hovers over its place, and bursts where it leaves its gift.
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
    void Rest(FireflyLogicComponent& logic, Vec2 at, double delay);  // comes up from below
    void Stop();
    void GoOn();  // from where it is now, on its old course
    void OnTap(Later<> done = {});
    void PointAt(bool on);  // with an arrow

    CurrencyPair Reward;
    std::string ReportedAs;
    Kind GetKind() const { return kind_; }
    bool IsStatic() const { return is_static_; }
    Vec2 Home() const { return home_; }  // where it rests; one that is dragged away: where it was let go
    Vec2 At() const { return Where()->Position().Flat(); }

protected:
    void ResetViewOnDestroy() override;

private:
    void Begin(FireflyLogicComponent& logic, Kind kind, Vec2 at);
    void Move();
    bool HasRoom(int amount);  // else it says so and shakes
    BoardPosition Below() const;
    void GivePiece();
    void GiveReward(Later<> done);
    void ShowOffer();
    void Leave();  // nobody can tap it any more
    void Burst(std::string_view effect, double after);

    Handle<FireflyLogicComponent> logic_;
    Handle<SceneObject> body_, arrow_;
    Handle<SpriteRenderer> gift_;
    Handle<Particles> plume_;
    Kind kind_ = Kind::Common;
    Vec2 home_, to_, stopped_;
    bool is_static_ = false, busy_ = false;
};
