// Time to write and read the save of a full island, as JSON text and as BSON. For comparison: the time to copy it in
// memory.
#include "engine/base/json.h"
#include <benchmark/benchmark.h>
#include "engine/system/bson.h"
#include "engine/system/json_text.h"

namespace {
Json Save() {
    Json pieces = Json::array(), fields = Json::object();
    for (int i = 0; i < 1600; ++i)
        pieces.push_back(
            {{"Id", 1000 + i}, {"Position", {i / 40, i % 40}}, {"Start", 1'700'000'000 + i}, {"Look", "#0001"}});
    for (int i = 0; i < 200; ++i)
        fields["component" + std::to_string(i)] = {{"Level", i}, {"Share", i / 7.0}, {"Open", i % 2 == 0}};
    return {{"Pieces", pieces}, {"Components", fields}};
}
const Json save = Save();

void Copy(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Json(save));
}
void WriteText(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(JsonText::Write(save));
}
void ReadText(benchmark::State& state) {
    const std::string text = JsonText::Write(save);
    for (auto _ : state) benchmark::DoNotOptimize(JsonText::Parse(text));
}
void WriteBson(benchmark::State& state) {
    const Bson::Names longs{"Start"};
    for (auto _ : state) benchmark::DoNotOptimize(Bson::Write(save, longs));
}
void ReadBson(benchmark::State& state) {
    const std::string bytes = Bson::Write(save);
    for (auto _ : state) benchmark::DoNotOptimize(Bson::Read(bytes));
}
}  // namespace

BENCHMARK(Copy)->Name("Save/copy")->Unit(benchmark::kMicrosecond);
BENCHMARK(WriteText)->Name("Save/write text")->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadText)->Name("Save/read text")->Unit(benchmark::kMicrosecond);
BENCHMARK(WriteBson)->Name("Save/write BSON")->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadBson)->Name("Save/read BSON")->Unit(benchmark::kMicrosecond);
