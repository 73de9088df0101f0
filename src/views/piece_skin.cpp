#include "views/piece_skin.h"
#include <numeric>
#include "engine/system/random.h"

namespace {
const InTemplates<PieceSkin> plain("PieceSkin");
const InTemplates<OrdinalPieceSkin, PieceSkin> ordinal("OrdinalPieceSkin");
const InTemplates<RandomPieceSkin, PieceSkin> random("RandomPieceSkin");
}  // namespace

void Skin::Describe(Fields<Skin>& f) {
    f.Field("Weight", &Skin::Weight).Field("Name", &Skin::Name).Field("Offset", &Skin::Offset);
}
void PieceSkin::Describe(Fields<PieceSkin>& f) {
    f.Bind("View/body", &PieceSkin::image_).Field("skins", &PieceSkin::skins_);
}
void PieceSkin::Show(int index) {
    if (skins_.empty()) return;
    if (!own_) own_ = {.Name = image_->SpriteName(), .Offset = image_->Owner()->Position().Flat()};
    Put(skins_[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(skins_.size()) - 1))]);
}
void PieceSkin::Put(const Skin& skin) {
    image_->SetSprite(skin.Name);
    image_->Owner()->SetPosition(skin.Offset);
}
void PieceSkin::OnReturned() {
    if (own_) Put(*own_);
}

void RandomPieceSkin::Init(int) {
    const int total =
        std::accumulate(Skins().begin(), Skins().end(), 0, [](int sum, const Skin& skin) { return sum + skin.Weight; });
    Show(Choose(Random::Shared().Below(total + 1)));
}
int RandomPieceSkin::Choose(int draw) const {
    int sum = 0;
    for (int index = 0; const auto& skin : Skins()) {
        if ((sum += skin.Weight) >= draw) return index;
        ++index;
    }
    return 0;
}
