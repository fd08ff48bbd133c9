// Explosive blocks and the fuses that light them.
#include "engine/base/jobs.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/sounds.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {
namespace {

// The type of gunpowder in the group `connect_to_raillike`. Rails of carts have type 1, so the two don't join.
constexpr int POWDER_RAIL_TYPE = 2;

// The value of the setting "tnt_radius". Far larger blasts need more time and memory than there is.
struct BlastRadius {
    double nodes;

    static std::optional<BlastRadius> parse(std::string_view text) {
        const auto nodes = parse_number(text);
        // Both ends are allowed. With 0, TNT still goes off with a sound, but boom() then leaves
        // the nodes around it alone.
        if (!nodes || *nodes < 0 || *nodes > 30) return {};
        return BlastRadius{*nodes};
    }
    std::string to_text() const { return number_text(nodes); }
    static constexpr const char* FORM = "a number from 0 to 30";
};

// Burning forms use this as their `on_blast`: a blast that reaches them leaves them in place, and
// their own timer runs on.
std::vector<ItemStack> nothing(Pos, double) { return {}; }

Tile burning_tile(const std::string& texture) {
    Tile tile(texture);
    tile.animation = {16, 16, 1};
    return tile;
}

}  // namespace

// `explosives_` depends on `enabled_`, which works because members are initialised in the order in
// which the class declares them. `boom_` is asked for by name before register_boom() registers
// that node.
Tnt::Tnt(Engine& engine)
    : engine_(engine),
      enabled_(engine.settings.at_start("enable_tnt", engine.players.singleplayer(),
                                        "There is TNT; without it, only what burns already explodes.")),
      boom_(engine.content.id("tnt:boom")),
      flame_(engine.content.id("fire:basic_flame")),
      explosives_(enabled_ ? NodeSet{"tnt:tnt", "tnt:tnt_burning", "tnt:boom"}
                           : NodeSet{"tnt:tnt_burning", "tnt:boom"}) {
    register_boom();
    register_gunpowder();
    register_tnt(
        {.name = "tnt:tnt",
         .description = translate("TNT"),
         .explosion = {
             .radius = engine.settings.at_start("tnt_radius", BlastRadius{3}, "How far TNT blasts, in nodes.").nodes}});

    ItemDef stick;
    stick.description = translate("TNT Stick");
    stick.inventory_image = "tnt_tnt_stick.png";
    stick.groups = {{"flammable", 5}};
    engine.content.register_craftitem("tnt:tnt_stick", stick);

    // Without TNT, fire and lava don't light gunpowder through this action, though a torch or a
    // blast still does.
    if (!enabled_) return;
    // This looks for explosives and powder beside fire or lava every 4 seconds. Burning TNT isn't
    // in the group `tnt`, so it is not lit again.
    engine.actions.add(PeriodicAction{
        .label = "TNT ignition",
        .nodenames = {"group:tnt", "tnt:gunpowder"},
        .neighbors = {"fire:basic_flame", "default:lava_source", "default:lava_flowing"},
        .interval = 4,
        .chance = 1,
        .action = [this](Pos pos, Node, int) { burn(pos); },
    });
}

// Nobody in particular lights the node here, so neither a torch nor protection is asked for. The
// blocks and the powder registered below bring their own `on_ignite`; the rest of the method
// serves other nodes of the group `tnt`.
void Tnt::burn(Pos pos) {
    const Node node = engine_.map.get(pos);
    const ItemDef& def = engine_.content.node(node.id);
    if (def.on_ignite) {
        def.on_ignite(pos, {});
        return;
    }
    // Fuses call this for each place beside them, whatever is there, so it has to pass over
    // ordinary nodes.
    if (def.group("tnt") == 0) return;
    // A swap doesn't run `on_construct`, which is why the sound and the timer are started by hand.
    // The fuse is one second here, not four as in set_burning().
    engine_.map.swap(pos, Node(engine_.content.id(def.name + "_burning"), node.param2));
    engine_.feed.play({"tnt_ignite"}, {.at = pos});
    engine_.map.start_timer(pos, 1);
}

