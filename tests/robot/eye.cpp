// Checks what the player would see while robots play. When the board has been still for a second, each piece must have
// exactly one view: visible, at the right place, with the look of its template and in the right z-order. Effects,
// highlights and locks must not last too long. A fault that doesn't go away fails the test.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <cstdlib>
#include <map>
#include <optional>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "core/content.h"
#include "engine/draw/order.h"
#include "engine/scene/animator.h"
#include "engine/scene/frame.h"
#include "engine/ui/touch.h"
#include "merge/board_manipulator.h"
#include "pieces/matchable_piece.h"
#include "profile/profile_service.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "tutorial/step.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"
#include "views/effects.h"
#include "world/neighbours/enemy.h"

namespace {
constexpr double kStill = 1, kBetweenLooks = 0.2;  // In seconds.
// How long a fault may last, in seconds: by default, for highlights, and for locks by a lesson or a talk.
constexpr double kMotion = 3, kGlow = 12, kHeld = 30;
// Also, the fault must be found in this many checks in a row. Time alone isn't enough: a robot may play for minutes
// between two checks, and pieces hop now and then.
constexpr int kLooks = 5;

// Remembers since when each fault has been found. Fails the test if a fault lasts too long.
class Complaints {
public:
    void Add(const std::string& what, double patience = kMotion) { now_.emplace(what, patience); }
    void Judge() {
        std::map<std::string, Seen> seen;
        for (const auto& [what, patience] : std::exchange(now_, {})) {
            const auto before = seen_.find(what);
            auto& [began, looks] = seen[what] = before == seen_.end() ? Seen{Clock::Now(), 0} : before->second;
            if (++looks < kLooks || Clock::Now() - began < patience) continue;
            ADD_FAILURE() << fmt::format("{}, for {:.0f} seconds", what, Clock::Now() - began);
            began = std::numeric_limits<double>::infinity();  // Report a fault only once.
        }
        seen_ = std::move(seen);
    }

private:
    struct Seen {
        double since;
        int looks;
    };
    std::map<std::string, double> now_;
    std::map<std::string, Seen> seen_;
};

class Eye {
public:
    void Look() {
        const auto service = BoardService::Current();
        const auto board = service ? service->FirstBoard() : nullptr;
        const auto renderer = board ? board->GetComponent<BoardRenderer>() : nullptr;
        if (!renderer || !board->BoardDef() || !board->BoardDef()->ViewCamera) return Forget();
        if (board != board_) Forget();
        board_ = board;
        if (!IsStill(*renderer)) still_since_ = Clock::Now();
        if (Clock::Now() - looked_ < kBetweenLooks) return;
        looked_ = Clock::Now();
        LookAtWindows();
        windows_.Judge();
        if (looked_ - still_since_ < kStill) return;
        LookAtPieces(*renderer);
        LookForLeftovers(*renderer);
        LookAtLocks();
        pieces_.Judge();
    }

private:
    void Wrong(const std::string& what, double patience = kMotion) { pieces_.Add(what, patience); }
    void Forget() {
        pieces_ = windows_ = {};
        first_seen_.clear();
        still_since_ = looked_ = Clock::Now();
    }
    bool IsStill(const BoardRenderer& renderer) const {
        // Lessons may hide pieces. During the first lessons, the profile is read-only.
        const auto lessons = board_->GetComponent<TutorialLogicComponent>();
        const auto profile = ProfileService::Current();
        return renderer.GetAnimationsQueue().empty() && Touch::Fingers().empty() &&
               !board_->GetComponent<BoardManipulatorComponent>()->IsDragging() &&
               !(lessons && lessons->IsIslandBlocked()) && !(profile && profile->ReadOnly());
    }

