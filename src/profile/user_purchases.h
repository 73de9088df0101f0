// The player's balances, one record for each currency. All buying, earning and spending ends here.
#pragma once
#include "core/entity.h"

struct StorageItem {
    std::string Currency;  // its name
    int Amount = 0;
    int SpentAmount = 0, BoughtAmount = 0;    // since the beginning; what was earned counts as bought
    int EarnedAmount = 0;                     // nothing adds to it
    std::string Serialize() const;            // "id,amount,spent,bought,earned"
    bool Deserialize(std::string_view text);  // a currency that is no more has no name
};

class UserPurchasesComponent : public Component<UserPurchasesComponent>, public IECSSerializeable {
public:
    StorageItem& GetStorageItem(std::string_view currency);  // made when it is asked for first; stays where it is
    void Describe(Members& m) override;

private:
    OrderedMap<std::string, std::unique_ptr<StorageItem>> items_;
};
