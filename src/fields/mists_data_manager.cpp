#include "fields/mists_data_manager.h"
#include "board/board_definition.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "economy/currency_helper.h"
#include "fields/field_table.h"
#include "fields/mist.h"
#include "render/queued_camera.h"
#include "ui/safe_queue.h"

namespace {
struct MistsFile {
    std::vector<MistDef> Mists;
    void Describe(Members& m) { m("Mists", Mists); }
};
}  // namespace

int MistDef::PieceId() const { return Piece.empty() ? PieceType::None : PieceType::Parse(Piece); }

void MistsDataManager::OnRegisterEntity(ECSEntity& entity) {
    DataManager::OnRegisterEntity(entity);
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (deal.Product == Currency::MistMana && deal.Amount > 0) UpdateAll();
        });
}
std::vector<MistDef> MistDef::AllOf(std::string_view field) {
    MistsFile file;
    ReadFieldTable(field, "mists", file);
    std::ranges::stable_sort(file.Mists, {}, [](const MistDef& mist) { return mist.Price.Amount; });
    return std::move(file.Mists);
}
void MistsDataManager::Reload() {
    observers_.clear();
    mists_ = MistDef::AllOf(PlayedField(*Hub()));
}

const MistDef* MistsDataManager::GetDef(BoardPosition cell) const {
    const auto found = std::ranges::find(mists_, cell, &MistDef::Position);
    return found == mists_.end() ? nullptr : &*found;
}
void MistsDataManager::Unregister(const MistDef& mist) {
    if (const auto found = observers_.find(&mist); found != observers_.end()) observers_.erase(found);
}
Handle<MistObserver> MistsDataManager::GetCurrent() const {
    for (const auto& mist : mists_)
        if (const auto found = observers_.find(&mist); found != observers_.end() && !found->second->IsFull())
            return found->second;
    return nullptr;
}
CurrencyPair MistsDataManager::ConvertIfUseless(const CurrencyPair& reward) const {
    if (reward.Currency != Currency::MistMana || GetCurrent()) return reward;
    return {Currency::Coins, reward.Amount};
}

void MistsDataManager::UpdateAll() {
    const MistDef* opened = nullptr;
    for (const auto& mist : mists_) {
        const auto found = observers_.find(&mist);
        if (found == observers_.end()) continue;
        const auto observer = found->second;
        const int pay =
            std::min(observer->Price() - observer->AlreadyPaid(), CurrencyHelper::Balance(Currency::MistMana));
        if (pay > 0 && CurrencyHelper::Spend({Currency::MistMana, pay})) {
            observer->Fill(pay);
            HapticFeedback::UseMana(observer->IsFull());
            PlaySound(SoundId::UseMana);
        }
        if (!observer->IsFull() || !observer->Open()) continue;
        AnalyticsService::Current()->SendMistCleared(mist.Uid);
        opened = &mist;
    }
    const CurrencyPair rest{Currency::MistMana, CurrencyHelper::Balance(Currency::MistMana)};
    if (const auto next = GetCurrent()) next->ShowProgress();
    else if (!mists_.empty() && rest.Amount > 0)  // No mist is left: exchange the light.
        if (const auto coins = CurrencyHelper::Buy({ConvertIfUseless(rest)}, rest))
            coins->Rise(mists_.back().Position.SetZ(BoardLayer::Piece));
    if (opened)
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_ISLAND, opened->Position.SetZ(BoardLayer::Piece),
                                 {.duration = 0.4});
}