// Turns a block into its burning form, which keeps its owner.
void Tnt::set_burning(Pos pos, const std::string& burning) {
    // A swap keeps the metadata, where boom() later finds the owner for the protection rules. It
    // doesn't call `on_construct`, so the next line does, or the fuse would never start.
    engine_.map.swap(pos, engine_.content.id(burning));
    engine_.content.item(burning).on_construct(pos);
}

bool Tnt::lights_with_torch(Pos pos, Actor puncher) {
    return puncher.wielded().name == "default:torch" && !engine_.rules.refuses(pos, puncher.name());
}

// A blast calls this for the TNT it reaches. The delay lets that blast finish first instead of
// nesting the next one in it, and a place that is already waiting gets no second job.
void Tnt::explode_soon(Pos pos, const Explosion& explosion) {
    if (!waiting_.insert(pos).second) return;
    engine_.jobs.after(0.1, [this, pos, explosion] {
        // If merge() has used up this block in the meantime, its place is gone from the set and
        // nothing happens. The node itself isn't looked at, so replacing it doesn't stop the
        // explosion.
        if (waiting_.erase(pos) != 0) boom(pos, explosion);
    });
}

void Tnt::register_tnt(TntDef tnt) {
    // A block named "big" becomes "tnt:big", burns as "tnt:big_burning", and has textures such as
    // "big_side.png" where none are given.
    const std::size_t colon = tnt.name.find(':');
    const std::string name = colon == std::string::npos ? "tnt:" + tnt.name : tnt.name;
    const std::string short_name = name.substr(name.find(':') + 1);
    const std::string burning = name + "_burning";
    const auto texture = [&](const std::string& given, const char* end) {
        return given.empty() ? short_name + end : given;
    };
    const std::string bottom = texture(tnt.bottom, "_bottom.png"), side = texture(tnt.side, "_side.png");

    if (enabled_) {
        ItemDef def;
        def.description = tnt.description;
        def.tiles = {texture(tnt.top, "_top.png"), bottom, side};
        def.is_ground_content = false;
        def.groups = parse_groups("dig_immediate 2, tnt 1, flammable 5");
        def.sounds = node_sound_wood_defaults();
        // Only players become owners. A block placed by anything else explodes with an empty
        // owner.
        def.after_place_node = [this](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
            if (placer.is_player()) engine_.map.meta(pos).set("owner", placer.name());
            return false;
        };
        def.on_punch = [this, burning](Pos pos, Node node, Actor puncher, const Pointed&) {
            if (!lights_with_torch(pos, puncher)) return;
            set_burning(pos, burning);
            // `node` is the block as it was when punched, so the log names the block and not its
            // burning form.
            engine_.log.action(escape_log(puncher.name()) + " ignites " + engine_.content.name(node.id) + " at " +
                               position_text(pos));
        };
        // The block stays where it is until its turn comes, and it gives no item, since it will
        // explode.
        def.on_blast = [this, explosion = tnt.explosion](Pos pos, double) {
            explode_soon(pos, explosion);
            return std::vector<ItemStack>{};
        };
        def.on_burn = [this, burning](Pos pos) { set_burning(pos, burning); };
        def.on_ignite = [this, burning](Pos pos, Actor) {
            set_burning(pos, burning);
            return true;
        };
        engine_.content.register_node(name, def);
    }

    // This form is registered even where TNT is not allowed, so blocks that burn already can still
    // explode.
    ItemDef lit;
    lit.tiles = {burning_tile(texture(tnt.burning, "_top_burning_animated.png")), bottom, side};
    lit.light_source = 5;
    lit.drop = "";
    lit.sounds = node_sound_wood_defaults();
    lit.groups = parse_groups("falling_node 1, not_in_creative_inventory 1");
    // The fuse burns for 4 seconds. The form belongs to the falling nodes, so it is checked at
    // once whether it still has a hold.
    lit.on_construct = [this](Pos pos) {
        engine_.feed.play({"tnt_ignite"}, {.at = pos});
        engine_.map.start_timer(pos, 4);
        engine_.falling.check_around(pos);
    };
    lit.on_timer = [this, explosion = tnt.explosion](Pos pos, double) {
        boom(pos, explosion);
        return false;
    };
    lit.on_blast = nothing;
    engine_.content.register_node(burning, lit);
}

