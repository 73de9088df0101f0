// Packed: a compact text format for small records in saves. A record is one string of 16-bit characters without
// separators. An integer is split into 16-bit units, lowest first, one character each. Flags are '1' or '0'; bytes and
// coordinates take one character each. A unit that isn't valid as a character (a surrogate), or is the escape character
// itself, is written as U+FFFD and four hexadecimal digits.
//
// Describe() lists the members once, for both writing and reading:
//
//     struct LoopSaveItem : PackedRecord<LoopSaveItem> {
//         int Uid = 0, Value = 0;
//         void Describe(Packed& p) { p(Uid)(Value); }
//     };
//
// Deserialize returns false if the text is too short or invalid. Don't use the record then: only some of its members
// have been read. So new members of saved records need a migration step (old_saves/steps.h): older texts lack them.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "core/board_position.h"
#include "engine/system/plain_text.h"

class Packed {
public:
    Packed() = default;  // For writing.
    explicit Packed(std::u16string text) : text_(std::move(text)), reading_(true) {}

    bool Reading() const { return reading_; }
    bool Good() const { return good_; }                 // False if the text was too short or invalid.
    bool AtEnd() const { return at_ >= text_.size(); }  // When reading: no characters are left.
    const std::u16string& Text() const { return text_; }

    Packed& operator()(std::int64_t& value);  // 4 characters.
    Packed& operator()(std::int32_t& value);  // 2 characters.
    Packed& operator()(std::int16_t& value);  // 1 character.
    Packed& operator()(std::uint8_t& value);
    Packed& operator()(bool& value);
    // Only X and Y. When reading, Z is set to the layer of the pieces.
    Packed& operator()(BoardPosition& cell);
    Packed& operator()(std::u16string& text, std::size_t length);  // Reads `length` characters; writes the whole text.

private:
    std::uint64_t CodeUnits(std::uint64_t value, int count);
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
