#include "fields/fogs_data_manager.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "engine/scene/tween.h"
#include "engine/system/plain_text.h"
#include "fields/field_data_manager.h"
#include "fields/field_def.h"
#include "fields/field_table.h"
#include "fields/fog_changes.h"
#include "profile/field_names.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "render/queued_camera.h"
#include "ui/safe_queue.h"

namespace {
struct FogsFile {
    std::vector<FogDef> Fogs;
    void Describe(Members& m) {
        if (!m.Enter("Fogs")) return m.Fail("the list 'Fogs' is missing");  // An empty list would be valid.
        m.Value(Fogs);
        m.Leave();
    }
};

void Report(const GameDataManager& hub, const FogDef& fog, bool cleared) {
    if (PlayedField(hub) == GameFieldNames::MAIN_FIELD_NAME) AnalyticsService::Current()->SendFog(fog.Uid, cleared);
}
}  // namespace

void FogsDataManager::OnRegisterEntity(ECSEntity& entity) {
    DataManager::OnRegisterEntity(entity);
    if (const auto codex = Hub()->GetComponent<CodexDataManager>())
        codex->OnBuilt.Connect(this, &FogsDataManager::OnPieceBuilt);
    if (const auto characters = Hub()->GetComponent<CharactersDataManager>())
        characters->OnUpdateSequence.Connect(this, &FogsDataManager::UpdateUnlockedStates);
    if (const auto purse = PurseService::Current()) purse->OnDeal.Connect(this, &FogsDataManager::OnDeal);
}

void FogsDataManager::OnDeal(const Deal& deal) {
    const auto touches = [&](std::string_view currency) {
        return deal.Product == currency || Holds(deal.Prices, currency, &CurrencyPair::Currency);
    };
    if (touches(Currency::Level)) {
        UpdateObservers();
        // Wait for the next frame, so that the new level is reported before its fogs.
        Tween(this).RealTime().Call([this] { UpdateUnlockedStates(); });
    }
    if (touches(Currency::Mana)) UpdateOffers();
}

void FogsDataManager::Reload() {
    fogs_.clear(), visible_.clear(), cleared_.clear(), observers_.clear();
    last_open_.reset(), asking_fog_.reset(), unlocked_.reset(), shown_.clear();
    FogsFile file;
    loaded_ = ReadFieldTable(*Hub(), "fogs", file);
    if (!loaded_) return;
    if (const auto island = Hub()->Profile ? Hub()->Profile->Field()->GetComponent<FieldDefComponent>() : nullptr)
        FitFogsToSave(file.Fogs, *island);
    const auto save = Hub()->Profile ? Hub()->Profile->Field()->GetComponent<FogSaveComponent>() : nullptr;
    const auto done = save ? save->CompleteFogIds() : std::vector<std::string>();
    for (auto& def : file.Fogs) {
        const auto fog = fogs_.emplace_back(std::make_shared<const FogDef>(std::move(def)));
        const bool cleared = Holds(done, fog->Uid);
        (cleared ? cleared_ : visible_).emplace(fog->GetCenter(), fog);
        if (cleared && fog->Uid == done.back()) last_open_ = fog;
    }
}

FogsDataManager::Fog FogsDataManager::GetDef(BoardPosition center) const {
    const auto fog = visible_.find(center);
    return fog == visible_.end() ? nullptr : fog->second;
}
std::optional<BoardPosition> FogsDataManager::GetFogPositionByUid(std::string_view uid) const {
    for (const auto& [center, fog] : visible_)
        if (fog->Uid == uid) return center;
    return std::nullopt;
}

void FogsDataManager::RemoveFog(BoardPosition center) {
    const auto fog = GetDef(center);
    if (!fog) return;
    last_open_ = fog;
    cleared_.emplace(center, fog);
    visible_.erase(visible_.find(center));
    Report(*Hub(), *fog, true);
    OnCleared(*fog);
}

