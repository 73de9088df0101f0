// Packed texts: how saves keep many small records short. A record is one string of 16-bit characters without
// separators: whole numbers as their halves, lowest first, one character each; flags as '1' or '0'; bytes and
// coordinates as one character. A half that would not survive as text (a surrogate, or the escape character itself)
// is written as U+FFFD and its four hexadecimal digits.
//
// A record names its members once, for both ways:
//
//     struct LoopSaveItem : PackedRecord<LoopSaveItem> {
//         int Uid = 0, Value = 0;
//         void Describe(Packed& p) { p(Uid)(Value); }
//     };
//
// A text that ends early or is none of ours makes Deserialize answer false, and the whole load with it: there are no
// half records.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "core/board_position.h"
#include "engine/system/plain_text.h"

class Packed {
public:
    Packed() = default;  // for writing
    explicit Packed(std::u16string text) : text_(std::move(text)), reading_(true) {}

    bool Reading() const { return reading_; }
    bool Good() const { return good_; }                 // nothing was missing or broken so far
    bool AtEnd() const { return at_ >= text_.size(); }  // of what is read
    const std::u16string& Text() const { return text_; }

    Packed& operator()(std::int64_t& value);  // 4 characters
    Packed& operator()(std::int32_t& value);  // 2
    Packed& operator()(std::int16_t& value);  // 1
    Packed& operator()(std::uint8_t& value);
    Packed& operator()(bool& value);
    Packed& operator()(BoardPosition& cell);                       // X and Y; read on the layer of pieces
    Packed& operator()(std::u16string& text, std::size_t length);  // as it is

private:
    std::uint64_t Halves(std::uint64_t value, int count);
    char16_t Next();
    std::u16string text_;
    std::size_t at_ = 0;
    bool reading_ = false, good_ = true;
};

template <class Record>
struct PackedRecord {
    std::string Serialize() const {
        Packed packed;
        Record copy = static_cast<const Record&>(*this);
        copy.Describe(packed);
        return ToUtf8(packed.Text());
    }
    bool Deserialize(std::string_view text) {
        Packed packed(ToUtf16(text));
        static_cast<Record&>(*this).Describe(packed);
        return packed.Good();
    }
};
