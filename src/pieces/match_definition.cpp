#include "pieces/match_definition.h"
#include <algorithm>
#include "board/board_logic.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"

std::shared_ptr<const MatchDefinitionComponent::Table> MatchDefinitionComponent::Load() {
    static std::shared_ptr<const Table> cache;
    if (cache) return cache;
    const auto loaded =
        ResourceConfigDataMapper("configs/matchDefinition.data").LoadData<OrderedMap<int, PieceMatchDef>>();
    if (!loaded) {
        LogBook::Error("[MatchDefinitionComponent] => Load: " + loaded.error());
        return std::make_shared<Table>();  // Empty: no piece can merge. The next call tries again.
    }
    auto table = std::make_shared<Table>();
    for (const auto& [id, def] : *loaded) table->emplace(id, def);
    return cache = std::move(table);
}

void MatchDefinitionComponent::OnRegisterEntity(ECSEntity& entity) {
    context_ = dynamic_cast<BoardLogicComponent*>(&entity);
}

const PieceMatchDef* MatchDefinitionComponent::Find(int pieceId) const {
    const auto found = table_->find(pieceId);
    return found == table_->end() ? nullptr : &found->second;
}

int MatchDefinitionComponent::Step(int pieceId, int PieceMatchDef::* link, bool skipSites) const {
    const auto* def = Find(pieceId);
    if (!def) return -1;
    for (std::size_t steps = 0; steps <= table_->size(); ++steps) {
        const int there = def->*link;
        if (!skipSites) return there;
        const auto* next = Find(there);
        if (!next) return def->IsIgnore ? -1 : there;
        if (!next->IsIgnore) return there;
        def = next;
    }
    return -1;  // Reached only if the table is wrong, and building sites follow each other in a circle.
}

std::vector<int> MatchDefinitionComponent::GetChain(int pieceId, bool skipSites) const {
    if (pieceId == -1) return {};
    std::vector<int> chain;
    for (int id = pieceId; id != -1 && !Holds(chain, id); id = GetPrevious(id)) chain.push_back(id);
    std::reverse(chain.begin(), chain.end());
    if (!skipSites) chain.resize(1);
    for (int id = GetNext(chain.back(), skipSites); id != -1 && !Holds(chain, id); id = GetNext(id, skipSites))
        chain.push_back(id);
    return chain;
}
int MatchDefinitionComponent::GetFirst(int pieceId) const {
    const auto chain = GetChain(pieceId);
    return chain.empty() ? -1 : chain.front();
}
int MatchDefinitionComponent::GetLast(int pieceId) const {
    const auto chain = GetChain(pieceId);
    return chain.empty() ? -1 : chain.back();
}
int MatchDefinitionComponent::GetIndexInChain(int pieceId) const {
    const auto chain = GetChain(pieceId);
    const auto at = std::find(chain.begin(), chain.end(), pieceId);
    return at == chain.end() ? -1 : static_cast<int>(at - chain.begin()) + 1;
}
int MatchDefinitionComponent::GetPieceAmountForMatch(int pieceId) const {
    const auto* def = Find(pieceId);
    return def ? def->Amount : -1;
}
std::vector<std::vector<int>> MatchDefinitionComponent::GetPattern(int pieceId) const {
    const auto* def = Find(pieceId);
    return def ? def->Pattern : std::vector<std::vector<int>>();
}
