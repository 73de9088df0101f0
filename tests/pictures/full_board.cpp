#include "pictures/full_board.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"
#include "pictures/templates.h"

namespace {
// In world units: the side of a cell, and half the width and height that the tilted cell has on the screen.
constexpr float kCell = 1.8F, kAcross = 1.2728F, kUp = 0.739F;
constexpr int kReach = 26;  // Maximum distance of a cell from the island's middle, in cells.
enum Layer { kIsland = 0, kClearing = 8, kAbove = 9 };

// Returns the world position of a point in cells. The island's middle is 0, 0. Objects lower on the screen are in
// front.
Vec3 At(float x, float y) { return {(x - y) * kAcross, (x + y) * kUp, x + y}; }

// Returns a random number from 0 to `sides` - 1. It depends only on the cell, so the board is the same on every
// machine.
int Dice(int x, int y, unsigned sides) {
    const unsigned mixed = (static_cast<unsigned>(x) * 73856093U ^ static_cast<unsigned>(y) * 19349663U) * 2654435761U;
    return static_cast<int>((mixed >> 16) % sides);
}

struct Cell {
    int x, y;
    float far;
};

// The cells nearest to the middle. `far` isn't the exact distance, so that the coast is slightly uneven.
std::vector<Cell> Island() {
    std::vector<Cell> all;
    for (int x = -kReach; x <= kReach; ++x)
        for (int y = -kReach; y <= kReach; ++y) {
            const float turn = std::atan2(static_cast<float>(y), static_cast<float>(x));
            all.push_back({x, y,
                           std::hypot(static_cast<float>(x), static_cast<float>(y)) *
                               (1 + 0.03F * std::sin(3 * turn + 1) + 0.02F * std::cos(5 * turn))});
        }
    std::stable_sort(all.begin(), all.end(), [](const Cell& a, const Cell& b) { return a.far < b.far; });
    all.resize(FullBoard::kPieces);
    return all;
}

// Pictures that lie flat on the ground, drawn as one mesh. Positions and sizes are in cells.
class Ground {
public:
    Ground(const char* name, const char* picture, int order) : sprite_(Sprites::Get(picture)), mesh_(New<Mesh>()) {
        auto* o = Scene::Add(name);
        o->SetScale({kCell, kCell * kUp / kAcross, 1});
        auto* flat = o->AddChild("flat");
        flat->SetTurn({0, 0, 45});
        shown = flat->Add<MeshRenderer>();
        shown->SetSortingOrder(order);
        shown->SetMesh(mesh_);
    }
    void Add(const Rect& cells, const Color& color = {}) {
        mesh_->AddQuad(cells, sprite_, sprite_ ? sprite_->uv : Rect{}, color);
    }
    // Adds a vertical wall below an edge of the ground. `top` and `bottom`: how far the wall's borders lie below the
    // ground.
    void Wall(Vec2 from, Vec2 to, float top, float bottom, const Color& color) {
        Add({}, color);
        const auto down = [](Vec2 v, float by) { return Vec3(v - Vec2{by, by}); };
        const Vec3 corners[] = {down(from, top), down(to, top), down(from, bottom), down(to, bottom)};
        std::copy(std::begin(corners), std::end(corners), mesh_->points.end() - 4);
    }
    MeshRenderer* shown;

private:
    std::shared_ptr<const Sprite> sprite_;
    std::shared_ptr<Mesh> mesh_;
};

void LayGround(const std::vector<Cell>& cells) {
    constexpr float kDeep = 0.42F;  // The water's surface lies this far below the ground.
    std::vector<bool> land((2 * kReach + 3) * (2 * kReach + 3));
    const auto is_land = [&](int x, int y) {
        return land[static_cast<std::size_t>((x + kReach + 1) * (2 * kReach + 3) + y + kReach + 1)];
    };
    for (const Cell& c : cells)
        land[static_cast<std::size_t>((c.x + kReach + 1) * (2 * kReach + 3) + c.y + kReach + 1)] = true;

    Ground mid("mid water", "glow", -6), shallows("shallows", "glow", -5), coast("coast", "ui_plain", -4),
        lawn("lawn", "main_tile_grass_1", -3), checks("checks", "main_tile_grass_2", -3);
    const auto box = [](const Cell& c, float more, float down) {
        const Vec2 low{static_cast<float>(c.x) - down, static_cast<float>(c.y) - down};
        return Rect{low.x, low.y, low.x + 1, low.y + 1}.Grown(more, more);
    };
    for (const Cell& c : cells) {
        if (c.far < kReach - 8) continue;
        mid.Add(box(c, 9, kDeep), Color::From("#4CC0D6")->Faded(0.12F));
        shallows.Add(box(c, 3, kDeep), Color::From("#A8F0E0")->Faded(0.3F));
        coast.Add(box(c, 0.1F, kDeep), *Color::From("#F4FFFA"));
    }
    constexpr struct {
        float top, bottom;
        const char *left, *right;
    } kEarth[] = {
        {0, 0.12F, "#6E9E2E", "#5B8526"}, {0.12F, 0.26F, "#D9A066", "#B37F4C"}, {0.26F, kDeep, "#B8763F", "#925A2E"}};
    for (const Cell& c : cells) {
        const Vec2 low{static_cast<float>(c.x), static_cast<float>(c.y)};
        for (const auto& [top, bottom, left, right] : kEarth) {
            if (!is_land(c.x - 1, c.y)) coast.Wall(low + Vec2{0, 1}, low, top, bottom, *Color::From(left));
            if (!is_land(c.x, c.y - 1)) coast.Wall(low, low + Vec2{1, 0}, top, bottom, *Color::From(right));
        }
        ((c.x + c.y) % 2 ? lawn : checks).Add(box(c, 0, 0));
    }
}

// Returns the picture of a tree, or of a piece. The pieces in a block of 4 x 3 cells belong to the same chain.
std::string PictureAt(int x, int y) {
    if (Dice(x, y, 9) == 0) return "OB1_" + std::string(1, static_cast<char>('A' + Dice(y, x, 5)));
    const int bed_x = (x + 52) / 4, bed_y = (y + 52) / 3;
    return std::string(1, static_cast<char>('A' + Dice(bed_x, bed_y, 13))) +
           std::to_string(1 + Dice(x, y, 2) + Dice(bed_y, bed_x, 5));
}
}  // namespace

