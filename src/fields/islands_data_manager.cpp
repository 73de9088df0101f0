#include "fields/islands_data_manager.h"
#include "fields/field_table.h"

namespace {
struct IslandsFile {
    std::vector<IslandDef> Islands;
    void Describe(Members& m) { m("Islands", Islands); }
};
}  // namespace

void IslandsDataManager::Reload() {
    IslandsFile file;
    ReadFieldTable(*Hub(), "islands", file);
    islands_ = std::move(file.Islands);
}
