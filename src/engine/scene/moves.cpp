#include "engine/scene/moves.h"

namespace {
Vec3 GetPlace(SceneObject* o) { return o->Position(); }
void SetPlace(SceneObject* o, const Vec3& p) { o->SetPosition(p); }
Vec3 WorldPlace(SceneObject* o) { return o->WorldPosition(); }
void SetWorldPlace(SceneObject* o, const Vec3& p) { o->SetWorldPosition(p); }

Part AxisTo(SceneObject* o, const Vec3& (SceneObject::*get)() const, void (SceneObject::*set)(const Vec3&),
            float Vec3::* axis, float to, double seconds) {
    return To(
        o, [=](SceneObject* t) { return (t->*get)().*axis; },
        [=](SceneObject* t, float v) {
            Vec3 all = (t->*get)();
            all.*axis = v;
            (t->*set)(all);
        },
        to, seconds);
}

// Adds a part of `by` in each step, so that other tweens can move the object, too.
Part Move(SceneObject* o, const Vec3& by, double seconds) {
    struct Mover : Tweener {
        Handle<SceneObject> o;
        Vec3 by, done;
        Mover(SceneObject* o, const Vec3& by) : o(InThisUse(o)), by(by) {}
        void Begin() override { done = {}; }
        void Step(double k) override {
            const Vec3 now = by * k;
            if (auto* t = o.Get()) t->SetPosition(t->Position() + now - done);
            done = now;
        }
    };
    return {seconds, std::make_unique<Mover>(o, by)};
}

Part Jump(SceneObject* o, const Vec3& to, double height, int jumps, double seconds, bool world) {
    struct Jumper : Tweener {
        Handle<SceneObject> o;
        Vec3 from, to;
        double height;
        int jumps;
        bool world;
        Jumper(SceneObject* o, const Vec3& to, double h, int n, bool w)
            : o(InThisUse(o)), to(to), height(h), jumps(n), world(w) {}
        void Begin() override {
            if (auto* t = o.Get()) from = world ? t->WorldPosition() : t->Position();
        }
        void Step(double k) override {
            auto* t = o.Get();
            if (!t) return;
            const double in_jump = k >= 1 ? 1 : std::fmod(k * jumps, 1.0);
            Vec3 at = from + (to - from) * k;
            at.y += static_cast<float>(4 * height * in_jump * (1 - in_jump));
            if (world) t->SetWorldPosition(at);
            else t->SetPosition(at);
        }
    };
    return {seconds, std::make_unique<Jumper>(o, to, height, std::max(jumps, 1), world)};
}
}  // namespace

Part MoveTo(SceneObject* o, const Vec3& to, double seconds) { return To(o, GetPlace, SetPlace, to, seconds); }
Part MoveXTo(SceneObject* o, float x, double seconds) {
    return AxisTo(o, &SceneObject::Position, &SceneObject::SetPosition, &Vec3::x, x, seconds);
}
Part MoveYTo(SceneObject* o, float y, double seconds) {
    return AxisTo(o, &SceneObject::Position, &SceneObject::SetPosition, &Vec3::y, y, seconds);
}
Part MoveBy(SceneObject* o, const Vec3& by, double seconds) { return Move(o, by, seconds); }
Part WorldMoveTo(SceneObject* o, const Vec3& to, double seconds) {
    return To(o, WorldPlace, SetWorldPlace, to, seconds);
}
Part JumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds) {
    return Jump(o, to, height, jumps, seconds, false);
}
Part WorldJumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds) {
    return Jump(o, to, height, jumps, seconds, true);
}

Part FollowPath(SceneObject* o, std::vector<Vec3> points, double seconds) {
    constexpr int kSegments = 10;  // The curve between two points consists of this many straight lines.
    struct Follower : Tweener {    // Follows a Catmull-Rom curve at constant speed.
        Handle<SceneObject> o;
        std::vector<Vec3> points, curve;
        std::vector<double> distances;
        Follower(SceneObject* o, std::vector<Vec3> p) : o(InThisUse(o)), points(std::move(p)) {}
        void Begin() override {
            auto* t = o.Get();
            if (!t) return;
            std::vector<Vec3> all{t->WorldPosition()};
            all.insert(all.end(), points.begin(), points.end());
            const auto at = [&](std::ptrdiff_t i) {
                return all[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(i, 0, std::ssize(all) - 1))];
            };
            curve = {all.front()};
            distances = {0};
            for (std::ptrdiff_t i = 0; i + 1 < std::ssize(all); ++i)
                for (int n = 1; n <= kSegments; ++n) {
                    const double k = static_cast<double>(n) / kSegments;
                    const Vec3 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
                    curve.push_back((b * 2 + (c - a) * k + (a * 2 - b * 5 + c * 4 - d) * (k * k) +
                                     (b * 3 - a - c * 3 + d) * (k * k * k)) *
                                    0.5);
                    const Vec3 step = curve.back() - curve[curve.size() - 2];
                    distances.push_back(distances.back() + std::hypot(step.x, step.y, step.z));
                }
        }
        void Step(double k) override {
            auto* t = o.Get();
            if (!t || curve.size() < 2) return;
            const double distance = k * distances.back();
            const auto next = static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(
                std::upper_bound(distances.begin(), distances.end(), distance) - distances.begin(), 1,
                std::ssize(distances) - 1));
            const double length = distances[next] - distances[next - 1];
            t->SetWorldPosition(
                Lerp(curve[next - 1], curve[next], length > 0 ? (distance - distances[next - 1]) / length : 1));
        }
    };
    return {seconds, std::make_unique<Follower>(o, std::move(points))};
}

Part ScaleTo(SceneObject* o, const Vec3& to, double seconds) {
    return To(
        o, [](SceneObject* t) { return t->Scale(); }, [](SceneObject* t, const Vec3& v) { t->SetScale(v); }, to,
        seconds);
}
Part ScaleTo(SceneObject* o, double to, double seconds) { return ScaleTo(o, Vec3{1, 1, 1} * to, seconds); }
Part ScaleXTo(SceneObject* o, float x, double seconds) {
    return AxisTo(o, &SceneObject::Scale, &SceneObject::SetScale, &Vec3::x, x, seconds);
}
Part ScaleYTo(SceneObject* o, float y, double seconds) {
    return AxisTo(o, &SceneObject::Scale, &SceneObject::SetScale, &Vec3::y, y, seconds);
}
Part TurnTo(SceneObject* o, const Vec3& degrees, double seconds) {
    return To(
        o, [](SceneObject* t) { return t->Turn(); }, [](SceneObject* t, const Vec3& v) { t->SetTurn(v); }, degrees,
        seconds);
}
