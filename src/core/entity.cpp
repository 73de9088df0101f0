#include "core/entity.h"
#include "core/system_processor.h"

bool ECSEntity::Store(std::shared_ptr<IECSComponent> c) {
    const ComponentKey key = c->Guid();
    if (FindPart(key)) return false;
    IECSComponent& component = *c;
    parts_.push_back({key, std::move(c), nullptr});
    Attach(component);
    return true;
}

void ECSEntity::StoreInCollection(std::shared_ptr<IECSComponent> c) {
    const ComponentKey key = c->Guid();
    if (!FindPart(key))
        parts_.push_back({key, nullptr, std::make_shared<std::vector<std::shared_ptr<IECSComponent>>>()});
    const Part& part = *FindPart(key);
    if (part.one) throw std::logic_error(ClassName(typeid(*c)) + " is registered as a single component already");
    IECSComponent& component = *c;
    part.collection->push_back(std::move(c));
    Attach(component);
}

void ECSEntity::Attach(IECSComponent& c) {
    c.entity_ = this;
    if (auto* system = dynamic_cast<IECSSystem*>(&c)) ECSService::SystemProcessor().RegisterSystem(*system);
    c.OnRegisterEntity(*this);
}

void ECSEntity::UnRegisterComponent(IECSComponent& component) {
    const Part* part = FindPart(component.Guid());
    if (!part) return;
    const auto keep = Share(&component);
    if (part->collection) {
        if (std::erase(*part->collection, keep) == 0) return;
    } else {
        if (part->one != keep) return;
        parts_.erase(parts_.begin() + (part - parts_.data()));
    }
    component.OnUnRegisterEntity(*this);
    component.entity_ = nullptr;
    if (auto* system = dynamic_cast<IECSSystem*>(&component)) ECSService::SystemProcessor().UnRegisterSystem(*system);
}

void ECSEntity::UnregisterRecursive(IECSComponent& item, ECSEntity* parent) {
    const auto keep = Share(&item);
    if (auto* entity = dynamic_cast<ECSEntity*>(&item)) {
        const auto parts = entity->parts_;
        for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
            if (part->one) UnregisterRecursive(*part->one, entity);
            else
                for (const auto& member : std::vector(*part->collection)) {
                    UnregisterRecursive(*member, nullptr);
                    member->Retire();
                }
        }
    }
    if (parent) return parent->UnRegisterComponent(item);
    if (auto* system = dynamic_cast<IECSSystem*>(&item)) ECSService::SystemProcessor().UnRegisterSystem(*system);
}

void ECSEntity::RegisterComponentDeserializedInternal(IECSComponent& component) { Attach(component); }

void ECSEntity::DescribeComponents(Members& m) {
    if (!m.Enter("ComponentsCache")) return;
    m.OpenObject();
    if (m.Reading()) {
        const auto old_size = static_cast<std::ptrdiff_t>(parts_.size());
        for (std::size_t i = 0, size = m.Size(); i < size; ++i) {
            const std::string name = m.EnterItem(i);
            auto record = RecordKinds::New(name);
            auto component = std::dynamic_pointer_cast<IECSComponent>(record);
            if (!component) m.Fail("unknown component");
            else if (FindPart(component->Guid())) m.Fail("duplicate component");
            else {
                parts_.push_back({component->Guid(), component, nullptr});
                m.OpenObject();
                record->Describe(m);
                m.Close();
            }
            m.Leave();
        }
        for (auto& part : std::vector(parts_.begin() + old_size, parts_.end()))
            if (part.one) RegisterComponentDeserializedInternal(*part.one);
    } else {
        for (auto& part : parts_) {
            auto* record = dynamic_cast<IECSSerializeable*>(part.one.get());
            if (!record) continue;
            const auto name = RecordKinds::NameOf(*record);
            if (name.empty()) m.Fail(ClassName(typeid(*record)) + " isn't registered with InRecords");
            if (m.Enter(name)) {
                m.OpenObject();
                WriteComponent(m, *record);
                m.Close();
                m.Leave();
            }
        }
    }
    m.Close();
    m.Leave();
}