void Tnt::register_gunpowder() {
    ItemDef common;
    common.drawtype = DrawType::raillike;
    common.paramtype = ParamType::light;
    common.sunlight_propagates = true;
    common.walkable = false;
    common.selection_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -0.5 + 1.0 / 16, 0.5}});
    common.groups = {{"dig_immediate", 2}, {"attached_node", 1}, {"connect_to_raillike", POWDER_RAIL_TYPE}};
    common.sounds = node_sound_leaves_defaults();

    // The two forms are copied from `common` separately. The burning one therefore has neither the
    // group `flammable` nor an `on_ignite`, and neither fire nor burn() can start its timer again.
    ItemDef powder = common;
    powder.description = translate("Gun Powder");
    powder.inventory_image = powder.wield_image = "tnt_gunpowder_inventory.png";
    powder.is_ground_content = false;
    powder.groups["flammable"] = 5;
    ItemDef lit = common;
    lit.groups["not_in_creative_inventory"] = 1;
    lit.light_source = 5;
    lit.drop = "";
    for (const std::string shape : {"straight", "curved", "t_junction", "crossing"}) {
        powder.tiles.push_back("tnt_gunpowder_" + shape + ".png");
        lit.tiles.push_back(burning_tile("tnt_gunpowder_burning_" + shape + "_animated.png"));
    }

    // The callbacks outlive this method, so the id is captured as a value and the map as a
    // reference to the engine's own. Unlike a swap, set() runs `on_construct`, which starts the
    // burning.
    const auto ignite = [&map = engine_.map, burning = engine_.content.id("tnt:gunpowder_burning")](Pos pos) {
        map.set(pos, burning);
    };
    powder.on_punch = [this, ignite](Pos pos, Node, Actor puncher, const Pointed&) {
        if (!lights_with_torch(pos, puncher)) return;
        ignite(pos);
        engine_.log.action(escape_log(puncher.name()) + " ignites tnt:gunpowder at " + position_text(pos));
    };
    // A blast lights powder instead of digging it up, so a fuse at the edge of a crater burns on.
    powder.on_blast = [ignite](Pos pos, double) {
        ignite(pos);
        return std::vector<ItemStack>{};
    };
    powder.on_burn = ignite;
    powder.on_ignite = [ignite](Pos pos, Actor) {
        ignite(pos);
        return true;
    };
    engine_.content.register_node("tnt:gunpowder", powder);

    lit.on_construct = [this](Pos pos) {
        engine_.feed.play({"tnt_gunpowder_burning", 2}, {.at = pos});
        engine_.map.start_timer(pos, 1);
    };
    // After a second the flame passes to the four sides, each one node lower, level and one
    // higher. A fuse can thus climb steps but not turn a corner diagonally, and ten nodes of it
    // take ten seconds.
    lit.on_timer = [this](Pos pos, double) {
        for (const Pos side : {Pos{-1, 0, 0}, Pos{0, 0, -1}, Pos{0, 0, 1}, Pos{1, 0, 0}})
            for (const int step : {-1, 0, 1}) burn(pos + side.above(step));
        engine_.map.remove(pos);
        return false;
    };
    lit.on_blast = nothing;
    engine_.content.register_node("tnt:gunpowder_burning", lit);
}

}  // namespace hearthvale
