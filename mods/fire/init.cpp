/*
 * Registers flames, the flint and steel that lights them, and the actions by which fire spreads
 * and eats its fuel. A basic flame lives on a timer and goes out once nothing flammable is near,
 * while a permanent one stays until something removes it. The tool and the spreading action both
 * place flames through the map, and placing one starts its timer. Apart from that, the crackling
 * is worked out anew for each player from the flames around them, and `crackling_` remembers what
 * each one hears.
 */
#include "mods/fire/fire.h"

#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/world/block_actions.h"

namespace hearthvale {
namespace {

// Whether fire spreads by itself. By default, it only does in singleplayer, where nobody else's house can burn.
bool spreads(Engine& engine) {
    // This only supplies the default for "enable_fire". With both set to true fire spreads, and
    // with neither set it doesn't in multiplayer.
    const bool disabled = engine.settings.at_start("disable_fire", !engine.players.singleplayer(),
                                                   "The opposite of \"enable_fire\", which goes before it.");
    return engine.settings.at_start("enable_fire", !disabled, "Fire spreads, and burns what burns.");
}

}  // namespace

// The functions registered here hold on to `this`, so the object must stay in place for as long as
// the engine may call them. Sounds and spreading are chosen once, at the start.
Fire::Fire(Engine& engine)
    : engine_(engine),
      basic_flame_(engine.content.id("fire:basic_flame")),
      permanent_flame_(engine.content.id("fire:permanent_flame")) {
    register_flames();
    register_flint_and_steel();
    register_coal_fire();
    if (engine.settings.at_start("flame_sound", true, "Flames are heard.")) register_sounds();
    if (spreads(engine)) register_spreading();
}

void Fire::register_flames() {
    Tile burning("fire_basic_flame_animated.png");
    burning.animation = {16, 16, 1};
    ItemDef def;
    def.drawtype = DrawType::firelike;
    def.tiles = {burning};
    def.inventory_image = "fire_basic_flame.png";
    def.paramtype = ParamType::light;
    def.light_source = 13;
    def.walkable = false;
    def.buildable_to = true;
    def.sunlight_propagates = true;
    def.floodable = true;
    def.damage_per_second = 4;
    def.drop = "";
    def.groups = parse_groups("igniter 2, dig_immediate 3, fire 1");
    // Lava and other igniters replace a flame silently, while other liquids put it out with a
    // hiss.
    def.on_flood = [this](Pos pos, Node, Node liquid) {
        if (engine_.content.node(liquid.id).group("igniter") == 0)
            engine_.feed.play({"fire_extinguish_flame", 0.15}, {.at = pos, .distance = 16});
    };

    // Copied before the permanent flame gets its description. Only the copy has a timer, so the
    // permanent flame needs no fuel.
    ItemDef basic = def;
    basic.description = translate("Fire");
    basic.groups["not_in_creative_inventory"] = 1;
    basic.on_construct = [this](Pos pos) { engine_.map.start_timer(pos, engine_.random.between(30, 60)); };
    // Returning true lets the timer run again. With nothing flammable within one node, the flame
    // removes itself and the timer ends.
    basic.on_timer = [this](Pos pos, double) {
        const bool burns = engine_.map.find_near(pos, 1, flammable_).has_value();
        if (!burns) engine_.map.remove(pos);
        return burns;
    };
    engine_.content.register_node("fire:basic_flame", basic);

    def.description = translate("Permanent Fire");
    engine_.content.register_node("fire:permanent_flame", def);
}

// ---- Lighting

void Fire::register_flint_and_steel() {
    ItemDef def;
    def.description = translate("Flint and Steel");
    def.inventory_image = "fire_flint_steel.png";
    def.sound.breaks = "default_tool_breaks";
    def.on_use = [this](ItemStack stack, Actor user, const Pointed& pointed) {
        return strike(std::move(stack), user, pointed);
    };
    engine_.content.register_tool("fire:flint_and_steel", def);
}

// Strikes a spark, heard even if nothing may be lit. An empty result means that light() refused,
// and then the tool doesn't wear. Striking at stone or at nothing does wear it.
std::optional<ItemStack> Fire::strike(ItemStack stack, Actor user, const Pointed& pointed) {
    const Vec at = pointed.is_node() ? Vec(pointed.above) : user.position();
    engine_.feed.play({"fire_flint_and_steel", 0.5}, {.at = at, .distance = 8});
    if (pointed.is_node() && !light(user, pointed)) return {};
    engine_.building.wear(stack, 1000, user, at);
    return stack;
}

// True means that the strike was allowed, not that something burns. The node's own on_ignite goes
// before the flammable group, and only a real fire is logged.
bool Fire::light(Actor user, const Pointed& pointed) {
    Map& map = engine_.map;
    const Pos pos = pointed.under;
    const ItemDef& def = map.def(pos);
    // Unknown nodes are sorted out first, so that nobody is told about protection because of them.
    if (!engine_.content.traits(map.get(pos).id).registered || refuses(pos, user)) return false;
    bool burns = false;
    if (def.on_ignite) {
        burns = def.on_ignite(pos, user);
    } else if (def.group("flammable") >= 1 && map.get(pointed.above).id == AIR) {
        // The struck node and the place of the flame can belong to different people, so both are
        // checked.
        if (refuses(pointed.above, user)) return false;
        map.set(pointed.above, basic_flame_);
        burns = true;
    }
    if (burns && user)
        engine_.log.action(escape_log(user.name()) + " ignites " + def.name + " at " + position_text(pos));
    return true;
}

bool Fire::refuses(Pos pos, Actor user) {
    if (!engine_.rules.is_protected(pos, user.name())) return false;
    engine_.chat.send(user.name(), translate("This area is protected"));
    return true;
}

// Coal blocks keep a permanent flame and don't burn down.
void Fire::register_coal_fire() {
    engine_.content.override_item("default:coalblock", [this](ItemDef& def) {
        def.on_ignite = [this](Pos pos, Actor igniter) {
            // A place that is taken is ruled out before protection is checked, which would send
            // the player a message. Without an igniter there is nobody to refuse, and the flame is
            // set.
            if (engine_.map.get(pos.above()).id != AIR || (igniter && refuses(pos.above(), igniter))) return false;
            engine_.map.set(pos.above(), permanent_flame_);
            return true;
        };
        // The flame would otherwise burn on without its coal. Only a permanent flame is removed,
        // as a basic one looks after itself.
        def.after_destruct = [this](Pos pos, Node) {
            if (engine_.map.get(pos.above()).id == permanent_flame_) engine_.map.remove(pos.above());
        };
    });
}

// ---- Burning

void Fire::register_spreading() {
    // Any igniter, a permanent flame included, can set fire to flammable nodes beside it. The new
    // flame goes into air next to the fuel, so fuel that is enclosed on all sides doesn't catch
    // fire.
    engine_.actions.add(PeriodicAction{
        .label = "Ignite flame",
        .nodenames = {"group:flammable"},
        .neighbors = {"group:igniter"},
        .interval = 7,
        .chance = 12,
        .catch_up = false,
        .action =
            [this](Pos pos, Node, int) {
                if (const auto place = engine_.map.find_near(pos, 1, air_)) engine_.map.set(*place, basic_flame_);
            },
    });
    // Only basic flames use up their fuel, so a permanent one can light its surroundings but never
    // consumes them itself.
    engine_.actions.add(PeriodicAction{
        .label = "Remove flammable nodes",
        .nodenames = {"fire:basic_flame"},
        .neighbors = {"group:flammable"},
        .interval = 5,
        .chance = 18,
        .catch_up = false,
        .action =
            [this](Pos pos, Node, int) {
                const auto fuel = engine_.map.find_near(pos, 1, flammable_);
                if (!fuel) return;
                // A node with on_burn takes over completely: it is neither removed here nor are
                // its neighbours checked for falling.
                if (const ItemDef& def = engine_.map.def(*fuel); def.on_burn) return def.on_burn(*fuel);
                engine_.map.remove(*fuel);
                // Must follow the removal, since nodes that rested on the fuel can only now fall.
                engine_.falling.check_around(*fuel);
            },
    });
}

// ---- Sound

void Fire::register_sounds() {
    // Adds up the time of the steps and updates about every 3 seconds, because searching for
    // flames around every player at each step would be costly.
    engine_.on_step.add([this](double dtime) {
        since_sounds_ += dtime;
        if (since_sounds_ < 3) return;
        since_sounds_ = 0;
        for (Player* player : engine_.players.connected()) update_player_sound(*player);
    });
    // Also forgets the sound. If the entry stayed, a player who came back to the same flames would
    // hear nothing, as update_player_sound would take it for still playing.
    engine_.players.on_leave.add([this](Player& player) { stop_sound(player.name()); });
}

// Takes the entry out of the map and stops its sound in one go. A player without an entry is
// simply skipped, so callers needn't check.
void Fire::stop_sound(const std::string& player) {
    const auto crackling = crackling_.extract(player);
    if (!crackling.empty()) engine_.feed.stop(crackling.mapped().sound);
}

void Fire::update_player_sound(Player& player) {
    const std::vector<Pos> flames = engine_.map.find_in(Box::around(node_at(player.position()), 8), flames_);
    if (flames.empty()) return stop_sound(player.name());
    // Finds the corners of the box around all flames. The sound comes from the middle of this box,
    // not from the average place, so more flames inside it only change the volume.
    Pos low = flames.front(), high = low;
    for (const Pos p : flames) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    // One flame gives 0.0675, and 16 flames reach the limit of 0.18, after which more make it no
    // louder.
    const double gain = std::min(0.06 * (1 + 0.125 * static_cast<double>(flames.size())), 0.18);
    const Vec at = (Vec(low) + Vec(high)) / 2;
    const auto heard = crackling_.find(player.name());
    // Comparing the numbers exactly works here, since the same flames give the same results every
    // time. Returning keeps the loop from starting over.
    if (heard != crackling_.end() && heard->second.at == at && heard->second.gain == gain) return;
    // The former loop has to stop before its handle is overwritten, or it could no longer be
    // stopped and both would play.
    stop_sound(player.name());
    const SoundHandle sound =
        engine_.feed.play({"fire_fire", gain}, {.at = at, .to_player = player.name(), .distance = 32, .loop = true});
    crackling_[player.name()] = {sound, at, gain};
}

}  // namespace hearthvale
