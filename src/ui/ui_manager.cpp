#include "ui/ui_manager.h"
#include <algorithm>
#include "core/audio_service.h"
#include "core/content.h"
#include "engine/app/application.h"
#include "engine/base/holds.h"
#include "engine/draw/camera.h"
#include "engine/draw/order.h"
#include "engine/scene/frame_budget.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"

bool UIWindowType::IsIgnore(std::string_view name) { return Holds(IgnoredWindows, name); }

namespace {
// Render layer of the backmost window. Windows use layers 8 to 27, the board uses lower ones, WindowLayers use higher
// ones.
constexpr int kBackmost = 8;

// The canvas of a window, or of a WindowLayer. Fills the screen and has its own camera.
class WindowCanvas : public Behaviour {
public:
    static void Describe(Fields<WindowCanvas>&) {}
    Handle<Window> window;
    Handle<Camera> camera;

    void SetHeight(int height) {
        if (camera->depth == height) return;
        Owner()->SetLayer(height);
        camera->mask = 1U << height;
        camera->depth = height;
    }
    void OnEnabled() override { Fit(); }  // Must run before FitScreen::OnEnabled, so FitScreen is added later.
    void LateUpdate() override { Fit(); }

private:
    void Fit() {
        const Vec2 screen = Drawing::screen, wide = window->wide, square = window->square;
        const float part = std::clamp((wide.x - screen.x / screen.y) / (wide.x - square.x), 0.0F, 1.0F);
        Owner()->Get<FitScreen>()->match = wide.y + (square.y - wide.y) * part;
    }
};

SceneObject* AddCanvas(SceneObject& holder, Window& window, std::shared_ptr<SceneObject> content) {
    auto canvas = New<SceneObject>("canvas");
    auto* camera = canvas->AddChild("camera")->Add<Camera>();
    camera->size = 10;
    canvas->Add<Box>();
    canvas->Add<Canvas>();
    auto* frame = canvas->Add<WindowCanvas>();
    frame->window = &window;
    frame->camera = camera;
    canvas->Add<FitScreen>()->camera = camera;
    canvas->AddChild(std::move(content));
    return holder.AddChild(std::move(canvas));
}

class Preload : public Behaviour {
public:
    Routine Run(std::vector<std::string> names, Later<std::string> load, Later<> done) {
        // Waits for the next frame, because the board has been built in this one, which already took long.
        co_await NextFrame();
        FrameBudget share;
        for (auto& name : names) {
            load(name);
            if (!share.IsUsedUp()) continue;
            co_await NextFrame();
            share = {};
        }
        co_await NextFrame();
        done();
    }
};
}  // namespace

QvUIManager::QvUIManager() {
    Application::OnBack.Connect(this, &QvUIManager::OnBackButtonPress);
    Button::OnAnyClick.Connect(this, [this](Button& button) {
        if (!Window::Of(*button.Owner())) return;  // Ignores buttons on the board.
        if (button.sound != "none") PlaySound(button.sound.empty() ? SoundId::ButtonClick : button.sound);
        OnAnyButtonClickEvent(button);
    });
}
QvUIManager::~QvUIManager() {
    if (container_) container_->Destroy();
}

SceneObject& QvUIManager::Container() {
    if (!container_) {
        container_ = Scene::Add("UIContainer");
        container_->stays = true;
    }
    return *container_;
}

void QvUIManager::Init(std::vector<std::string> windows) {
    auto* preload = Container().GetOrAdd<Preload>();
    const auto count = static_cast<float>(windows.size());
    const auto made = std::make_shared<float>(0);
    preload->StartRoutine(preload->Run(std::move(windows),
                                       {this,
                                        [this, made, count](const std::string& name) {
                                            Load(name);
                                            OnProgressUpdate(name, ++*made / count);
                                        }},
                                       {this, [this] {
                                            complete_ = true;
                                            OnUIInited();
                                        }}));
}

namespace {
// The template of a window. Null if there is none, or if its top object has no Window.
SceneObject* ModelOf(std::string_view window) {
    const auto content = ContentService::Current();
    auto* model = content ? content->GetObjectByName("windows/" + std::string(window)) : nullptr;
    return model && model->Get<Window>() ? model : nullptr;
}
}  // namespace
bool QvUIManager::Exists(std::string_view name) const { return loaded_.contains(name) || ModelOf(name); }

Handle<Window> QvUIManager::Load(std::string_view name) {
    if (const auto known = loaded_.find(name); known != loaded_.end() && known->second) return known->second;
    auto* model = ModelOf(name);
    if (!model) return nullptr;
    auto object = Templates::Copy(*model);

    auto holder = New<SceneObject>(std::string(name));
    holder->SetActive(false);
    auto* window = object->Get<Window>();
    window->Made(*holder);
    const auto parts = object->Children();
    window->canvases_.emplace_back(AddCanvas(*holder, *window, std::move(object)));
    for (const auto& part : parts)
        if (const auto* layer = part->Get<WindowLayer>()) {
            auto* canvas = AddCanvas(*holder, *window, part);
            canvas->Get<WindowCanvas>()->SetHeight(layer->height);
            window->canvases_.emplace_back(canvas);
        }
    Container().AddChild(std::move(holder));
    loaded_[std::string(name)] = window;
    return window;
}

