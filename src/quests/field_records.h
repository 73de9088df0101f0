// One table of the played island, such as its quests, kept as JSON. Make() creates an object from the record with a
// given id.
#pragma once
#include "core/game_data.h"
#include "engine/base/json_fwd.h"

class FieldRecords {
public:
    // Returns false if the island has no such table, or if the table is invalid. Then this object contains no records.
    // If several records have the same Id, the first one is used and an error is logged.
    bool Read(const GameDataManager& hub, std::string_view table);

    bool Contains(std::string_view id) const { return records_.contains(id); }
    const Json* Find(std::string_view id) const;
    std::vector<std::string> Ids() const;  // In table order.

    // Creates a new object each time. Null if the id is unknown, or if the record is invalid, which is logged.
    template <class T>
    std::shared_ptr<T> Make(std::string_view id) const {
        std::shared_ptr<T> made;
        const Json* record = Find(id);
        const auto read = record ? ReadRecord(*record, made) : ReadResult();
        if (read) return made;
        LogBook::Error(std::string(id) + ": " + read.error());
        return nullptr;
    }

private:
    OrderedMap<std::string, std::shared_ptr<const Json>> records_;
};
