#include "app/scene_loaders.h"
#include <set>
#include "app/board_assembly.h"
#include "app/main_scene.h"
#include "board/board_controller.h"
#include "core/content.h"
#include "engine/draw/renderers.h"
#include "fields/field_data_manager.h"
#include "fields/field_def.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

void SceneLoaderComponentBase::Execute() {
    load_ = SceneLoad::Begin(Needs(), {this, &SceneLoaderComponentBase::Build}, {this, [this] { Complete(); }});
}
float SceneLoaderComponentBase::Progress() const { return IsCompleted() ? 1 : load_ ? load_->Progress() : 0; }

std::vector<Later<>> MainSceneLoaderComponent::Needs() {
    std::set<int> piece_types;
    const auto saved = ProfileService::Current()->CurrentProfile()->Field()->GetComponent<FieldDefComponent>();
    if (saved->Pieces)
        for (auto& piece : *saved->Pieces) piece_types.insert(piece.Id);
    else if (const auto field = GameData<FieldDataManager>())
        for (auto& [type, cells] : field->BoardPieces()) piece_types.insert(type);

    std::vector<Later<>> needs;
    const auto views = LoadElementsResources();
    for (const int piece : piece_types) {
        const auto view = views.find(piece);
        if (view == views.end()) continue;
        needs.emplace_back(this, [this, name = view->second] {
            if (auto* model = ContentService::Current()->GetObjectByName(name))
                for (const auto* part : model->AllBelow<SpriteRenderer>(true))
                    if (!part->SpriteName().empty()) sprites_.push_back(Sprites::Get(part->SpriteName()));
        });
    }
    return needs;
}
void ReloadSceneLoaderComponent::Execute() {
    if (const auto boards = BoardService::Current()) boards->Cleanup();
    SceneLoaderComponentBase::Execute();
}

void MainSceneLoaderComponent::Build() { Scene::Add("Main")->Add<MainSceneInitializer>(std::move(sprites_)); }
