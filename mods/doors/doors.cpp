// Placing, opening and removing doors.
#include "mods/doors/doors.h"
#include "engine/base/facing.h"
#include "engine/base/log.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// The states of a door. The index has the bits OPEN and RIGHT, which stands for a hinge on the right. `turn` is added
// to the node's facing when the door gets into the state.
struct Swing {
    const char* variant;
    const char* mesh;
    // The turns of opening and closing add up to 4, so a door comes back to its first facing:
    // state 0 at facing 3 opens to state 1 at (3 + 1) % 4 = 0 and closes again at (0 + 3) % 4 = 3.
    int turn;
};
constexpr Swing STATES[] = {
    {"_a", "door_a.obj", 3},
    {"_c", "door_a2.obj", 1},
    {"_b", "door_b.obj", 1},
    {"_d", "door_b2.obj", 3},
};
constexpr int OPEN = 1;
constexpr int RIGHT = 2;

// Doors that came with a building may not have stored their state yet. Then it follows from the node type.
int door_state(const NodeMeta* meta, const std::string& node) {
    // A stored state wins over the node type, even where the two disagree, as on replaced doors.
    // Text that isn't a number counts as 0, but a number is passed on without a range check, which
    // is left to door_toggle().
    if (const std::string state = meta ? meta->text("state") : ""; !state.empty()) return parse_int(state).value_or(0);
    const auto of_type = std::find_if(std::begin(STATES), std::end(STATES),
                                      [&](const Swing& swing) { return node.ends_with(swing.variant); });
    return of_type == std::end(STATES) ? 0 : static_cast<int>(of_type - std::begin(STATES));
}

}  // namespace

bool Doors::Door::state() const {
    const Map& map = doors_.engine_.map;
    const std::string& name = map.name(pos);
    return trapdoor_ ? name.ends_with("_open") : (door_state(map.find_meta(pos), name) & OPEN) != 0;
}

bool Doors::Door::toggle(Actor player) const {
    return trapdoor_ ? doors_.trapdoor_toggle(pos, player) : doors_.door_toggle(pos, player);
}

std::optional<Doors::Door> Doors::get(Pos pos) {
    const std::string& name = engine_.map.name(pos);
    if (registered_doors.contains(name)) return Door(*this, pos, false);
    if (registered_trapdoors.contains(name)) return Door(*this, pos, true);
    return {};
}

bool Doors::door_toggle(Pos pos, Actor clicker) {
    Map& map = engine_.map;
    const Node node = map.get(pos);
    const ItemDef& def = engine_.content.node(node.id);
    const std::optional<DoorInfo>& info = door[def];
    if (!info) return false;
    // Has to come before the permission check, which would otherwise miss an owner stored under
    // the old name. Without a clicker that check is skipped, so code can move locked doors.
    replace_old_owner_information(pos);
    if (clicker && !default_.can_interact_with_node(clicker, pos)) return false;

    // Flips the open bit and keeps the hinge: a closed right door goes from 2 to 3, an open left
    // one from 1 to 0. A state outside 0 to 3 or a param2 above 3 leaves the door as it is.
    const int state = door_state(map.find_meta(pos), def.name) ^ OPEN;
    if (state < 0 || state > 3 || node.param2 > 3) return false;
    const Swing& swing = STATES[state];
    engine_.feed.play({info->sounds[state & OPEN], 0.3}, {.at = pos, .distance = 10});
    // This is swap() and not set(), as the owner in the metadata has to outlast the change of
    // type.
    map.swap(pos, Node(engine_.content.id(info->name + swing.variant), (node.param2 + swing.turn) % 4));
    map.meta(pos).set("state", state);
    return true;
}

std::optional<ItemStack> Doors::place_door(const std::string& name, ItemStack stack, Actor placer,
                                           const Pointed& pointed) {
    if (!pointed.is_node() || engine_.building.right_click(stack, placer, pointed)) return stack;
    Map& map = engine_.map;
    const auto pos = engine_.building.target(pointed);
    if (!pos || !map.def(pos->above()).buildable_to) return stack;
    const std::string player = placer.name();
    if (engine_.rules.is_protected(*pos, player) || engine_.rules.is_protected(pos->above(), player)) return stack;

    // A door to the right of another one has its hinge on the right, so that the two make a pair.
    const int facing = dir_to_facing(placer.look());
    // Three quarter turns to the right are one to the left. The neighbour may be any node with the
    // group door 1, which this mod's trapdoors have too.
    const Pos left = *pos + facing_to_dir(facing + 3);
    const int state = map.def(left).group("door") == 1 ? RIGHT : 0;
    const Node before = map.get(*pos), node(engine_.content.id(name + STATES[state].variant), facing);
    map.set(*pos, node);
    // The upper node has one small box in a corner, and this turn puts it on the side of the
    // hinge: at facing 0 a right door gets 3. The door covers that corner both open and closed, so
    // door_toggle() can leave the upper node alone.
    map.set(pos->above(), Node(hidden_, state == RIGHT ? (facing + 3) % 4 : facing));
    map.meta(*pos).set("state", state);
    const ItemDef& def = engine_.content.node(node.id);
    // For locked doors this stores the owner, which needs the node to be in the map already. The
    // result is not used, since the stack is reduced below.
    if (def.after_place_node) def.after_place_node(*pos, placer, stack, pointed);

    if (!engine_.rules.is_creative(player)) stack.take();
    if (def.sounds->place) engine_.feed.play(*def.sounds->place, {.at = *pos});
    engine_.building.on_node_placed(*pos, node, placer, before, stack, pointed);
    return stack;
}

