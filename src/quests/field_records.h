// A design table of the island that is played whose records are made into objects when they are needed, by their Id.
#pragma once
#include "core/game_data.h"
#include "engine/base/json_fwd.h"

class FieldRecords {
public:
    // False where the island has no such table, or none that can be read: then there are no records.
    // Of two with one name only the first counts; the log tells.
    bool Read(const GameDataManager& hub, std::string_view table);

    bool Contains(std::string_view id) const { return records_.contains(id); }
    const Json* Find(std::string_view id) const;
    std::vector<std::string> Ids() const;  // in the table's order

    // A new one each time; none for an unknown id and, with the reason in the log, for a record that can't be read.
    template <class T>
    std::shared_ptr<T> Make(std::string_view id) const {
        std::shared_ptr<T> made;
        const Json* record = Find(id);
        const auto read = record ? ReadRecord(*record, made) : ReadDone();
        if (read) return made;
        LogBook::Error(std::string(id) + ": " + read.error());
        return nullptr;
    }

private:
    OrderedMap<std::string, std::shared_ptr<const Json>> records_;
};