    void LookAtPieces(const BoardRenderer& renderer) {
        std::map<const Piece*, int> views;
        for (const auto* view : renderer.ViewRoot().AllBelow<PieceBoardElementView>(true))
            ++views[view->ShownPiece().Get()];
        const auto& logic = *board_->BoardLogic();
        for (const auto& [at, piece] : logic.BoardEntities()) {
            if (piece->PieceType() == PieceType::Empty || piece->CachedPosition() != at) continue;
            if (at.Z != BoardLayer::Piece) continue;
            const auto name = PieceType::Parse(piece->PieceType()) + " at " + at.ToString();
            const auto drag = piece->GetComponent<DraggablePieceComponent>();
            if (board_->PathfindLocker()->HasPath(*piece)) {
                if (logic.IsLockedCell(at, {typeid(AreaLockCrossComponent)})) Wrong(name + " is locked", kGlow);
                if (drag && drag->Locker()->IsLocked()) Wrong(name + " can't be dragged", kHeld);
            }
            const auto view = piece->ActorView();
            const auto look = renderer.GetResourceNameForType(piece->PieceType());
            auto* model = look.empty() ? nullptr : ContentService::Current()->GetObjectByName(look);
            if (!model) continue;
            if (!view || renderer.GetElementAt(at) != view) Wrong(name + " has no view, or isn't shown in its cell");
            else if (views[piece.Get()] != 1) Wrong(fmt::format("{} has {} views", name, views[piece.Get()]));
            else LookAtView(name, *view, *model);
        }
    }
    void LookAtView(const std::string& name, const PieceBoardElementView& view, SceneObject& model) {
        if (!view.Owner()->IsActive()) return Wrong(name + " has an inactive view");
        const auto definition = board_->BoardDef();
        const auto scale = view.Owner()->Scale().Flat() - Vec2{1, 1} * definition->GlobalPieceScale;
        if (scale.Length() > 0.02F) Wrong(name + " has the wrong size");
        if (view.IsOutOfPlace()) Wrong(name + " is shown in the wrong place");
        if (view.IsHighlighted()) Wrong(name + " is highlighted", kGlow);
        const auto piece = view.ShownPiece();
        const auto large = piece->Multicellular();
        const auto at = large ? large->GetTopPosition().SetZ(BoardLayer::Piece) : piece->CachedPosition();
        if (const auto* group = view.Owner()->Get<SortingGroup>();
            group && group->SortingOrder() != view.GetLayerIndexBy(at))
            Wrong(name + " has the wrong z-order");

        const auto* body = view.Owner()->Find("View");
        const auto* as_made = model.Find("View");
        if (!body || !as_made) return;
        if (body->IsOn() != as_made->IsOn()) Wrong(name + " is visible, but its template isn't, or the reverse");
        if (!view.Owner()->GetBelow<Animator>(true)) {
            if ((body->Position().Flat() - as_made->Position().Flat()).Length() > 0.02F)
                Wrong(name + " is shifted inside its view");
            if ((body->Scale().Flat() - as_made->Scale().Flat()).Length() > 0.02F) Wrong(name + " is stretched");
            if (std::abs(body->Turn().z - as_made->Turn().z) > 1) Wrong(name + " is tilted");
        }
        const auto parts = body->AllBelow<SpriteRenderer>(true), made = as_made->AllBelow<SpriteRenderer>(true);
        const auto seen = [](const SpriteRenderer* part) { return part->Owner()->IsActive() && part->Alpha() >= 0.3F; };
        if (!parts.empty() && std::ranges::none_of(parts, seen)) Wrong(name + " is invisible");
        for (std::size_t i = 0; i < std::min(parts.size(), made.size()); ++i) {
            // From here on, the view has parts that its template lacks, so they can't be compared.
            if (parts[i]->Owner()->name != made[i]->Owner()->name) break;
            const Color now = parts[i]->GetColor(), then = made[i]->GetColor();
            const float off = std::abs(now.r - then.r) + std::abs(now.g - then.g) + std::abs(now.b - then.b);
            if (off + std::abs(now.a - then.a) > 0.05F)
                Wrong(name + "/" + parts[i]->Owner()->name + " has the wrong colour");
        }
    }

