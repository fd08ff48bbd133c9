#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr int LAST_FACING = 4;  // of a lying barrel; the next punch makes it stand up

// One state of a barrel. A punch tips over an upright barrel, and rolls a lying one on until it stands up again.
// Nothing happens when the barrel contains items or when the player may not build there.
struct Barrel {
    const char* name;
    const char* description;
    const char* mesh;
    const char* tipped;  // the barrel that it becomes when it tips over or stands up
    const char* lid;     // the same barrel with its lid on or off; null for upright ones, which aren't opened by hand
};
constexpr Barrel BARRELS[] = {
    {"barrel", "barrel (closed)", "cottages_barrel_closed.obj", "barrel_lying", nullptr},
    {"barrel_open", "barrel (open)", "cottages_barrel.obj", "barrel_lying_open", nullptr},
    {"barrel_lying", "barrel (closed), lying somewhere", "cottages_barrel_closed_lying.obj", "barrel",
     "barrel_lying_open"},
    {"barrel_lying_open", "barrel (opened), lying somewhere", "cottages_barrel_lying.obj", "barrel_open",
     "barrel_lying"},
};

ItemDef model(Piece piece, const char* mesh) {
    piece.tiles = {"cottages_barrel.png"};
    piece.groups = "tree 1, snappy 1, choppy 2, oddly_breakable_by_hand 1, flammable 2";
    ItemDef def = piece.def();
    def.drawtype = DrawType::mesh;
    def.mesh = mesh;
    def.paramtype = ParamType::light;
    return def;
}

// Gives the closed upright barrel a slot to pour from and one to fill.
void add_slots(const Cottages& cottages, ItemDef& def) {
    const std::string form = "size[8,5.2]" + form_label("2.5,0", "Pour:") + "list[node;input;2.5,0.5;1,1;]" +
                             form_label("4.5,0", "Fill:") + "list[node;output;4.5,0.5;1,1;]" +
                             fmt::format("exit_button[6,0.5;2,1;;{}]", translate("CLOSE")) +
                             cottages.default_.player_slots(2, 2);
    cottages.default_.store_things(
        def, {.lists = {{"input", 1}, {"output", 1}},
              .form = form,
              .on_construct = [&map = cottages.engine.map](Pos pos) { map.meta(pos).set("liquid_level", 0.0); }});
}

}  // namespace

void register_barrels(Cottages& cottages) {
    Engine& engine = cottages.engine;
    const auto turn_into = [&engine](Pos pos, const std::string& name, int param2) {
        engine.map.set(pos, Node(engine.content.id("cottages:" + name), param2));
    };
    for (const Barrel& barrel : BARRELS) {
        Piece piece{.name = barrel.name, .description = barrel.description, .turns = barrel.lid != nullptr};
        if (piece.name != "barrel") piece.state_of = "barrel";
        if (barrel.lid)
            piece.on_rightclick = [=](Pos pos, Node node, Actor) { turn_into(pos, barrel.lid, node.param2); };
        ItemDef def = model(piece, barrel.mesh);
        if (piece.name == "barrel") add_slots(cottages, def);
        def.on_punch = [=, &may_build = cottages.default_.who_may_build, is_empty = def.can_dig](
                           Pos pos, Node node, Actor puncher, const Pointed&) {
            if (!may_build(pos, puncher) || (is_empty && !is_empty(pos, puncher))) return;
            if (barrel.lid && node.param2 < LAST_FACING) return turn_into(pos, barrel.name, node.param2 + 1);
            turn_into(pos, barrel.tipped, barrel.lid ? 0 : node.param2);
        };
        engine.content.register_node(piece.full_name(), def);
    }

    const Piece tub{.name = "tub", .description = "tub", .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, -0.1, 0.5}};
    ItemDef def = model(tub, "cottages_tub.obj");
    def.collision_box = def.selection_box;
    engine.content.register_node(tub.full_name(), def);
}

}  // namespace hearthvale
