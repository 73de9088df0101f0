#include "core/addresses.h"

namespace {
Addresses& All() {
    static Addresses all = QvEditorSettings<Addresses>::Instance();
    return all;
}
}  // namespace

void Addresses::Describe(Members& m) {
    m("backend", Backend)("time", Time)("promoCodes", PromoCodes)("packages", Packages)("bundles", Bundles);
    m("terms", Terms)("privacy", Privacy)("support", Support)("store", Store)("gameToken", GameToken)("promoCodesKey",
                                                                                                      PromoCodesKey);
    m("inbox", Inbox)("facebook", Facebook)("log", Log)("logKey", LogKey);
}
const Addresses& Addresses::Get() { return All(); }
void Addresses::UseServer(std::string_view address) {
    auto& all = All();
    for (auto* one : {&all.Backend, &all.Time, &all.PromoCodes, &all.Packages, &all.Bundles, &all.Inbox})
        *one = address;
    all.Facebook = address.empty() ? "" : std::string(address) + "/facebook";
    all.Store = address.empty() ? "" : std::string(address) + "/store";
    all.Log = address.empty() ? "" : std::string(address) + "/log";
    all.Terms = address.empty() ? "" : std::string(address) + "/terms";
    all.Privacy = address.empty() ? "" : std::string(address) + "/privacy";
    all.Support = address.empty() ? "" : std::string(address) + "/help";
}
