// One of the things that an offer holds, on a card of its own. A chest tells what may be in it.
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
    Handle<SceneObject> info_;  // small cards have none
};