bool FogsDataManager::IsLevelReached(const FogDef& fog) const {
    return Hub()->Profile->GetStorageItem(Currency::Level).Amount >= fog.Level;
}
bool FogsDataManager::IsPieceReached(const FogDef& fog) const {
    const int piece = fog.PieceId();
    return piece == PieceType::None || Hub()->Profile->Field()->GetComponent<FieldDefComponent>()->IsPieceBuilt(piece);
}
std::string FogsDataManager::MissingConditionText(const FogDef& fog) const {
    const auto says = [](const char* key, const auto& what) { return Format(LocalizationService::Get(key), what); };
    if (!fog.IsActive) return LocalizationService::Get("message.error.fogLock");
    if (!IsPieceReached(fog)) {
        const bool hero = PieceType::Is(fog.PieceId(), PieceTypeFilter::Character);
        const auto name = "piece.name." + fog.Piece;
        return says(hero ? "message.error.fogHero" : "message.error.fogPiece", LocalizationService::Get(name, name));
    }
    return IsLevelReached(fog) ? "" : says("message.error.fogLevel", fog.Level);
}

void FogsDataManager::UnregisterFogObserver(BoardPosition center) {
    if (const auto found = observers_.find(center); found != observers_.end()) observers_.erase(found);
}
Handle<IFogObserver> FogsDataManager::GetFogObserver(BoardPosition center) const {
    const auto found = observers_.find(center);
    return found == observers_.end() ? nullptr : found->second;
}
void FogsDataManager::UpdateFogObserver(int pieceId) {
    for (const auto& [center, fog] : OnBoard())
        if (const auto observer = GetFogObserver(center); observer && fog->PieceId() == pieceId)
            observer->UpdateResource(0);
}

void FogsDataManager::UpdateObservers() {
    for (const auto& [center, fog] : OnBoard())
        if (const auto observer = GetFogObserver(center)) observer->UpdateResource(0);
}

void FogsDataManager::OnPieceBuilt(int pieceId) {
    const auto save = Hub()->Profile ? Hub()->Profile->Field()->GetComponent<FieldDefComponent>() : nullptr;
    if (!save || save->IsPieceBuilt(pieceId)) return;
    if (const auto board = FirstBoard()) board->Events().Raise(TryUnlockItem{pieceId});
    save->BuildPiece(pieceId);
    UpdateFogObserver(pieceId);
    UpdateUnlockedStates();
}

bool FogsDataManager::IsHalfDone() const {
    return std::ranges::any_of(OnBoard(), [this](auto& entry) { return GetFogObserver(entry.first)->IsOpening(); });
}
void FogsDataManager::Finish() {
    for (const auto& [center, fog] : OnBoard())
        if (const auto observer = GetFogObserver(center); observer && observer->IsOpening()) observer->Open();
}

FogsDataManager::FogsByCenter FogsDataManager::OnBoard() const {
    FogsByCenter fogs;
    for (const auto& [center, fog] : visible_)
        if (GetFogObserver(center)) fogs.emplace(center, fog);
    return fogs;
}

FogsDataManager::Fog FogsDataManager::GetNextFog() const {
    const auto on_board = OnBoard();
    std::vector<Fog> fogs;
    for (const auto& [center, fog] : on_board)
        if (fog->IsActive) fogs.push_back(fog);  // Inactive fogs can't be cleared in this version of the game.
    if (std::ranges::any_of(on_board, [this](auto& entry) { return GetFogObserver(entry.first)->CanBeReached(); })) {
        std::vector<Fog> best;
        for (const auto condition : {&FogsDataManager::RequiredConditionReached, &FogsDataManager::IsPieceReached,
                                     &FogsDataManager::IsLevelReached})
            if (best.empty())
                std::ranges::copy_if(fogs, std::back_inserter(best),
                                     [&](const Fog& fog) { return (this->*condition)(*fog); });
        fogs = std::move(best);
    }
    const auto cheapest = std::ranges::min_element(fogs, {}, [](const Fog& fog) { return fog->Price.Amount; });
    return cheapest == fogs.end() ? nullptr : *cheapest;
}

