// Most views are copies of templates, moved by tweens. Targets for 1,000 sprites: copied in 2 ms, freed in 1 ms. For
// 1,000 tweens: started in 0.5 ms, updated in 0.04 ms per frame.
#include <benchmark/benchmark.h>
#include "engine/base/json.h"
#include "engine/draw/renderers.h"
#include "engine/scene/frame.h"
#include "engine/scene/moves.h"

namespace {
constexpr int kMany = 1000;

struct Sprites1000 {
    Sprites1000() {
        templates.read = [](const std::string&) { return Json::parse(R"({"SpriteRenderer": {"tint": "#FFFFFF"}})"); };
        templates.Get("sprite");
    }
    ~Sprites1000() {
        Scene::Clear();
        ObjectDeleter::EndFrame();
    }
    void Make() {
        for (int i = 0; i < kMany; ++i) all.push_back(Scene::Add(templates.Copy("sprite")));
    }
    void Free() {
        for (auto* o : all) o->Destroy();
        all.clear();
        ObjectDeleter::EndFrame();
    }
    Templates templates;
    std::vector<SceneObject*> all;
};

void MakeSprites(benchmark::State& state) {
    Sprites1000 sprites;
    for (auto _ : state) {
        sprites.Make();
        state.PauseTiming();
        sprites.Free();
        state.ResumeTiming();
    }
}
void FreeSprites(benchmark::State& state) {
    Sprites1000 sprites;
    for (auto _ : state) {
        state.PauseTiming();
        sprites.Make();
        state.ResumeTiming();
        sprites.Free();
    }
}
void StartTweens(benchmark::State& state) {
    Sprites1000 sprites;
    sprites.Make();
    for (auto _ : state) {
        for (auto* o : sprites.all) Tween(o).Append(MoveTo(o, {1, 2, 0}, 1)).Call([] {});
        state.PauseTiming();
        Tween::KillAll();
        Frame::Step(0);
        state.ResumeTiming();
    }
}
void StepTweens(benchmark::State& state) {
    struct Value : Object {
        double x = 0;
        double X() const { return x; }
        void SetX(double v) { x = v; }
    };
    std::vector<std::shared_ptr<Value>> all;
    for (int i = 0; i < kMany; ++i) {
        all.push_back(New<Value>());
        auto* v = all.back().get();
        Tween(v).Append(To(v, &Value::X, &Value::SetX, 10, 1e6));
    }
    for (auto _ : state) Frame::Step(0.016);
    Tween::KillAll();
    Frame::Step(0);
}
}  // namespace

BENCHMARK(MakeSprites)->Name("Scene/make 1000 sprites from a template")->Unit(benchmark::kMicrosecond);
BENCHMARK(FreeSprites)->Name("Scene/free 1000 sprites")->Unit(benchmark::kMicrosecond);
BENCHMARK(StartTweens)->Name("Tween/start 1000")->Unit(benchmark::kMicrosecond);
BENCHMARK(StepTweens)->Name("Tween/step 1000")->Unit(benchmark::kMicrosecond);
