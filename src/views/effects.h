// One-shot effects on the board, each from a template. An effect plays on the view of a piece, or alone, and returns to
// its pool by itself.
//     const auto effect = renderer.CreateBoardElementAt<AnimationView>("DestroyChestAnimation", at);
//     if (!effect) return Plain();                  // There is no such effect.
//     effect->OnComplete.Connect(this, &Opening::Unlock);
//     effect->Play(&*view);
// OnComplete is raised once, at the latest when the effect ends.
#pragma once
#include <string>
#include "board/board_definition.h"
#include "engine/draw/renderers.h"
#include "engine/ui/label.h"
#include "render/board_element_view.h"

class BoardController;
class PieceBoardElementView;

class AnimationView : public BoardElementView {
public:
    static void Describe(Fields<AnimationView>& f);
    Signal<> OnComplete;

    virtual void Play(PieceBoardElementView* pieceView);
    virtual void CompleteAnimation();
    void SyncRendererLayers(BoardPosition position) override;  // Effects use layer() instead of `position.Z`.

    float lifeTime = 3;            // In seconds. 0: until removed.
    float timeoutDuration = 0.5F;  // Seconds until OnComplete.

protected:
    virtual int layer() const { return BoardLayer::FX; }
    void ResetViewOnDestroy() override;

private:
    bool complete_ = false;
};

// The piece grows from nothing to slightly too large, then returns to its normal size.
class ElasticScaleAnimationView : public AnimationView {
public:
    static void Describe(Fields<ElasticScaleAnimationView>&) {}
    void Play(PieceBoardElementView* pieceView) override;
};

// Fades the piece to the alpha `to`. ScaleAndFadeAnimationView also scales the piece.
class FadeAnimationView : public AnimationView {
public:
    static void Describe(Fields<FadeAnimationView>& f);
    void Play(PieceBoardElementView* pieceView) override;
    void CompleteAnimation() override;
    float to = 0, duration = 0.2F;
    std::string easeType = "Linear";

protected:
    // True: the piece stays faded after the effect. Exception: if the piece's view is already back in the pool, the
    // alpha is restored, because another piece will use this view.
    bool stays_faded_ = false;

private:
    Handle<PieceBoardElementView> piece_view_;
    std::vector<std::pair<Handle<SpriteRenderer>, float>> faded_;  // The faded sprites, with their original alphas.
};
class ScaleAndFadeAnimationView : public FadeAnimationView {
public:
    static void Describe(Fields<ScaleAndFadeAnimationView>& f);
    ScaleAndFadeAnimationView() { stays_faded_ = true; }
    void Play(PieceBoardElementView* pieceView) override;
    float toScale = 1, scaleDuration = 0.2F;
};

class ScalePieceAnimationView : public AnimationView {
public:
    static void Describe(Fields<ScalePieceAnimationView>& f);
    void Play(PieceBoardElementView* pieceView) override;
    bool scaleOnlyView = false, startFromCurrentScale = false;
    float from = 1, to = 1, duration = 0.2F;
    std::string easeType = "Linear";
};

// The banner that announces a merge of 5, 10 or 15 pieces.
class SuperSpawnAnimationView : public AnimationView {
public:
    static void Describe(Fields<SuperSpawnAnimationView>& f);
    void SetText(const std::string& text) { message->SetText(text); }
    Handle<Label> message;

protected:
    int layer() const override { return BoardLayer::UI; }  // Puts the banner behind bubbles with questions.
};

// Rays of light that point out a piece, until their time is over, the player drags the piece, or the piece leaves its
// cell. If `onHided` is set, that callback must remove the view; otherwise the view returns to its pool by itself.
class GodRayView : public TileBoardElementView {
public:
    static void Describe(Fields<GodRayView>& f);
    // Shows rays over a cell of the played board, for `lifetime` seconds. For a large piece, the rays are over its top
    // cell. `focus`: also moves the camera to the cell, as soon as this doesn't interrupt the player (see
    // ui/safe_queue.h).
    static Handle<GodRayView> Show(BoardPosition position, float lifetime, Later<> onHided, Vec2 offset = {},
                                   bool focus = false, bool enableTopHighlight = true,
                                   bool enableBottomHighlight = true);
    void Show(Later<> onHided);
    void Hide(bool animated);

protected:
    void ResetViewOnDestroy() override;

private:
    void CleanUp();
    void End();
    Handle<Particles> particleTop, particleBottom;
    float lifetime = 5;
    bool hideInProgress = false;
    Later<> onHided;
    Connection lifted_, moved_;
};

// Restarts the pulse of the renderer's material whenever the object is activated. This also affects all other renderers
// with the same material.
class QvOffsetForTimeShaderAnimation : public Behaviour {
public:
    static void Describe(Fields<QvOffsetForTimeShaderAnimation>&) {}
    void OnEnabled() override;
};

struct Effects {
    // Shows a banner for a merge of 5, 10 or 15 pieces: above the new pieces, or below them if there is no room on the
    // screen. `where`: the cells of the new pieces, the target of the merge last. `made`: their type. `merged`: the
    // number of merged pieces.
    static void Announce(BoardController& board, const std::vector<BoardPosition>& where, int made, int merged);
    // Shows light around pieces that have just arrived.
    static void PointOut(const std::vector<BoardPosition>& delivered);
};
