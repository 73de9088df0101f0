#include "core/packed.h"

namespace {
constexpr char16_t kEscape = 0xFFFD;
constexpr int kPieceLayer = 1;

int Digit(char16_t c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}
}  // namespace

char16_t Packed::Next() {
    if (!AtEnd()) return text_[at_++];
    good_ = false;
    return 0;
}

std::uint64_t Packed::CodeUnits(std::uint64_t value, int count) {
    if (reading_) {
        value = 0;
        for (int i = 0; i < count; ++i) {
            std::uint64_t unit = Next();
            if (unit == kEscape) {
                unit = 0;
                for (int n = 0; n < 4; ++n) {
                    const int digit = Digit(Next());
                    if (digit < 0) good_ = false;
                    unit = unit * 16 + static_cast<std::uint64_t>(std::max(digit, 0));
                }
            }
            value |= unit << (16 * i);
        }
        return value;
    }
    for (int i = 0; i < count; ++i) {
        const auto unit = static_cast<char16_t>(value >> (16 * i) & 0xFFFF);
        if ((unit >= 0xD800 && unit <= 0xDFFF) || unit == kEscape) {
            text_ += kEscape;
            for (int shift = 12; shift >= 0; shift -= 4) text_ += u"0123456789ABCDEF"[unit >> shift & 15];
        } else {
            text_ += unit;
        }
    }
    return value;
}

Packed& Packed::operator()(std::int64_t& value) {
    value = static_cast<std::int64_t>(CodeUnits(static_cast<std::uint64_t>(value), 4));
    return *this;
}
Packed& Packed::operator()(std::int32_t& value) {
    value = static_cast<std::int32_t>(CodeUnits(static_cast<std::uint32_t>(value), 2));
    return *this;
}
Packed& Packed::operator()(std::int16_t& value) {
    value = static_cast<std::int16_t>(CodeUnits(static_cast<std::uint16_t>(value), 1));
    return *this;
}
Packed& Packed::operator()(std::uint8_t& value) {
    if (reading_) value = static_cast<std::uint8_t>(Next());
    else text_ += static_cast<char16_t>(value);
    return *this;
}
Packed& Packed::operator()(bool& value) {
    if (reading_) value = Next() == u'1';
    else text_ += value ? u'1' : u'0';
    return *this;
}
Packed& Packed::operator()(BoardPosition& cell) {
    if (reading_) {
        const int x = Next();
        cell = {x, Next(), kPieceLayer};
    } else {
        text_ += static_cast<char16_t>(cell.X);
        text_ += static_cast<char16_t>(cell.Y);
    }
    return *this;
}
Packed& Packed::operator()(std::u16string& text, std::size_t length) {
    if (!reading_) {
        text_ += text;
    } else if (text_.size() - at_ < length) {
        good_ = false;
        at_ = text_.size();
    } else {
        text = text_.substr(at_, length);
        at_ += length;
    }
    return *this;
}
