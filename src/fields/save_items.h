// Records for the saves of islands: pieces, their work and rewards, and balloons. Each record is saved as one string.
#pragma once
#include <optional>
#include <vector>
#include "core/packed.h"
#include "engine/base/geometry.h"
#include "engine/base/ordered_map.h"

// The cells of all pieces of one type.
struct PieceSaveItem : PackedRecord<PieceSaveItem> {
    int Id = 0;
    std::vector<BoardPosition> Positions;
    void Describe(Packed& p);
};

// How much work was done on a piece, and the piece's timers.
struct LifeSaveItem : PackedRecord<LifeSaveItem> {
    BoardPosition Position;
    int Step = 0;
    bool IsStartTimer = false;
    std::int64_t StartTimeTimer = 0;
    bool IsStartCooldown = false;
    std::int64_t StartTimeCooldown = 0;
    void Describe(Packed& p) { p(Step)(Position)(IsStartTimer)(StartTimeTimer)(IsStartCooldown)(StartTimeCooldown); }
};

// The pieces that a piece, such as a chest, will still give to the player. `IsComplete`: the player can take them now.
struct RewardsSaveItem : PackedRecord<RewardsSaveItem> {
    BoardPosition Position;
    OrderedMap<int, int> Reward;  // How many pieces of each type.
    int RewardAmount = 0;         // Total number of pieces before any was taken.
    bool IsComplete = false;
    void Describe(Packed& p);
};

struct BuildingSaveItem : PackedRecord<BuildingSaveItem> {  // An unfinished building.
    int Id = 0;
    BoardPosition Position;
    // A BuildingState. Waiting is loaded as Warning, because the building's speech bubble is closed after loading.
    int State = 0;
    std::int64_t StartTime = 0;
    void Describe(Packed& p);
};

// How many rounds of work mines of one type have left until their next level. -1: they have reached the last one.
// `Uid`: the piece type.
struct LoopSaveItem : PackedRecord<LoopSaveItem> {
    int Uid = 0, Value = 0;
    void Describe(Packed& p) { p(Uid)(Value); }
};

// The level of a wonder or of its plinth, and the points towards its next level.
struct UpgradeablePieceSaveItem {
    int Id = 0;
    BoardPosition Position;
    int Level = 0, Points = 0;
    std::string Serialize() const;  // Returns "id,x,y,z,level,points".
    bool Deserialize(std::string_view text);
};

struct WorkerSaveItem {  // A red-cap helper. `Delay`: seconds of work left.
    BoardPosition Position;
    int Delay = 0;
    std::string Serialize() const;  // Returns "x,y,z,delay".
    bool Deserialize(std::string_view text);
};

// A balloon over the board that sells a piece. `Payload`: the piece type.
struct CloneBalloonSaveItem {
    Vec2 Position;
    int Payload = 0;
    bool IsSale = false;
    std::string Serialize() const;  // Returns "x,y;payload;sale".
    bool Deserialize(std::string_view text);
};
