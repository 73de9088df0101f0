#include "quests/field_records.h"
#include "core/data_mapper.h"
#include "engine/base/json.h"
#include "fields/field_table.h"

bool FieldRecords::Read(const GameDataManager& hub, std::string_view table) {
    records_.clear();
    const std::string path = "configs/" + PlayedField(hub) + "_" + std::string(table) + ".data";
    const HybridConfigDataMapper file(path);
    if (!file.IsDataExists()) return false;
    auto rows = file.LoadData<std::vector<Json>>();
    if (!rows) LogBook::Error(rows.error());
    else
        for (auto& row : *rows) {
            std::string id = row.is_object() ? row.value("Id", "") : "";
            if (!records_.emplace(id, std::make_shared<const Json>(std::move(row))).second)
                LogBook::Error(path + ": two records have the id " + id + ", so the second one is ignored");
        }
    return rows.has_value();
}
const Json* FieldRecords::Find(std::string_view id) const {
    const auto found = records_.find(id);
    return found == records_.end() ? nullptr : found->second.get();
}
std::vector<std::string> FieldRecords::Ids() const {
    std::vector<std::string> ids;
    for (const auto& [id, record] : records_) ids.push_back(id);
    return ids;
}
