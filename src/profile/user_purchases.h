// The player's balances, one record for each currency.
#pragma once
#include "core/entity.h"

struct StorageItem {
    std::string Currency;
    int Amount = 0;
    // Totals since the player began. Earned amounts count as bought, too.
    int SpentAmount = 0, BoughtAmount = 0;
    int EarnedAmount = 0;           // Unused, but part of the save format.
    std::string Serialize() const;  // As "id,amount,spent,bought,earned".
    // Leaves `Currency` empty if that currency no longer exists.
    bool Deserialize(std::string_view text);
};

class UserPurchasesComponent : public Component<UserPurchasesComponent>, public IECSSerializeable {
public:
    // Returns the record of a currency, and creates it if it is missing. The reference stays valid.
    StorageItem& GetStorageItem(std::string_view currency);
    void Describe(Members& m) override;

private:
    OrderedMap<std::string, std::unique_ptr<StorageItem>> items_;
};
