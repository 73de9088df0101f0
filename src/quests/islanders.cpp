#include "quests/islanders.h"
#include <algorithm>
#include <iterator>
#include "core/localization.h"

namespace {
constexpr Islander kAll[] = {{"SleepingBeauty", "#E046F8", 3000100},
                             {"PussInBoots", "#52CBD1", 3000200},
                             {"PaulBunyan", "#FA2F00", 3000300},
                             {"Mermaid", "#7AFFF6", 3000400},
                             {"PeterPan", "#FFFB00", 3000500},
                             {"RedHood", "#FF5936", 3000600},
                             {"Rapunzel", "#FFD12F", 3000700},
                             {"Pinocchio", "#FF0033", 3000800},
                             {"Sinbad", "#00BF73", 3000900},
                             {"Thumbelina", "#F32652", 3001000},
                             {"SnowWhite", "#F32652", 3001100},
                             {"Cinderella", "#00FFC5", 3001200},
                             {"Merlin", "#00FFC5", 3001300},
                             {"Mulan", "#00FFC5", 3001400},
                             {"WhiteRabbit", "#00FFC5", 3001500},
                             {"Chuck", "#00A0FF", -1},
                             {"Buck", "#00A0FF", -1},
                             {"Leprechaun", "#00A0FF", -1}};

template <class Key, class Member>
const Islander* Find(const Key& key, Member member) {
    const auto found = std::ranges::find(kAll, key, member);
    return found == std::end(kAll) ? nullptr : found;
}
}  // namespace

std::string Islander::Name() const {
    const std::string key = "conversation.character." + std::string(Id);
    return LocalizationService::Get(key, key);
}
const Islander* Islander::ById(std::string_view id) { return Find(id, &Islander::Id); }
const Islander* Islander::ByPiece(int piece) { return Find(piece, &Islander::PieceId); }