    // Finds effects that don't end, and views without a piece. Only views under fog may have no piece.
    void LookForLeftovers(const BoardRenderer& renderer) {
        constexpr double kLongestEffect = 14;
        for (const auto* view : renderer.ViewRoot().AllBelow<BoardElementView>()) {
            const double first_seen = first_seen_.emplace(view->UseId(), looked_).first->second;
            const auto* particles = dynamic_cast<const ParticleView*>(view);
            const auto* of_piece = dynamic_cast<const PieceBoardElementView*>(view);
            const bool effect = dynamic_cast<const AnimationView*>(view) || (particles && !particles->IsLooped());
            const auto shown = of_piece ? of_piece->ShownPiece() : nullptr;
            const bool orphan = of_piece && (shown ? shown->ActorView() != of_piece : !IsUnderFog(*view));
            if ((effect || orphan) && looked_ - first_seen > kLongestEffect)
                Wrong(fmt::format("{} should have disappeared at {:.1f} {:.1f}", view->Owner()->name,
                                  view->Owner()->WorldPosition().x, view->Owner()->WorldPosition().y));
        }
    }

    bool IsUnderFog(const BoardElementView& view) const {
        const auto cell = board_->BoardDef()->GetSectorPosition(view.Owner()->WorldPosition().Flat());
        const int type = board_->BoardLogic()->GetElementTypeAt(cell.SetZ(BoardLayer::Piece));
        return type == PieceType::Fog || type == PieceType::Mist;
    }

    void LookAtLocks() {
        const auto& camera = *board_->BoardDef()->ViewCamera;
        if (camera.CameraMove.IsLocked()) Wrong("the camera is locked", kHeld);
        if (camera.CameraZoom.IsLocked()) Wrong("the zoom is locked", kHeld);
        if (camera.CameraScroll.IsLocked()) Wrong("scrolling at the edge of the screen is locked", kHeld);
        if (camera.Touches.IsLocked()) Wrong("the board ignores touches", kHeld);
        const auto hand = board_->GetComponent<BoardManipulatorComponent>();
        if (hand->Locker() && hand->Locker()->IsLocked()) Wrong("dragging is locked", kHeld);
        if (Touch::ui_layers != ~0U) Wrong("buttons ignore touches");
    }
    void LookAtWindows() {
        const auto ui = UIService::Current();
        if (!ui) return;
        for (const auto& name : ui->ShowedWindows()) {
            const auto window = ui->GetShowed(name);
            const auto* canvas = window->Owner()->Parent();
            if (!window->IsOpen()) windows_.Add(name + " has stopped while opening or closing");
            else if (!canvas || !canvas->box) continue;
            else if (!canvas->IsActive()) windows_.Add(name + " is inactive");
            else if (!canvas->box->interactive) windows_.Add(name + " ignores touches");
            else if (canvas->box->Alpha() < 0.99F) windows_.Add(name + " is partly transparent", kGlow);
            if (!UIWindowType::IsIgnore(name) || ui->IsAnyOpen() || name == "TutorialMessageWindow") continue;
            for (const auto& part : window->Owner()->Children())
                if (part->box && part->IsActive() && (part->box->Alpha() < 0.99F || !part->box->interactive))
                    windows_.Add(name + "/" + part->name + " is partly transparent, or ignores touches", kGlow);
        }
    }

    Handle<BoardController> board_;
    double still_since_ = 0, looked_ = 0;
    Complaints pieces_, windows_;
    // When each view was seen first, by UseId().
    std::map<ObjectId, double> first_seen_;
};

const bool joined = Frame::Join(Frame::kDraw, [] {
    // Off while a test simulates weeks of play: without these checks, the test is four times faster.
    static const bool is_off = std::getenv("PLAYER_DAYS");
    static Eye eye;
    if (!is_off) eye.Look();
});
}  // namespace
