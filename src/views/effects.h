// One-shot effects on the board: taken by name, played over the view of a piece or alone, and back in their pool by
// themselves.
//     const auto effect = board.CreateBoardElementAt<AnimationView>("DestroyChestAnimation", at);
//     if (!effect) return Plain();                  // there is no such effect
//     effect->OnComplete.Connect(this, &Opening::Unlock);
//     effect->Play(&*view);
// OnComplete comes once, at the latest when the effect ends.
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
    void SyncRendererLayers(BoardPosition position) override;  // on a layer of its own

    float lifeTime = 3;            // seconds; 0: until it is removed
    float timeoutDuration = 0.5F;  // until it reports that it is complete

protected:
    virtual int layer() const { return BoardLayer::FX; }
    void ResetViewOnDestroy() override;

private:
    bool complete_ = false;
};

// Its piece springs up.
class ElasticScaleAnimationView : public AnimationView {
public:
    static void Describe(Fields<ElasticScaleAnimationView>&) {}
    void Play(PieceBoardElementView* pieceView) override;
};

// Its piece fades, and may shrink or grow meanwhile.
class FadeAnimationView : public AnimationView {
public:
    static void Describe(Fields<FadeAnimationView>& f);
    void Play(PieceBoardElementView* pieceView) override;
    void CompleteAnimation() override;
    float to = 0, duration = 0.2F;
    std::string easeType = "Linear";

protected:
    bool stays_faded_ = false;  // unless its view is back in the pool by then, to serve another piece

private:
    Handle<PieceBoardElementView> piece_view_;
    std::vector<std::pair<Handle<SpriteRenderer>, float>> faded_;  // and their alphas before
};
class ScaleAndFadeAnimationView : public FadeAnimationView {
public:
    static void Describe(Fields<ScaleAndFadeAnimationView>& f);
    ScaleAndFadeAnimationView() { stays_faded_ = true; }
    void Play(PieceBoardElementView* pieceView) override;
    float toScale = 1, scaleDuration = 0.2F;
};

// Its piece changes its size.
class ScalePieceAnimationView : public AnimationView {
public:
    static void Describe(Fields<ScalePieceAnimationView>& f);
    void Play(PieceBoardElementView* pieceView) override;
    bool scaleOnlyView = false, startFromCurrentScale = false;
    float from = 1, to = 1, duration = 0.2F;
    std::string easeType = "Linear";
};

// Cheers over a merge of five, ten ...
class SuperSpawnAnimationView : public AnimationView {
public:
    static void Describe(Fields<SuperSpawnAnimationView>& f);
    void SetText(const std::string& text) { message->SetText(text); }
    Handle<Label> message;

protected:
    int layer() const override { return BoardLayer::UI; }  // behind what is being asked
};

// Rays of light over a piece that wants to be seen, until it is lifted or gone. Who says what to do at their end gives
// them back then; otherwise they go by themselves.
class GodRayView : public TileBoardElementView {
public:
    static void Describe(Fields<GodRayView>& f);
    // On the first board, for `lifetime` seconds. A large piece gets them on its upper cell. `focus`: the camera goes
    // there as soon as the player has time for it.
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

// The waves of light of its renderer's material begin anew whenever it is switched on, for all who share the material.
class QvOffsetForTimeShaderAnimation : public Behaviour {
public:
    static void Describe(Fields<QvOffsetForTimeShaderAnimation>&) {}
    void OnEnabled() override;
};

struct Effects {
    // A merge of five, ten ...: cheers above what it made, or below where the screen ends there. The target comes last.
    static void Announce(BoardController& board, const std::vector<BoardPosition>& where, int made, int merged);
    static void PointOut(const std::vector<BoardPosition>& delivered);  // light about what has just come there
};