Handle<Window> QvUIManager::Show(std::string_view name, std::any model, bool waits) {
    if (closes_all_) return nullptr;
    const auto window = Load(name);
    if (!window) {
        LogBook::Info("There is no window named " + std::string(name));
        return nullptr;
    }
    using enum Window::State;
    if (window->state_ == Closing || (window->state_ != Hidden && waits)) {
        waiting_.push_back({std::string(name), std::move(model)});
        return window;
    }
    if (model.has_value()) window->model_ = std::move(model);
    if (window->state_ != Hidden) {
        Guarded(*window, [&] { window->OnRefresh(); });
        return window;
    }
    shown_.push_back(window);
    SetLayers();
    window->canvases_.front()->Parent()->SetActive(true);
    const bool shown = window->Begin();
    ShadeWindows();
    HideWindows();
    if (shown) OnShowWindowEvent(std::string(name));
    return window;
}

void QvUIManager::CloseWindow(std::string_view name, Later<> on_closed) {
    if (const auto window = GetShowed(name)) window->Close(std::move(on_closed));
    else on_closed();
}

void QvUIManager::CloseAllBut(std::string_view name) {
    CancelWaiting();
    closes_all_ = true;
    for (const auto& shown : ShowedWindows())
        if (const auto window = GetShowed(shown); window && shown != name) window->CloseNow();
    closes_all_ = false;
}

void QvUIManager::TakeAway(Window& window) {
    std::erase(shown_, Handle<Window>(&window));
    window.canvases_.front()->Parent()->SetActive(false);
    ShadeWindows();
    HideWindows();
}

void QvUIManager::CancelWaiting(std::string_view name) {
    std::erase_if(waiting_, [&](auto& request) { return name.empty() || request.window == name; });
}
void QvUIManager::ShowWaiting() {
    for (std::size_t i = 0; i < waiting_.size(); ++i)
        if (const auto window = Load(waiting_[i].window); window && window->state_ == Window::State::Hidden) {
            auto request = std::move(waiting_[i]);
            waiting_.erase(waiting_.begin() + static_cast<std::ptrdiff_t>(i));
            Show(request.window, std::move(request.model), false);
            return;
        }
}

void QvUIManager::OnBackButtonPress() {
    for (auto i = shown_.rbegin(); i != shown_.rend(); ++i) {
        const auto window = *i;
        if (!window || window->passes_back || UIWindowType::IsIgnore(window->Name())) continue;
        if (window->IsOpen()) window->OnBack();
        return;
    }
    OnCloseQuery();
}

void QvUIManager::SetLayers() {
    int height = kBackmost;
    for (auto& window : shown_) window->canvases_.front()->Get<WindowCanvas>()->SetHeight(height++);
}

namespace {
void Shade(Box& shade, float alpha) {
    shade.Owner()->SetActive(alpha > 0);
    shade.SetAlpha(alpha);
}
// While a window opens or closes over another one, the dark backgrounds (shades) of both overlap. Returns the alpha of
// the lower shade if the upper one has the alpha `upper`: together, the two always darken the screen by the same
// amount.
float Below(float upper) {
    constexpr float kDark = 0.56F;  // Opacity of the shade's picture.
    return (1 - (1 - kDark) / (1 - kDark * upper)) / kDark;
}
}  // namespace

void QvUIManager::ShadeWindows() {
    constexpr double kSeconds = 0.4;
    Handle<Box> front;
    for (auto& window : shown_)
        if (window->shade && window->state_ != Window::State::Closing) front = window->shade;
    const auto last = std::exchange(shade_, front);
    if (last == front) return;
    constexpr auto kTag = "shade";
    Tween::Kill(kTag);
    const auto place = [this](const Handle<Box>& shade) {
        return std::ranges::find(shown_, shade, [](auto& window) { return window->shade; });
    };
    const bool comes = front && (!last || place(last) < place(front));
    const auto upper = comes ? front : last, lower = comes ? last : front;
    if (comes) upper->SetAlpha(0);
    Tween(this).RealTime().Tagged(kTag).Append(
        ::Count(upper->Alpha(), comes ? 1.F : 0.F, kSeconds, [upper, lower](float alpha) {
            if (upper) Shade(*upper, alpha);
            if (lower) Shade(*lower, Below(alpha));
        }));
}

void QvUIManager::HideWindows() {
    constexpr double kSeconds = 0.5;
    const auto alone =
        std::ranges::find_if(shown_, [](auto& w) { return w->hides_others && w->state_ != Window::State::Closing; });
    for (auto& window : shown_) {
        const bool hidden = alone != shown_.end() && window != *alone;
        if (std::exchange(window->hidden_, hidden) == hidden) continue;
        for (auto& canvas : window->canvases_) {
            canvas->box->catches = !hidden;
            Tween::Kill(canvas);
            Tween(this).RealTime().Tagged(canvas).Append(FadeTo(canvas->box, hidden ? 0.0F : 1.0F, kSeconds));
        }
    }
}

Handle<Window> QvUIManager::GetShowed(std::string_view name) const {
    for (auto& window : shown_)
        if (window && window->Name() == name) return window;
    return nullptr;
}
std::vector<std::string> QvUIManager::ShowedWindows() const {
    std::vector<std::string> names;
    for (auto& window : shown_)
        if (window) names.push_back(window->Name());
    return names;
}
bool QvUIManager::IsAnyOpen() const {
    return std::ranges::any_of(
        shown_, [](auto& w) { return w && !UIWindowType::IsIgnore(w->Name()) && w->Owner()->box->catches; });
}
