// Time to make a piece, and to find one of its components: every move of the player looks up many.
#include <benchmark/benchmark.h>
#include "core/entity.h"
#include "core/system_processor.h"

namespace {
template <int N>
class Part : public Component<Part<N>> {};
class Piece : public Component<Piece, ECSEntity> {};

template <int... N>
std::shared_ptr<Piece> Make(std::integer_sequence<int, N...>) {
    auto piece = New<Piece>();
    (piece->Add<Part<N>>(), ...);
    return piece;
}

template <int Place, int Size>
void FindComponent(benchmark::State& state) {
    const std::shared_ptr<Piece> entity = Make(std::make_integer_sequence<int, Size>());
    for (auto _ : state) benchmark::DoNotOptimize(entity->template GetComponent<Part<Place>>());
}
void MakePiece(benchmark::State& state) {
    for (auto _ : state) {
        Make(std::make_integer_sequence<int, 12>());
        ObjectDeleter::EndFrame();
    }
}
}  // namespace

BENCHMARK(FindComponent<0, 12>)->Name("Entity/find the first of 12 components");
BENCHMARK(FindComponent<11, 12>)->Name("Entity/find the last of 12 components");
BENCHMARK(FindComponent<30, 50>)->Name("Entity/find one of 50 components");
BENCHMARK(MakePiece)->Name("Entity/make with 12 components");
