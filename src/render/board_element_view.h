// Whatever is drawn on the board, fields apart: pieces, effects, bubbles, arrows. The renderer makes it from a
// template, puts it in its place and takes it back; between two uses it forgets everything that was done to it.
//
// A view is one item in the drawing order, by the cell it stands in. Looks change by material: a look that is saved as
// the default comes back whenever a passing one ends.
#pragma once
#include <vector>
#include "core/board_position.h"
#include "engine/draw/drawing.h"

class BoardRenderer;
template <class T>
class Fields;

class BoardElementView : public Behaviour {
public:
    static void Describe(Fields<BoardElementView>&) {}
    virtual void Init(BoardRenderer& context);
    Handle<BoardRenderer> Views() const { return renderer_; }  // who owns it

    // Looks, by the names of BoardElementMaterialType; for all renderers below the view.
    void SetCustomMaterial(std::string_view customMaterialId, bool state);
    void SetCustomMaterial(std::string_view customMaterialId, bool state, const Object& groupTag);
    void SetGrayscale();
    void SetHighlight(bool state, const std::vector<const SceneObject*>& ignoredObjects = {});
    void SetFade(float alpha, float duration);
    void ResetDefaultMaterial();
    void SaveCurrentMaterialAsDefault();
    void ClearCurrentMaterialAsDefault();
    void ClearCacheLayers();  // after children came or went

    // Its place in the order, and how far it stands from the viewer.
    virtual int GetLayerIndexBy(BoardPosition position) const;
    virtual void SyncRendererLayers(BoardPosition position);

    virtual bool Covers(Vec2 /*world*/) const { return false; }  // a finger there means it

    // Back to the pool, now or later; another return before that cancels it.
    void DestroyOnBoard(float delay);

    void OnTaken() override;
    void OnReturned() override { ResetViewOnDestroy(); }

protected:
    virtual void ResetViewOnDestroy();

    struct Layer {
        Handle<Renderer> renderer;
        std::shared_ptr<Material> normal, saved;
        bool has_saved = false;
    };
    std::vector<Layer>& Layers();

private:
    void SetMaterial(const std::shared_ptr<Material>& material, bool state);
    static void Show(const Layer& layer, const std::shared_ptr<Material>& material);
    static void Reset(const Layer& layer);

    Handle<BoardRenderer> renderer_;
    std::vector<Layer> layers_;
    bool cached_ = false;
};

// A renderer whose object has this keeps its material, whatever happens to its view.
class RendererLayerParams : public Behaviour {
public:
    static void Describe(Fields<RendererLayerParams>&) {}
};

// A part of a view that is drawn as if it stood on another layer of the board.
class OverrideSortingGroup : public Behaviour {
public:
    static void Describe(Fields<OverrideSortingGroup>& f);
    int targetLayer = 0;
};

// A view that comes, waits and goes as its template's animator has it: by the triggers "Show", "Idle" and "Hide".
class AnimatedBoardElementView : public BoardElementView {
public:
    static void Describe(Fields<AnimatedBoardElementView>&) {}
    virtual void PlayShow() { Play("Show"); }
    virtual void PlayIdle() { Play("Idle"); }
    virtual void PlayHide(float duration) {  // and back to the pool
        Play("Hide");
        DestroyOnBoard(duration);
    }

private:
    void Play(std::string_view trigger);
};

// A view that keeps the order of its template, wherever it stands.
class TileBoardElementView : public BoardElementView {
public:
    static void Describe(Fields<TileBoardElementView>&) {}
    void SyncRendererLayers(BoardPosition) override {}
};

// An effect that ends by itself after some seconds; one of 0 seconds stays until it is removed.
class ParticleView : public BoardElementView {
public:
    static void Describe(Fields<ParticleView>& f);
    void Init(BoardRenderer& context) override;
    float duration = 0;
    bool IsLooped() const { return duration < 0.001F; }
    void Show() {
        if (!IsLooped()) DestroyOnBoard(duration);
    }
    // On the first board. None when there is no such effect.
    static Handle<ParticleView> Show(std::string_view particleResourceName, BoardPosition position);
};
