// A card for one reward of an offer. The card of a chest has a button that shows the possible contents.
#pragma once
#include "engine/ui/label.h"
#include "monetization/offer_data_manager.h"
#include "ui/icon.h"
#include "ui/list.h"

class OfferReward : public ListItem<OfferDef::Reward> {
public:
    static void Describe(Fields<OfferReward>& f);
    void OnFill() override;
    void OnClickInfo();

private:
    Handle<Icon> icon_;
    Handle<Label> amount_;
    Handle<SceneObject> info_;  // Null on small cards.
};