bool FogsDataManager::CanBeLifted(BoardPosition center, const FogDef& fog, int lamplight) const {
    const auto observer = GetFogObserver(center);
    return observer && observer->CanBeCleared() && !observer->IsOpening() && fog.Price.Amount <= lamplight;
}
bool FogsDataManager::CanBeLifted(BoardPosition center, const FogDef& fog) const {
    return CanBeLifted(center, fog, CurrencyHelper::Balance(Currency::Mana));
}
bool FogsDataManager::CanAnyBeLifted(int lamplight) const {
    return std::ranges::any_of(visible_,
                               [&](auto& entry) { return CanBeLifted(entry.first, *entry.second, lamplight); });
}

bool FogsDataManager::IsAskedAbout(const Fog& fog) {
    if (!asking_fog_ || GetDef(asking_fog_->GetCenter()) != asking_fog_ ||
        !CanBeLifted(asking_fog_->GetCenter(), *asking_fog_)) {
        asking_fog_.reset();
        for (const auto& [center, other] : OnBoard())
            if (CanBeLifted(center, *other) && (!asking_fog_ || other->Price.Amount < asking_fog_->Price.Amount))
                asking_fog_ = other;
    }
    return fog && fog == asking_fog_;
}
void FogsDataManager::AskAbout(BoardPosition center) {
    const auto fog = GetDef(center);
    if (!fog || !CanBeLifted(center, *fog)) return;
    asking_fog_ = fog;
    UpdateOffers();
}
void FogsDataManager::UpdateOffers() {
    for (const auto& [center, fog] : OnBoard())
        if (const auto observer = GetFogObserver(center)) observer->UpdateOffer();
}

std::vector<GridArea> FogsDataManager::GetFoggedAreas() const {
    std::vector<GridArea> areas;
    for (const auto& [center, fog] : OnBoard())
        if (GetFogObserver(center)->IsActive()) areas.push_back({fog->Positions});
    for (const auto& [center, fog] : cleared_) areas.push_back({fog->Positions, true});
    if (const auto field = Hub()->GetComponent<FieldDataManager>()) {
        areas.push_back({field->HeightDifferenceCells(), true});
        areas.push_back({field->Settings().StartArea, true});
    }
    return areas;
}

void FogsDataManager::Focus(bool isShownIgnore) {
    Fog best;
    for (const auto& [center, fog] : OnBoard())
        if ((isShownIgnore || !Holds(shown_, fog)) && CanBeLifted(center, *fog) &&
            (!best || fog->Price.Amount < best->Price.Amount))
            best = fog;
    if (!best) return;
    shown_.push_back(best);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, best->GetCenter().SetZ(BoardLayer::Piece),
                             {.isAllLock = true, .nudge = true});
}

int FogsDataManager::ConvertFogIdToInt(std::string_view id) {
    if (id.empty()) return 0;
    constexpr std::string_view digits = "0123456789";
    const auto first = std::min(id.find_first_of(digits), id.size());
    return ReadInt(id.substr(first, id.find_first_not_of(digits, first) - first)).value_or(-1);
}

std::vector<FogsDataManager::Fog> FogsDataManager::GetUnlockedFogDefs() const {
    std::vector<Fog> unlocked;
    for (const auto& [center, fog] : OnBoard())
        if (RequiredConditionReached(*fog) && (fog->IsActive || GetFogObserver(center)->CanBeReached()))
            unlocked.push_back(fog);
    return unlocked;
}
void FogsDataManager::UpdateUnlockedStates() {
    const auto before = std::exchange(unlocked_, GetUnlockedFogDefs());
    if (!before) return;
    for (const auto& fog : std::vector(*unlocked_))
        if (!Holds(*before, fog)) {
            Report(*Hub(), *fog, false);
            OnUnlocked(*fog);
        }
}
