// Reads or writes the id at the beginning of a saved quest or task: its length, then its characters.
#pragma once
#include "core/packed.h"

inline void PackId(Packed& p, std::string& id) {
    std::u16string units = p.Reading() ? std::u16string() : ToUtf16(id);
    auto length = static_cast<std::int16_t>(units.size());
    p(length)(units, static_cast<std::uint16_t>(length));
    if (p.Reading()) id = ToUtf8(units);
}
inline std::string PackedId(std::string_view packed) {
    Packed p(ToUtf16(packed));
    std::string id;
    PackId(p, id);
    return id;
}
