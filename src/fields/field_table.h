// Reads design tables of islands, such as "configs/main_fogs.data".
#pragma once
#include "core/data_mapper.h"
#include "core/game_data.h"

std::string PlayedField(const GameDataManager& hub);  // Name of the played island.

// Returns false if the table can't be read. Then `to` is unchanged, and the log has the error.
template <class T>
bool ReadFieldTable(std::string_view field, std::string_view table, T& to) {
    const std::string path = "configs/" + std::string(field) + "_" + std::string(table) + ".data";
    auto read = HybridConfigDataMapper(path).LoadData<T>();
    if (read) to = *std::move(read);
    else LogBook::Error(read.error());
    return read.has_value();
}
template <class T>
bool ReadFieldTable(const GameDataManager& hub, std::string_view table, T& to) {
    return ReadFieldTable(std::string_view(PlayedField(hub)), table, to);
}
