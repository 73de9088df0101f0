// The small records in which the profile keeps the boards of islands and the balloons over them. Each is stored as one
// text.
#pragma once
#include <optional>
#include <vector>
#include "core/packed.h"
#include "engine/base/geometry.h"
#include "engine/base/ordered_map.h"

struct PieceSaveItem : PackedRecord<PieceSaveItem> {  // all cells that hold one type of piece
    int Id = 0;
    std::vector<BoardPosition> Positions;
    void Describe(Packed& p);
};

struct LifeSaveItem : PackedRecord<LifeSaveItem> {  // how far a piece is worked off, and its timers
    BoardPosition Position;
    int Step = 0;
    bool IsStartTimer = false;
    std::int64_t StartTimeTimer = 0;
    bool IsStartCooldown = false;
    std::int64_t StartTimeCooldown = 0;
    void Describe(Packed& p) { p(Step)(Position)(IsStartTimer)(StartTimeTimer)(IsStartCooldown)(StartTimeCooldown); }
};

struct RewardsSaveItem : PackedRecord<RewardsSaveItem> {  // what a piece has still to hand out
    BoardPosition Position;
    OrderedMap<int, int> Reward;  // how many of each type
    int RewardAmount = 0;         // when it was filled
    bool IsComplete = false;
    void Describe(Packed& p);
};

struct BuildingSaveItem : PackedRecord<BuildingSaveItem> {  // a building that is not finished
    int Id = 0;
    BoardPosition Position;
    int State = 0;  // a BuildingState; one that waited comes back with its warning
    std::int64_t StartTime = 0;
    void Describe(Packed& p);
};

struct LoopSaveItem : PackedRecord<LoopSaveItem> {  // how often a mine can still be worked
    int Uid = 0, Value = 0;
    void Describe(Packed& p) { p(Uid)(Value); }
};

struct UpgradeablePieceSaveItem {
    int Id = 0;
    BoardPosition Position;
    int Level = 0, Points = 0;
    std::string Serialize() const;  // "id,x,y,z,level,points"
    bool Deserialize(std::string_view text);
};

struct WorkerSaveItem {  // a helper, and the seconds of work that he has left
    BoardPosition Position;
    int Delay = 0;
    std::string Serialize() const;  // "x,y,z,delay"
    bool Deserialize(std::string_view text);
};

struct CloneBalloonSaveItem {  // a balloon over the board that offers a piece
    Vec2 Position;
    int Payload = 0;
    bool IsSale = false;
    std::string Serialize() const;  // "x,y;payload;sale"
    bool Deserialize(std::string_view text);
};
