// Base class of everything that is drawn on the board, except the ground: pieces, effects, bubbles, arrows.
// BoardRenderer creates views from templates and reuses them. When a view returns to its pool, its materials and tweens
// are reset.
//
// All renderers of a view share one place in the z-order, which depends on the cell. To change the look of a view, set
// another material. Call SaveCurrentMaterialAsDefault() if the present look must come back after a temporary one, such
// as a highlight.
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
    Handle<BoardRenderer> GetBoardRenderer() const { return renderer_; }  // Null before Init().

    // Sets a material from BoardElementMaterialType for all renderers of this view, or restores the default if `state`
    // is false. `groupTag`: uses the group's own copy of the material, see board_materials.h.
    void SetCustomMaterial(std::string_view customMaterialId, bool state);
    void SetCustomMaterial(std::string_view customMaterialId, bool state, const Object& groupTag);
    void SetGrayscale();
    void SetHighlight(bool state, const std::vector<const SceneObject*>& ignoredObjects = {});
    void SetFade(float alpha, float duration);
    void ResetDefaultMaterial();
    void SaveCurrentMaterialAsDefault();
    void ClearCurrentMaterialAsDefault();
    void ClearCacheLayers();  // Call after adding or removing renderers in this view.

    // The z-order of the view in this cell. SyncRendererLayers() also applies it.
    virtual int GetLayerIndexBy(BoardPosition position) const;
    virtual void SyncRendererLayers(BoardPosition position);

    virtual bool Covers(Vec2 /*world*/) const { return false; }  // True if a touch at this point hits the view.

    // Returns the view to its pool, after `delay` seconds or at once. Cancelled if the view is returned earlier.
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

// Add this to an object in a view if its renderer must keep its own material when the look of the view changes.
class RendererLayerParams : public Behaviour {
public:
    static void Describe(Fields<RendererLayerParams>&) {}
};

// Gives a part of a view the z-order of another board layer. The part needs a SortingGroup.
class OverrideSortingGroup : public Behaviour {
public:
    static void Describe(Fields<OverrideSortingGroup>& f);
    int targetLayer = 0;
};

// A view with animations to appear, wait and disappear. Its Animator has the triggers "Show", "Idle" and "Hide".
class AnimatedBoardElementView : public BoardElementView {
public:
    static void Describe(Fields<AnimatedBoardElementView>&) {}
    virtual void PlayShow() { Play("Show"); }
    virtual void PlayIdle() { Play("Idle"); }
    // Returns the view to its pool after `duration` seconds.
    virtual void PlayHide(float duration) {
        Play("Hide");
        DestroyOnBoard(duration);
    }

private:
    void Play(std::string_view trigger);
};

// A view with a fixed z-order from its template, whatever its cell.
class TileBoardElementView : public BoardElementView {
public:
    static void Describe(Fields<TileBoardElementView>&) {}
    void SyncRendererLayers(BoardPosition) override {}
};

// An effect that removes itself `duration` seconds after Show(). 0: stays until removed.
class ParticleView : public BoardElementView {
public:
    static void Describe(Fields<ParticleView>& f);
    void Init(BoardRenderer& context) override;
    float duration = 0;
    bool IsLooped() const { return duration < 0.001F; }
    void Show() {
        if (!IsLooped()) DestroyOnBoard(duration);
    }
    // Shows an effect on the played board. Null if there is no board or no such effect.
    static Handle<ParticleView> Show(std::string_view particleResourceName, BoardPosition position);
};
