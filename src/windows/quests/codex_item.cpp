#include "windows/quests/codex_item.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/haptic_feedback.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "engine/scene/moves.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "trade/flights.h"

namespace {
const InTemplates<CodexItemView, AnyListItem> registered("CodexItemView");
constexpr Vec2 kSizeWithoutCaption{208, 158}, kSizeWithCaption{188, 262};
constexpr float kSmallestPiece = 90, kLargestPiece = 155;

float SizeOf(int piece, std::size_t index, std::size_t count) {
    if (PieceType::Is(piece, PieceTypeFilter::Ingredient)) return kSmallestPiece;
    if (PieceType::Is(piece, PieceTypeFilter::Multicellular)) return kLargestPiece;
    return Lerp(kSmallestPiece, kLargestPiece, static_cast<double>(index) / static_cast<double>(count));
}

// The text below a piece. Pieces that turn into a currency show how much they give, all others their name. Ingredients,
// toys and pieces of events always show their name.
std::string CaptionOf(int piece) {
    using enum PieceTypeFilter;
    const auto* def = GetPieceDef(piece);
    if (!def) return "";
    const int last = New<MatchDefinitionComponent>()->GetLast(piece);
    const bool plain = !PieceType::Is(last, Ingredient) && !PieceType::Is(last, Extra) && !PieceType::Is(last, Event);
    if (def->SpawnResources && plain) return CurrencyText::Of(*def->SpawnResources);
    const auto name = PieceType::Parse(piece);
    return LocalizationService::Get("piece.name." + name, name);
}
}  // namespace

void CodexItemView::Fill(List& list, std::vector<CodexItemDef> chain, int columns) {
    for (std::size_t i = 0; i < chain.size(); ++i)
        if (i + 1 == chain.size() || static_cast<int>(i + 1) % columns == 0) chain[i].ShowArrow = false;
    list.Fill<CodexItemView>(chain);
    for (int i = 0; i < list.Size(); ++i) {
        const float side = SizeOf(chain[i].Piece, i, chain.size());
        list.At<CodexItemView>(i)->piece_->box->SetSize({side, side});
    }
}

void CodexItemView::Describe(Fields<CodexItemView>& f) {
    f.Bind("#Piece", &CodexItemView::piece_).Bind("#(?)", &CodexItemView::question_);
    f.Bind("#Shine", &CodexItemView::shine_).Bind("#Gift", &CodexItemView::gift_);
    f.Bind("#Hand", &CodexItemView::hand_).Bind("#Axe", &CodexItemView::axe_);
    f.Bind("#Arrow", &CodexItemView::arrow_).Bind("#Basket", &CodexItemView::basket_);
    f.Bind("#Premium", &CodexItemView::premium_).Bind("#RoundBack", &CodexItemView::disc_);
    f.Bind("#Caption", &CodexItemView::caption_);
}
void CodexItemView::OnCreated() {
    Owner()->Get<Button>()->OnClick.Connect(this, [this] { OnClick(); });
}

std::string CodexItemView::Picture() const { return PieceType::Parse(Item().Piece); }

void CodexItemView::OnFill() {
    const auto& item = Item();
    const bool garden = PieceType::Is(item.Piece, PieceTypeFilter::Garden);
    StopGift();
    arrow_->SetActive(item.ShowArrow && !garden);
    basket_->SetActive(item.ShowArrow && garden);
    premium_->SetActive(PieceType::Is(item.Piece, PieceTypeFilter::Multicellular));
    caption_->Owner()->SetActive(!item.HideCaption);
    Owner()->box->SetSize(item.HideCaption ? kSizeWithoutCaption : kSizeWithCaption);
    if (!item.HideCaption) caption_->SetText(CaptionOf(item.Piece));
    ShowPiece();
    if (item.State != CodexItemState::PendingReward) return;
    // The gift hops every three seconds, at a different time than its neighbours.
    gift_->SetActive(true);
    Tween(this)
        .Tagged(gift_)
        .Append(ScaleTo(&*gift_, {1.14F, 0.86F, 1}, 0.12))
        .Append(ScaleTo(&*gift_, {0.92F, 1.12F, 1}, 0.12))
        .Append(ScaleTo(&*gift_, 1, 0.14))
        .Wait(2.6)
        .Loop()
        .StartAt(0.4 + 0.7 * (Index() % 4));
}

void CodexItemView::OnReturned() {
    StopGift();
    // Removes the picture: otherwise, it would be loaded again when the pool reuses this item.
    piece_->Find("icon")->Get<Image>()->SetSprite(std::shared_ptr<const Sprite>());
}

void CodexItemView::ShowPiece() {
    using enum CodexItemState;
    using enum PieceTypeFilter;
    const auto [piece, state] = std::pair(Item().Piece, Item().State);
    const bool locked = state == FullLock || state == PartLock;
    piece_->SetActive(state != PendingReward);
    piece_->SetScale({1, 1, 1});
    auto& icon = *piece_->Find("icon")->Get<Image>();
    icon.SetSprite(Picture());
    icon.SetMaterial(locked ? Material::Named("CodexLockedMaterial") : nullptr);
    question_->SetActive(state == FullLock);
    shine_->SetActive(state == PendingReward || state == Highlighted);
    shine_->SetScale({1, 1, 1});
    disc_->SetSprite(state == Highlighted ? "ui_disc_gold" : "ui_disc");
    hand_->SetActive(state == Unlocked && PieceType::Is(piece, Ingredient));
    axe_->SetActive(state == Unlocked && PieceType::Is(piece, Holder) && PieceType::Is(piece, Obstacle));
}

void CodexItemView::StopGift() {
    Tween::Kill(gift_);
    gift_->SetActive(false);
    gift_->SetScale({1, 1, 1});
}

void CodexItemView::ClaimReward() {
    if (Item().State != CodexItemState::PendingReward) return;
    const auto codex = GameData<CodexDataManager>();
    const auto reward = std::exchange(item_.PendingReward, {});
    item_.State = CodexItemState::Unlocked;
    const auto earned = codex ? codex->ClaimRewardForPiece(Item().Piece) : nullptr;
    if (!earned) return OnFill();  // If the gift is gone already, show only the piece.
    PlaySound(SoundId::GiftOpen);
    HapticFeedback::CodexGiftOpen();
    AnalyticsService::Current()->SendPurchase("screen_collection", "item1", {}, reward);
    OpenGift();
    Tween(this).Tagged(gift_).Wait(0.4).Call([this, earned] { earned->Fly(ScreenPoint(*piece_->box)); });
}

// Animates the gift: light appears, then the piece comes out of the box.
void CodexItemView::OpenGift() {
    Tween::Kill(gift_);
    ShowPiece();
    shine_->SetActive(true);
    piece_->SetScale({0, 0, 1});
    Tween(this)
        .Tagged(gift_)
        .Append(ScaleTo(&*gift_, {1.25F, 0.7F, 1}, 0.14))
        .Append(ScaleTo(&*gift_, {0.8F, 1.3F, 1}, 0.12))
        .Append(ScaleTo(&*gift_, 0, 0.16).Ease(Ease::InBack))
        .Insert(0.14, ScaleTo(&*shine_, 1.12, 0.26).Ease(Ease::OutBack))
        .Insert(0.36, ScaleTo(&*piece_, 1, 0.5).Ease(Ease::OutBack))
        .Insert(0.8, ScaleTo(&*shine_, 0, 0.4).Ease(Ease::InBack))
        .Call([this] {
            StopGift();
            shine_->SetActive(false);
        });
}