void Doors::register_(std::string name, ItemDef def) {
    if (name.find(':') == std::string::npos) name = "doors:" + name;
    replace_old_doors(name);

    ItemDef item;
    item.description = def.description;
    item.inventory_image = std::exchange(def.inventory_image, "");
    // Copied before the nodes get not_in_creative_inventory, so that group doesn't reach the item.
    item.groups = def.groups;
    item.on_place = [this, name](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_door(name, std::move(stack), placer, pointed);
    };
    engine_.content.register_craftitem(name, item);

    complete(def, name, translate("You do not own this locked door."));
    def.groups["not_in_creative_inventory"] = 1;
    def.groups["door"] = 1;
    def.drop = name;
    // Comes after complete(), which fills in missing sounds. Closing is at 0 and opening at 1,
    // because door_toggle() picks the sound with `state & OPEN`.
    door.set(def, DoorInfo{name, {sound_close[def], sound_open[def]}});
    if (!def.on_rightclick)
        def.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack,
                                   const Pointed&) -> std::optional<ItemStack> {
            door_toggle(pos, clicker);
            return {};
        };
    def.on_rotate = [](Pos, Node, Actor, RotateMode, int) { return false; };
    def.on_destruct = [this](Pos pos) {
        // Something other than the hidden half may stand above by now, and that has to stay.
        if (engine_.map.get(pos.above()).id != hidden_) return;
        engine_.map.remove(pos.above());
        engine_.falling.check_around(pos.above());
    };

    def.drawtype = DrawType::mesh;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.sunlight_propagates = def.walkable = true;
    def.is_ground_content = def.buildable_to = false;
    def.use_texture_alpha = "clip";
    // The box is 2 nodes high and 1/8 of a node thick. It reaches over the upper node, which can't
    // be pointed at itself.
    def.selection_box = def.collision_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 1.5, -6.0 / 16}});
    for (const Swing& state : STATES) {
        def.mesh = state.mesh;
        engine_.content.register_node(name + state.variant, def);
        registered_doors.insert(name + state.variant);
    }
}

void Doors::register_hidden() {
    ItemDef def;
    def.description = translate("Hidden Door Segment");
    def.inventory_image = def.wield_image = "doors_hidden_segment.png^default_invisible_node_overlay.png";
    def.drawtype = DrawType::airlike;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.sunlight_propagates = true;
    def.walkable = true;  // falling nodes come to rest on the door
    def.pointable = def.diggable = false;
    def.drop = "";
    def.groups = {{"not_in_creative_inventory", 1}};
    def.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    def.collision_box = NodeBox::of({{-15.0 / 32, 13.0 / 32, -15.0 / 32, -13.0 / 32, 0.5, -13.0 / 32}});
    engine_.content.register_node("doors:hidden", def);
    // Until here hidden_ is IGNORE, so this has to run before a door is placed or replaced.
    hidden_ = engine_.content.id("doors:hidden");
}

// Replaces the doors of older worlds, which had two visible halves and stored the side of their hinge in `right`.
void Doors::replace_old_doors(const std::string& name) {
    engine_.actions.add(LoadAction{
        .name = "doors:replace_" + replace_all(name, ":", "_"),
        .nodenames = std::vector<std::string>{name + "_b_1", name + "_b_2"},
        .action =
            [this, name](Pos pos, Node old) {
                Map& map = engine_.map;
                const bool second = engine_.content.name(old.id).ends_with('2');
                const bool right = map.meta(pos).integer("right") != 0;
                map.swap(pos, Node(engine_.content.id(name + (second ? "_b" : "_a")), old.param2));
                // Here the type alone would give the wrong state: an old second type without
                // `right` becomes "_b" with state 1, and its next toggle leads to state 0 and thus
                // to "_a".
                map.meta(pos).set("state", second ? (right ? 2 : 1) : (right ? 3 : 0));
                map.set(pos.above(), Node(hidden_, second ? (old.param2 + 3) % 4 : old.param2));
            },
    });
}

void Doors::register_door(const std::string& name, ItemDef def, bool only_placer_can_open) {
    // Has to be set before register_() runs, since complete() decides by it whether the door gets
    // an owner.
    if (only_placer_can_open) protected_.set(def, true);
    if (def.tiles.empty()) {
        engine_.log.warning("The door " + name + " is registered without tiles");
        def.tiles = engine_.content.item(protected_[def] ? "doors:door_steel_a" : "doors:door_wood_a").tiles;
    }
    register_(name, std::move(def));
}

}  // namespace hearthvale
