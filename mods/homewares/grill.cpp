// Two grills for the garden, one of them with a lid. They aren't part of the game yet.
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/map.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

constexpr int GLOW = 10;

// The legs reach up to 0 and carry the body. The last four boxes form a rim that rises to 7, one
// sixteenth above the plate inside it. `on_legs` has already converted everything, so it must not
// go through `sixteenths` again.
const std::vector<Cuboid> BODY = on_legs(7, 1, 0,
                                         {{-7, 0, -7, 7, 5, 7},
                                          {-6, 5, -6, 6, 6, 6},
                                          {-8, 5, -8, 8, 7, -7},
                                          {-8, 5, 7, 8, 7, 8},
                                          {-8, 5, -7, -7, 7, 7},
                                          {7, 5, -7, 8, 7, 7}});

// `top` must be a single word, as a space in it would shift the tiles for the bottom and the
// sides.
Furniture body(const char* name, const char* description, const std::string& top) {
    return {name, description, top + " default_stone.png default_stone.png^hwr_grills.png", BODY, BURNING};
}

}  // namespace

void register_grills(Homewares& homewares) {
    Engine& engine = homewares.engine;
    Map& map = engine.map;

    Furniture grill = body("grill", "Grill", "default_coal_block.png^hwr_grillt.png");
    Furniture lit = body("grill_on", "Grill (on)", "default_coal_block.png^hwr_grillton.png");
    // This has to come before `add_switch`, which takes copies of both pieces.
    grill.turns = lit.turns = false;
    lit.light = GLOW;
    homewares.add_switch(grill, lit);

    // The lid of the second grill is the node above it. The fire gives light only while the lid is open.
    const std::string out = "homewares:grill2", bright = "homewares:grill2_on", covered = "homewares:grill2_on_nolight";
    const std::string shut = "homewares:grill2_top", open = "homewares:grill2_top_open";
    // Returns an `on_rightclick` that only calls `act`.
    const auto clicked = [](const std::function<void(Pos)>& act) {
        // `act` is copied, since the callback runs long after the registration has ended.
        return [act](Pos pos, Node, Actor, ItemStack, const Pointed&) -> std::optional<ItemStack> {
            act(pos);
            return {};
        };
    };
    // Does nothing unless `from` stands there, so callers can try a change without first checking
    // what is at `pos`.
    const auto change = [&engine, &map](Pos pos, const std::string& from, const std::string& to) {
        if (map.name(pos) == from) map.swap(pos, engine.content.id(to));
    };
    // Digging the grill in any state also digs its lid, open or shut, which would otherwise float.
    // Another node above is spared.
    const auto take_lid = [&engine, &map, shut, open](Pos pos, Node, const NodeMeta&, Actor) {
        if (map.name(pos.above()) == shut || map.name(pos.above()) == open) engine.building.dig(pos.above());
    };

    Furniture lidded = body("grill2", "Lidded Grill", "default_stone.png^hwr_grillt.png");
    lidded.turns = false;
    homewares.add(lidded, [&](ItemDef& def) {
        // A new grill gets a shut lid at once. No player is passed on, as none is known here.
        def.on_construct = [&engine, shut](Pos pos) {
            engine.building.place_node(shut, {}, Pointed::node(pos, pos.above()));
        };
        def.on_rightclick = clicked([=, &map](Pos pos) {
            const std::string& lid = map.name(pos.above());
            // The lid decides which burning state follows: an open one gives the bright state, a
            // shut one the state without light. Without a lid the grill can't be lit.
            if (lid == open) change(pos, out, bright);
            if (lid == shut) change(pos, out, covered);
        });
        def.after_dig_node = take_lid;
    });
    for (const std::string& state : {bright, covered}) {
        Furniture burning = body("", "Lidded Grill (on)", "default_stone.png^hwr_grillton.png");
        // "homewares:grill2_on" becomes "grill2_on", because `add` puts the prefix back.
        burning.name = state.substr(state.find(':') + 1);
        burning.state_of = "grill2";
        burning.light = state == bright ? GLOW : 0;
        homewares.add(burning, [&](ItemDef& def) {
            def.on_rightclick = clicked([=](Pos pos) { change(pos, state, out); });
            def.after_dig_node = take_lid;
        });
    }

    // Registers one state of the lid. `fire` is the burning state that belongs under this lid, and
    // `other_fire` the one that belongs under `other`.
    const auto add_lid = [&](const std::string& lid, const std::string& other, const std::vector<Cuboid>& boxes,
                             const std::string& fire, const std::string& other_fire) {
        const Furniture piece{lid.substr(lid.find(':') + 1), "Grill lid", "default_stone.png", boxes,
                              "not_in_creative_inventory 1"};
        homewares.add(piece, [&](ItemDef& def) {
            // The lid comes with the grill, so digging it yields nothing.
            def.drop = "";
            def.on_rightclick = clicked([=](Pos pos) {
                // A click on the shut lid turns a covered fire below into the bright one and then
                // opens the lid. If the grill isn't burning, only the lid changes.
                change(pos.below(), fire, other_fire);
                change(pos, lid, other);
            });
        });
    };
    // The shut lid lies flat on the grill with its handle on top. The open one stands upright at
    // the +z side, and the two fires trade places.
    add_lid(shut, open, sixteenths({{-8, -8, -8, 8, -4, 8}, {-2, -4, -1, 2, -3, 1}}), covered, bright);
    add_lid(open, shut, sixteenths({{-8, -8, 6, 8, 8, 8}, {-2, -1, 5, 2, 1, 6}}), bright, covered);
}

}  // namespace hearthvale
