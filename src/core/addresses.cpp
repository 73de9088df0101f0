#include "core/addresses.h"

namespace {
Addresses& All() {
    static Addresses all = QvEditorSettings<Addresses>::Instance();
    return all;
}
}  // namespace

void Addresses::Describe(Members& m) {
    m("backend", Backend)("time", Time)("promoCodes", PromoCodes)("packages", Packages)("bundles", Bundles);
    m("terms", Terms)("privacy", Privacy)("support", Support)("gameToken", GameToken)("promoCodesKey", PromoCodesKey);
}
const Addresses& Addresses::Get() { return All(); }
void Addresses::UseServer(std::string_view address) {
    auto& all = All();
    for (auto* one : {&all.Backend, &all.Time, &all.PromoCodes, &all.Packages, &all.Bundles}) *one = address;
}
