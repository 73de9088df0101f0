// Time to shape and place the text of a label, about 30 characters. Also the time to measure, place and fit a text that
// is shaped already.
#include <benchmark/benchmark.h>
#include "engine/system/resources.h"
#include "engine/text/rich_text.h"
#include "support/texts.h"

namespace {
constexpr const char* kLatin = "Bring me <color=#C9401F>three</color> potted roses, a";

const bool placed = (Resources::SetFolder("build/resources"), true);

void NewLabel(benchmark::State& state, const char* font, const char* text) {
    LoadTexts();
    TextStyle style;
    style.font = font;
    for (auto _ : state) {
        RichText t;
        t.Set(text, style);
        t.Place({0, 0, 400, 100}, 36, {0.5F, 0.5F});
        benchmark::DoNotOptimize(t.glyphs.data());
    }
}
BENCHMARK_CAPTURE(NewLabel, titles, "Title", kLatin);
BENCHMARK_CAPTURE(NewLabel, texts, "TextBold", kLatin);
BENCHMARK_CAPTURE(NewLabel, cyrillic, "TextBold", "Принеси мне три горшка с розой");
BENCHMARK_CAPTURE(NewLabel, chinese, "Text", "老塔醒了，我的朋友！带给我三盆玫瑰，仙女们会照亮我们的路走吧");
BENCHMARK_CAPTURE(NewLabel, arabic, "Text", "مرحبا يا صديقي القديم في القرية");

template <class F>
void Again(benchmark::State& state, F f) {
    LoadTexts();
    RichText t;
    t.Set(kLatin, {});
    for (auto _ : state) f(t);
}
BENCHMARK_CAPTURE(Again, measure, [](RichText& t) { benchmark::DoNotOptimize(t.Measure(300, 36)); });
BENCHMARK_CAPTURE(Again, place, [](RichText& t) { t.Place({0, 0, 400, 100}, 36, {}); });
BENCHMARK_CAPTURE(Again, fit, [](RichText& t) { benchmark::DoNotOptimize(t.Fit({300, 90}, 12, 58)); });
}  // namespace
