// Runs the benchmarks. Times depend on the machine, so each is also printed as a multiple of a "bare frame": a loop
// that moves the 1,600 sprites of a full board, 200 of them hopping, and writes them into one buffer. If a common
// engine was measured doing the same work, its multiple is printed as "elsewhere".
#include <benchmark/benchmark.h>
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <map>
#include <string>
#include <vector>

namespace {
const std::map<std::string, double> kElsewhere = {{"Drawing/frame of a full board", 138},
                                                  {"Scene/make 1000 sprites from a template", 490},
                                                  {"Scene/free 1000 sprites", 290},
                                                  {"Tween/start 1000", 207}};

struct Corner {
    float x, y, u, v;
    unsigned color;
};

double BareFrame() {
    constexpr int kSprites = 1600, kHopping = 200, kFrames = 200;
    struct Sprite {
        float x, y, size, u, v;
    };
    // Aligned: otherwise the time would depend on the address.
    alignas(4096) static std::array<Sprite, kSprites> sprites;
    for (int i = 0; i < kSprites; ++i) {
        const auto at = static_cast<float>(i);
        sprites[static_cast<std::size_t>(i)] = {at / 40, std::fmod(at, 40.0F), 1, at / kSprites, 0};
    }
    alignas(4096) static std::array<Corner, std::size_t{kSprites} * 4> corners;
    std::array<double, 100> times{};
    for (double& time : times) {
        const auto start = std::chrono::steady_clock::now();
        for (int frame = 0; frame < kFrames; ++frame) {
            auto* corner = corners.data();
            for (int i = 0; i < kSprites; ++i) {
                const Sprite& s = sprites[static_cast<std::size_t>(i)];
                const float up = i % (kSprites / kHopping) == 0 ? std::sin(static_cast<float>(frame + i) * 0.1F) : 0;
                for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
                    const auto right = static_cast<float>(x), high = static_cast<float>(y);
                    *corner++ = {s.x + right * s.size, s.y + up + high * s.size, s.u + right, s.v + high, ~0U};
                }
            }
            benchmark::DoNotOptimize(corners.data());
            benchmark::ClobberMemory();
        }
        time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / kFrames;
    }
    return *std::min_element(times.begin(), times.end());
}

class Ratios : public benchmark::ConsoleReporter {
public:
    Ratios() : ConsoleReporter(OO_None) {}
    void ReportRuns(const std::vector<Run>& runs) override {
        auto all = runs;
        for (Run& run : all) {
            run.counters["bare"] = run.GetAdjustedCPUTime() / benchmark::GetTimeUnitMultiplier(run.time_unit) / bare_;
            if (const auto i = kElsewhere.find(run.benchmark_name()); i != kElsewhere.end())
                run.counters["elsewhere"] = i->second;
        }
        ConsoleReporter::ReportRuns(all);
    }

private:
    double bare_ = BareFrame();
};
}  // namespace

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    Ratios ratios;
    benchmark::RunSpecifiedBenchmarks(&ratios);
}
