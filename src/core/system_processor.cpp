#include "core/system_processor.h"
#include <algorithm>
#include "engine/base/clock.h"

void ECSSystemProcessor::RegisterSystem(IECSSystem& system) {
    if (!IsRegistered(system)) systems_.emplace_back(&system);
}
void ECSSystemProcessor::UnRegisterSystem(const IECSSystem& system) {
    // Don't erase the entry, only set it to null: Update() may be going through the list.
    for (auto& s : systems_)
        if (s == &system) s = nullptr;
}
bool ECSSystemProcessor::IsRegistered(const IECSSystem& system) const {
    return std::ranges::any_of(systems_, [&](auto& s) { return s == &system; });
}
void ECSSystemProcessor::Update() {
    for (std::size_t i = 0; i < systems_.size(); ++i)
        if (auto* system = systems_[i].Get())
            Guarded(*system, [&] {
                if (system->IsExecuteable()) system->Execute();
            });
    std::erase_if(systems_, [](auto& s) { return !s; });
}

ECSSystemProcessor& ECSService::SystemProcessor() {
    static Handle<ECSSystemProcessor> processor;
    if (!processor) {
        auto* object = Scene::Add("_ECSProcessor");
        object->stays = true;
        processor = object->Add<ECSSystemProcessor>();
    }
    return *processor;
}

std::shared_ptr<void> ECSService::PauseSystems() {
    struct Stillness {
        const Handle<ECSSystemProcessor> systems = &SystemProcessor();
        Stillness() { Set(true); }
        ~Stillness() { Set(false); }
        Stillness(const Stillness&) = delete;
        void Set(bool still) const {
            Clock::scale = still ? 0 : 1;
            if (systems) systems->Owner()->SetActive(!still);
        }
    };
    static std::weak_ptr<Stillness> shared;
    auto stillness = shared.lock();
    if (!stillness) shared = stillness = std::make_shared<Stillness>();
    return stillness;
}