FullBoard::FullBoard() {
    const std::vector<Cell> cells = Island();
    LayGround(cells);

    for (int i = 0; i < 90; ++i) {
        auto* ripple = Scene::Add("ripple")->Add<SpriteRenderer>();
        ripple->SetSprite((i % 9 ? "ripple" : "lily") + std::to_string(1 + i % 3));
        ripple->SetSortingOrder(-4);
        const double turn = 2.4 * i, far = 1.12 + 0.012 * Dice(i, 7, 50);  // Spreads the ripples around the island.
        ripple->Owner()->SetPosition(
            {static_cast<float>(43 * far * std::cos(turn)), static_cast<float>(25 * far * std::sin(turn))});
    }

    const auto pulsing = New<Material>(Look{.pulse_light = 0.07F, .pulse_speed = 0.8F});
    const auto in_clearing = [](const Cell& c) { return std::hypot(c.x, c.y) < 9.2; };
    Ground shadows("shadows", "glow", -2), clearing("clearing", "ui_plain", 0);
    clearing.shown->Owner()->SetLayer(kClearing);
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const Cell& c = cells[i];
        SceneObject* piece = Scene::Add(SceneTemplates().Copy("board_piece"));
        pieces.push_back(piece);
        const auto x = static_cast<float>(c.x), y = static_cast<float>(c.y);
        const Vec3 at = At(x + 0.5F, y + 0.5F);
        shadows.Add({x - 0.15F, y - 0.35F, x + 1.05F, y + 0.85F}, Color::From("#203A16")->Faded(0.5F));
        piece->SetPosition(at);
        auto* body = piece->Get<SpriteRenderer>();
        body->SetSprite(PictureAt(c.x, c.y));
        if (in_clearing(c)) {
            clearing.Add({x, y, x + 1, y + 1});
            piece->SetLayer(kAbove);
            body->SetMaterial(pulsing);
        }
        if (i % (kPieces / kHopping) == 0) {
            const double seconds = 0.3 + 0.002 * Dice(c.x, c.y, 100);
            Tween(piece)
                .Append(MoveYTo(piece, at.y + 0.5F, seconds))
                .Insert(0, ScaleTo(piece, 1.1, seconds))
                .Ease(Ease::InOutSine)
                .Yoyo();
        }
        if (c.x % 4 == 0 && c.y % 4 == 0) {  // True for about 100 cells.
            SceneObject* text = Scene::Add(SceneTemplates().Copy("board_text"));
            text->SetPosition(at + Vec3{0, 1.7F});
            text->SetLayer(piece->Layer());
            text->Get<Label>()->SetText("<sprite name=Coins>" + std::to_string(5 * (1 + Dice(c.y, c.x, 40))));
        }
    }
    for (const Vec2 at : {Vec2{-9, 8}, {12, -3}, {-2, -14}, {3, 15}, {1, -1}})
        Scene::Add(SceneTemplates().Copy("board_sparks"))->SetPosition(At(at.x, at.y));

    // The camera `finder` draws the clearing's cells into a picture. A dark sheet covers the whole island, except where
    // that picture isn't empty.
    auto* board = Scene::Add("camera")->Add<Camera>();
    board->mask = 1U << kIsland;
    board->size = 27;
    board->clear = Color::From("#2F9FC4");
    auto* finder = Scene::Add("finder")->Add<Camera>();
    finder->mask = 1U << kClearing;
    finder->size = 32;
    finder->clear = Color{0, 0, 0, 0};
    finder->picture = Sprites::NewRenderTexture(2048, 1024);
    auto* above = Scene::Add("camera above")->Add<Camera>();
    above->mask = 1U << kAbove;
    above->size = board->size;
    above->depth = 1;

    auto* sheet = Scene::Add("sheet")->Add<SpriteRenderer>();
    sheet->Owner()->SetLayer(kAbove);
    sheet->SetSprite(finder->picture);
    sheet->SetSize({128, 64});
    sheet->SetPaint(Paint::Hole);
    sheet->SetColor(Color::From("#14325A")->Faded(0.32F));
    sheet->SetSortingOrder(-1);
}
void FullBoard::StandStill() {
    Tween::KillAll();
    for (Particles* p : Scene::Root().AllBelow<Particles>()) p->Stop();
}
