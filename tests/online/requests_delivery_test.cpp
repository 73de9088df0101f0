#include "online/requests_delivery.h"
#include <gtest/gtest.h>

namespace {
struct Post : IRequestsDelivery {
    bool TryAddRequestToQueue(const RequestsDeliveryDef& request, const Queue&) override {
        return request.RequestData != "no";
    }
    void PerformRequest(const RequestsDeliveryDef& request, Later<bool> on_complete) override {
        under_way.emplace_back(request.RequestData, std::move(on_complete));
    }
    void End(std::size_t which, bool good) {
        const auto call = under_way.at(which).second;
        under_way.erase(under_way.begin() + static_cast<std::ptrdiff_t>(which));
        call(good);
    }
    std::vector<std::pair<std::string, Later<bool>>> under_way;
};

TEST(RequestsDelivery, RetriesEachRequestUntilItSucceeds) {
    const auto delivery = New<RequestsDeliveryManager>();
    const auto post = New<Post>();
    const auto add = [&](const std::string& what) {
        return delivery->AddRequestToQueue({.RequestType = RequestsDeliveryIds::ClaimGift, .RequestData = what});
    };
    EXPECT_FALSE(add("a")) << "nobody delivers it";
    delivery->RegisterTransport(RequestsDeliveryIds::ClaimGift, post);
    EXPECT_FALSE(add("no"));
    for (const char* what : {"a", "b", "c"}) EXPECT_TRUE(add(what));
    delivery->MaxConcurrentRequests = 2;
    delivery->PerformRequests();
    delivery->PerformRequests();
    ASSERT_EQ(post->under_way.size(), 2U) << "none twice";
    post->End(0, false);
    post->End(0, true);
    EXPECT_TRUE(add("d"));
    delivery->PerformRequests();
    ASSERT_EQ(post->under_way.size(), 2U);
    EXPECT_EQ(post->under_way[0].first, "c");
    EXPECT_EQ(post->under_way[1].first, "a") << "it failed, so it waited longer";
    post->End(1, true);
    post->End(0, true);
    ASSERT_EQ(delivery->GetRequestsQueue().size(), 1U);
    EXPECT_EQ(delivery->GetRequestsQueue().front().Index, 4);
}
}  // namespace
