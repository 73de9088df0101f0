#include "fields/mists_data_manager.h"
#include "fields/field_table.h"

namespace {
struct MistsFile {
    std::vector<MistDef> Mists;
    void Describe(Members& m) { m("Mists", Mists); }
};
}  // namespace

void MistsDataManager::Reload() {
    MistsFile file;
    ReadFieldTable(*Hub(), "mists", file);
    mists_ = std::move(file.Mists);
    std::ranges::stable_sort(mists_, {}, [](const MistDef& mist) { return mist.Price.Amount; });
}
