#include "core/pool_container.h"
#include "engine/scene/frame.h"
#include "engine/scene/tween.h"

SceneObject* JxPoolContainer::Take(std::string_view name) {
    const auto content = ContentService::Current();
    auto& pool = pools_[std::string(name)];
    if (!pool) {
        auto* model = content ? content->GetObjectByName(name) : nullptr;
        if (!model) return nullptr;
        pool = std::make_unique<Pool>([model = Share(model)] { return Templates::Copy(*model); });
    }
    return TakeFrom(*pool);
}
SceneObject* JxPoolContainer::Take(SceneObject& model) {
    if (!pools_by_model_.contains(model.Id())) {
        ForgetLostModels();
        const Handle handle = &model;
        pools_by_model_[model.Id()] = {handle, std::make_unique<Pool>([handle] { return Templates::Copy(*handle); })};
    }
    return TakeFrom(*pools_by_model_[model.Id()].pool);
}
void JxPoolContainer::ForgetLostModels() {
    std::erase_if(pools_by_model_, [this](const auto& entry) {
        const auto& [model, pool] = entry.second;
        if (!model) std::erase_if(pools_of_, [&](const auto& object) { return object.second == pool.get(); });
        return !model;
    });
}
SceneObject* JxPoolContainer::TakeFrom(Pool& pool) {
    const auto object = pool.Take();
    pools_of_[object->Id()] = &pool;
    return object.get();
}

void JxPoolContainer::Return(SceneObject& object) {
    const auto pool = pools_of_.find(object.Id());
    if (pool == pools_of_.end()) object.Destroy();
    else pool->second->Return(object);  // Throws if the object was returned already.
}
void JxPoolContainer::Return(SceneObject& object, double seconds) {
    const Later<> give_back{this, [this, late = Handle(&object)] {
                                if (late) Return(*late);
                            }};
    if (seconds <= 0) return Frame::AtEnd(give_back);
    // OnEnd also runs if the tween is killed, so the object always returns to its pool.
    Tween(this).Wait(seconds).OnEnd([give_back] { give_back(); });
}
