#include "core/addresses.h"

namespace {
Addresses& All() {
    static Addresses all = QvEditorSettings<Addresses>::Instance();
    return all;
}
}  // namespace

void Addresses::Describe(Members& m) {
    m("backend", Backend)("time", Time)("promoCodes", PromoCodes)("bundles", Bundles);
    m("terms", Terms)("privacy", Privacy)("support", Support)("store", Store);
    m("gameToken", GameToken)("promoCodesKey", PromoCodesKey);
    m("inbox", Inbox)("facebook", Facebook)("log", Log)("logKey", LogKey);
}
const Addresses& Addresses::Get() { return All(); }
void Addresses::UseServer(std::string_view address) {
    auto& all = All();
    for (auto* one : {&all.Backend, &all.Time, &all.PromoCodes, &all.Bundles, &all.Inbox}) *one = address;
    const auto page = [address](const char* name) { return address.empty() ? "" : std::string(address) + name; };
    all.Facebook = page("/facebook");
    all.Store = page("/store");
    all.Log = page("/log");
    all.Terms = page("/terms");
    all.Privacy = page("/privacy");
    all.Support = page("/help");
}
