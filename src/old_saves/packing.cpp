#include "old_saves/packing.h"
#include <stdexcept>
#include "core/packed.h"
#include "engine/base/json.h"
#include "old_saves/raw_migration_utils.h"

namespace {
using namespace RawMigrationUtils;

constexpr std::string_view kFields[] = {"MainFieldSaveComponent", "EventGame1SaveComponent", "EventGame2SaveComponent",
                                        "EventGame3SaveComponent"};

void PackInt(Packed& p, int value) { p(value); }
void PackFlag(Packed& p, std::string_view text) {
    bool on = Number(text) == 1;
    p(on);
}
void PackText(Packed& p, const std::string& text) {
    auto units = ToUtf16(text);
    if (units.empty() || units.size() > 0x7FFF) throw std::runtime_error("a name is empty or too long");
    auto length = static_cast<std::int16_t>(units.size());
    p(length)(units, units.size());
}

// Packs numbers one after the other. `kinds` has a letter for each: i for int, l for long, f for flag. The letter c
// stands for a cell: x, y and z, of which z isn't packed. Returns how many numbers were used.
std::size_t PackNumbers(Packed& p, const std::vector<std::string>& numbers, std::string_view kinds) {
    std::size_t at = 0;
    for (const char kind : kinds) {
        if (kind == 'i') PackInt(p, Number(numbers.at(at++)));
        if (kind == 'f') PackFlag(p, numbers.at(at++));
        if (kind == 'l') {
            auto value = Long(numbers.at(at++));
            p(value);
        }
        if (kind == 'c') {
            BoardPosition cell{Number(numbers.at(at)), Number(numbers.at(at + 1))};
            p(cell);
            at += 3;
        }
    }
    return at;
}

void PackPiece(Packed& p, const std::string& text) {  // Example: "1001:0,0,1;39,39,1;" (type, cells).
    const auto parts = Parts(text, ':');
    PackInt(p, Number(parts.at(0)));
    if (parts.size() > 1)
        for (const auto& position : Parts(parts[1], ';')) {
            auto cell = BoardPosition::Parse(position);
            p(cell);
        }
}
// Example: "3,4,1,2,1,7000101,5," (cell, amount, IsComplete, then each piece type with its count).
void PackReward(Packed& p, const std::string& text) {
    const auto numbers = Parts(text, ',');
    OrderedMap<int, int> counts;
    for (std::size_t i = PackNumbers(p, numbers, "cif"); i < numbers.size(); i += 2)
        counts.emplace(Number(numbers[i]), Number(numbers.at(i + 1)));
    for (const auto& [piece, count] : counts) {
        PackInt(p, piece);
        PackInt(p, count);
    }
}
// Example: "Level,7,3,1,0,2:1" (key, seed, count, fixed list, IsUsed).
void PackSequence(Packed& p, const std::string& text) {
    const auto parts = Parts(text, ':'), values = Parts(parts.at(0), ',');
    PackText(p, values.at(0));
    PackInt(p, Number(values.at(1)));
    PackInt(p, Number(values.at(2)));
    PackFlag(p, parts.size() > 1 ? parts[1] : "0");
    for (std::size_t i = 3; i < values.size(); ++i) {
        const int index = Number(values[i]);
        if (index < 0 || index > 255) throw std::runtime_error("not a number from 0 to 255: " + values[i]);
        auto byte = static_cast<std::uint8_t>(index);
        p(byte);
    }
}

using Pack = void (*)(Packed&, const std::string&);
void PackList(Json* list, Pack pack) {
    if (!list || !list->is_array()) return;
    EditTexts(list, [&](std::string& text) {
        Packed packed;
        pack(packed, text);
        text = ToUtf8(packed.Text());
        return true;
    });
}
constexpr std::pair<std::string_view, Pack> kBoardLists[] = {
    {"Pieces", PackPiece},
    {"Rewards", PackReward},
    {"Lives", [](Packed& p, const std::string& text) { PackNumbers(p, Parts(text, ','), "icflfl"); }},
    {"Loops", [](Packed& p, const std::string& text) { PackNumbers(p, Parts(text, ','), "ii"); }},
    {"Buildings", [](Packed& p, const std::string& text) { PackNumbers(p, Parts(text, ','), "icil"); }},
};

std::string PackedQuest(const Json& quest) {
    Packed p;
    PackText(p, quest.at("Id").get<std::string>());
    PackInt(p, quest.at("State").get<int>());
    PackInt(p, quest.at("ActiveTasksOrder").get<int>());
    return ToUtf8(p.Text());
}
std::string PackedTask(const Json& task) {
    Packed p;
    PackText(p, task.at("Id").get<std::string>());
    PackInt(p, task.at("State").get<int>());
    if (!task.contains("CurrentValue")) return ToUtf8(p.Text());
    PackInt(p, task["CurrentValue"].get<int>());
    if (task.contains("TargetValue")) {
        std::u16string mark = u"A";
        p(mark, 1);
        PackInt(p, task["TargetValue"].get<int>());
    }
    return ToUtf8(p.Text());
}
}  // namespace

void PackSequences(Json& save) { PackList(PlayerPart(save, "SequenceSaveComponent", "Sequences"), PackSequence); }

void PackBoards(Json& save) {
    for (const auto field : kFields)
        for (const auto& [list, pack] : kBoardLists) PackList(IslandPart(save, field, "FieldDefComponent", list), pack);
}

void PackQuests(Json& save) {
    for (const auto field : kFields)
        for (const char* list : {"ActiveQuests", "PendingRecurringQuests"}) {
            auto* quests = IslandPart(save, field, "QuestSaveComponent", list);
            if (!quests || !quests->is_array()) continue;
            for (auto& quest : *quests) {
                auto& data = quest.at("Data");
                Json packed = {PackedQuest(data.at("Quest"))};
                for (const auto& task : data.at("Tasks")) packed.push_back(PackedTask(task));
                data = std::move(packed);
            }
        }
}

void EditCounts(Json& save, const std::function<void(std::string_view, int&)>& edit) {
    auto* quests = MainIslandPart(save, "QuestSaveComponent", "ActiveQuests");
    if (!quests || !quests->is_array()) return;
    for (auto& quest : *quests) {
        auto& data = quest.at("Data");
        for (std::size_t i = 1; i < data.size(); ++i) {  // Entry 0 is the quest itself.
            Packed task(ToUtf16(data[i].get<std::string>()));
            std::int16_t length = 0;
            std::u16string name;
            int state = 0, done = 0;
            task(length)(name, static_cast<std::uint16_t>(length))(state)(done);
            const int before = done;
            if (task.Good()) edit(ToUtf8(name), done);
            if (done == before) continue;
            Packed now;
            now(length)(name, name.size())(state)(done);
            data[i] = ToUtf8(now.Text());
        }
    }
}
