// Moment for a screenshot of texts: all tags, several scripts, large and small sizes, and letters along a curve.
#include "engine/app/moment.h"
#include "engine/ui/label.h"
#include "pictures/templates.h"
#include "support/opened_game.h"

namespace {
struct Row {
    const char *name, *text;
};
constexpr Row kTags[] = {
    {"size, color",
     "Text <size=24>24</size> <size=150%>150%</size> "
     "<color=#C9401F>red <color=#35A5E0>blue</color> red</color>"},
    {"sprite", "Bring <sprite name=Coins>250, <sprite name=\"Crystals\">3 or <size=56><sprite name=PR_A5></size>"},
    {"font, material",
     "<font=\"Title\" material=\"Title\"><color=white>Outlined</color></font>, <font=\"TextBold\">bold</font>, "
     "<material=Glow>glowing"},
    {"gradient",
     "<font=\"Title\" material=\"Title\"><gradient=Gold>Golden</gradient> "
     "<gradient=OfferHardCurrencyGradient>and icy"},
    {"mspace", "<mspace=0.6em>11:08:47</mspace> beside 11:08:47"},
    {"space, voffset",
     "x<voffset=0.35em><size=60%>2</size></voffset><space=1em>+<space=1em>H<voffset=-0.2em>"
     "<size=60%>2</size></voffset>O"},
    {"pos", "one<pos=5em>two<pos=9em>three"},
    {"align", "<align=right>to the right"},
    {"link", "Read the <link=\"terms\"><color=#35A5E0>terms</color></link> first"},
};
constexpr Row kScripts[] = {
    {"Latin", "Köstliche Äpfel, ça marche, żółć"},
    {"", "Şeker ağacı, cô tiên nhỏ, příšerky"},
    {"Cyrillic", "Принеси мне три горшка с розой"},
    {"Arabic", "<align=right>مرحبا يا صديقي، لدي 12 وردة"},
    {"Chinese", "老塔醒了，我的朋友！带给我三盆玫瑰"},
    {"Japanese", "古い塔が目を覚ました。バラを三鉢"},
    {"Korean", "오래된 탑이 깨어났어요"},
    {"names", "José, שרה, नेहा, สมชาย"},
    {"prices", "€4.99  ₽349  ₺89  ₹399  ₩5900  ฿50"},
};

void Fill(SceneObject* list, std::span<const Row> rows) {
    for (const Row& row : rows) {
        SceneObject* o = list->AddChild(SceneTemplates().Copy("text_row"));
        o->Find("name")->Get<Label>()->SetText(row.name);
        o->Find("text")->Get<Label>()->SetText(row.text);
    }
}

// Places the letters along a circle of this radius, and turns them with it.
void Bend(Label& label, float radius) {
    RichText& text = label.Placed();
    const float middle = text.Bounds().At({0.5F, 0.5F}).x;
    for (auto& g : text.glyphs) {
        const float x = (g.corner[0].x + g.corner[1].x) / 2, base = text.Characters()[g.character].baseline;
        const float turn = (middle - x) / radius;
        const Vec2 foot{middle - std::sin(turn) * radius, base + (std::cos(turn) - 1) * radius};
        for (Vec2& c : g.corner) {
            const Vec2 from = c - Vec2{x, base};
            c = foot + Vec2{from.x * std::cos(turn) - from.y * std::sin(turn),
                            from.x * std::sin(turn) + from.y * std::cos(turn)};
        }
    }
    label.Redraw();
}

const Moment text("text", [] {
    OpenGame();
    SceneObject* page = ShowWindow("text");
    Fill(page->Find("panel/content/tags"), kTags);
    Fill(page->Find("panel/content/scripts"), kScripts);
    Moment::Frames(60);
    Bend(*page->Find("panel/content/feast/text")->Get<Label>(), 460);
});
}  // namespace
