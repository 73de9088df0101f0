#include "core/board_position.h"
#include <fmt/format.h>
#include <cmath>
#include <limits>
#include <numeric>
#include <stdexcept>
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "engine/system/random.h"

std::vector<BoardPosition> BoardPosition::Neighbors() const { return {Left(), Up(), Right(), Down()}; }

std::vector<BoardPosition> BoardPosition::NeighborsWithDiagonal() const {
    return {Left(), Up(), Right(), Down(), TopLeft(), BottomLeft(), TopRight(), BottomRight()};
}

std::vector<BoardPosition> BoardPosition::NeighborsFor(int w, int h) const {
    std::vector<BoardPosition> found;
    if (Left().IsValid()) found.push_back(Left());
    if (Down().IsValid()) found.push_back(Down());
    if (Right().X < w && Y < h) found.push_back(Right());
    if (X < w && Up().Y < h) found.push_back(Up());
    return found;
}

bool BoardPosition::IsNeighbor(BoardPosition other) const { return std::abs(X - other.X) + std::abs(Y - other.Y) == 1; }

bool BoardPosition::IsDiagonalNeighbor(BoardPosition other) const {
    return *this != other && std::abs(X - other.X) <= 1 && std::abs(Y - other.Y) <= 1;
}

BoardPosition BoardPosition::Direction(BoardPosition from, BoardPosition to) {
    const auto step = [](int a, int b) { return (b > a) - (b < a); };
    return {step(from.X, to.X), step(from.Y, to.Y), step(from.Z, to.Z)};
}

float BoardPosition::SqrMagnitude(BoardPosition from, BoardPosition to) {
    const float x = static_cast<float>(to.X - from.X), y = static_cast<float>(to.Y - from.Y);
    return x * x + y * y;
}

std::vector<BoardPosition> BoardPosition::GetLine(BoardPosition dot, int length) { return GetRect(dot, 1, length); }

std::vector<BoardPosition> BoardPosition::GetLineInCenter(BoardPosition dot, int length) {
    return GetLine(dot.DownAtDistance(length / 2), length);
}

std::vector<BoardPosition> BoardPosition::GetRect(BoardPosition dot, int width, int height) {
    std::vector<BoardPosition> cells;
    for (int x = 0; x < std::max(width, 1); ++x)
        for (int y = 0; y < std::max(height, 1); ++y) cells.push_back(dot.Shifted(x, y));
    return cells;
}

std::vector<BoardPosition> BoardPosition::GetRectInCenter(BoardPosition center, int width, int height,
                                                          bool includeCenter) {
    auto cells = GetRect(center.Shifted(-(width / 2), -(height / 2)), width, height);
    if (!includeCenter) std::erase(cells, center);
    return cells;
}

std::vector<BoardPosition> BoardPosition::GetRectInCenterForArea(BoardPosition center, int width, int height, int areaW,
                                                                 int areaH, bool includeCenter) {
    auto cells = GetRectInCenter(center, width, height, includeCenter);
    std::erase_if(cells, [&](BoardPosition p) { return !p.IsValidFor(areaW, areaH); });
    return cells;
}

BoardPosition BoardPosition::GetCenter(const std::vector<BoardPosition>& positions) {
    if (positions.empty()) return Default;
    const auto mean = [&](int BoardPosition::* axis) {
        const auto sum = std::accumulate(positions.begin(), positions.end(), 0.0,
                                         [&](double total, const BoardPosition& p) { return total + p.*axis; });
        return static_cast<int>(std::nearbyint(sum / static_cast<double>(positions.size())));
    };
    return {mean(&BoardPosition::X), mean(&BoardPosition::Y), mean(&BoardPosition::Z)};
}

BoardPosition::AABB BoardPosition::GetAABB(const std::vector<BoardPosition>& positions) {
    constexpr int low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    int left = high, right = low, bottom = high, top = low;
    for (const auto& p : positions) {
        left = std::min(left, p.X), right = std::max(right, p.X);
        bottom = std::min(bottom, p.Y), top = std::max(top, p.Y);
    }
    return {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
}

BoardPosition BoardPosition::GetImmediate(const std::vector<BoardPosition>& positions, float distance,
                                          const std::vector<BoardPosition>& ignore) const {
    auto nearest = *this;
    for (const auto& p : positions) {
        const float d = SqrMagnitude(*this, p);
        if (d > distance || Holds(ignore, p)) continue;
        distance = d;
        nearest = p;
    }
    return nearest;
}

std::vector<BoardPosition> BoardPosition::GetImmediate(std::vector<BoardPosition> positions,
                                                       const std::vector<BoardPosition>& ignore,
                                                       std::size_t amount) const {
    std::erase_if(positions, [&](auto& p) { return Holds(ignore, p); });
    std::stable_sort(positions.begin(), positions.end(),
                     [this](auto& a, auto& b) { return SqrMagnitude(*this, a) < SqrMagnitude(*this, b); });
    if (positions.size() > amount) positions.resize(amount);
    return positions;
}

BoardPosition BoardPosition::GetRandomPosition(BoardPosition from, BoardPosition to, int seed) {
    Random random(seed);
    const int x = random.Range(from.X, to.X), y = random.Range(from.Y, to.Y);
    return {x, y, random.Range(from.Z, to.Z)};
}

std::string BoardPosition::ToString() const { return fmt::format("[{}]", ToSaveString()); }
std::string BoardPosition::ToSaveString() const { return fmt::format("{},{},{}", X, Y, Z); }

BoardPosition BoardPosition::Parse(std::string_view value) {
    BoardPosition p;
    int* const fields[] = {&p.X, &p.Y, &p.Z};
    std::size_t i = 0;
    for (const auto part : Split(value, ',', Empty::Drop)) {
        const auto number = i < std::size(fields) ? ReadInt(part) : std::nullopt;
        if (!number) break;
        *fields[i++] = *number;
    }
    return p;
}

void BoardPosition::SerializeTo2Chars(std::u16string& record) const {
    record += static_cast<char16_t>(X);
    record += static_cast<char16_t>(Y);
}

void BoardPosition::SerializeTo3Chars(std::u16string& record) const {
    SerializeTo2Chars(record);
    record += static_cast<char16_t>(Z);
}

BoardPosition BoardPosition::Parse(std::u16string_view source, std::size_t& sourceOffset, int count, int z) {
    if (count < 1 || count > 3)
        throw std::out_of_range(
            fmt::format("[BoardPosition.Parse] => Count incorrect: count({}), need(1...{})", count, 3));
    if (sourceOffset > source.size() || source.size() - sourceOffset < static_cast<std::size_t>(count))
        throw std::out_of_range(
            fmt::format("[BoardPosition.Parse] => Offset incorrect: exist({}), count({}), offset({})", source.size(),
                        count, sourceOffset));
    BoardPosition p{0, 0, z};
    int* const fields[] = {&p.X, &p.Y, &p.Z};
    for (int i = 0; i < count; ++i) *fields[i] = source[sourceOffset++];
    return p;
}
