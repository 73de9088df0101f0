// Names of the islands that can be played. Saves and file names contain them.
#pragma once
#include <algorithm>
#include <array>
#include <string_view>

struct GameFieldNames {
    static constexpr std::string_view MAIN_FIELD_NAME = "main", EVENT1_FIELD_NAME = "event1",
                                      EVENT2_FIELD_NAME = "event2", EVENT3_FIELD_NAME = "event3";
    static constexpr std::string_view ANY = "any";  // For conditions: any island.
    static constexpr std::array All{MAIN_FIELD_NAME, EVENT1_FIELD_NAME, EVENT2_FIELD_NAME, EVENT3_FIELD_NAME};

    static constexpr int GetFieldNameIndex(std::string_view name) {  // Index in `All`. -1 if unknown.
        const auto found = std::ranges::find(All, name);
        return found == All.end() ? -1 : static_cast<int>(found - All.begin());
    }
};
