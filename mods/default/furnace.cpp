// The furnace, which cooks the items of one slot as long as it has fuel. All its state is in its metadata. It runs on a
// timer of one second. After its map block was unloaded, one call of the timer makes up for all the time.
#include <fmt/format.h>

#include "engine/content/recipes.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/objects.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr const char* SOURCE = "src";  // what is to be cooked
constexpr const char* FUEL = "fuel";
constexpr const char* RESULT = "dst";

std::string percent(int n) { return translate("@1%", {std::to_string(n)}); }

bool accepts(Engine& engine, Pos pos, const StackMove& move) {
    if (move.to == SOURCE) return true;
    if (move.to != FUEL || engine.recipes.fuel(move.stack).seconds == 0) return false;
    NodeMeta& meta = engine.map.meta(pos);
    if (meta.inventory().empty(SOURCE)) meta.set("infotext", translate("Furnace is empty"));
    return true;
}

// Takes one item out of the slot in which it was cooked or burnt. What the item leaves behind, such as a bucket, goes
// to the results, or above the furnace when there is no room for it.
void use_up(Engine& engine, Pos pos, const char* list, const ItemStack& item, const std::vector<ItemStack>& leaves) {
    Inventory& inventory = engine.map.meta(pos).inventory();
    inventory.remove(list, ItemStack(item.name, 1));
    if (leaves.empty()) return;
    const Pos above = pos.above();
    engine.objects.drop(engine.map.find_near(above, 1, {"air"}, true).value_or(above),
                        inventory.add(RESULT, leaves[0]));
}

struct Cooking {
    double fuel_time;       // seconds that the fuel has burnt
    double fuel_totaltime;  // seconds that it burns in all; 0: the fire is out
    double src_time;        // seconds that the item has been cooked
    // Set by `pass`.
    ItemStack src;
    ItemStack fuel;
    Cooked recipe;
    bool output_full = false;

    bool lit() const { return fuel_totaltime > 0; }
    bool cookable() const { return recipe.seconds > 0; }
};

// Burns and cooks until something changes, and takes that time from `left`. Returns whether there is more to do.
bool pass(Engine& engine, Pos pos, Cooking& c, double& left) {
    Inventory& inventory = engine.map.meta(pos).inventory();
    c.src = inventory.get(SOURCE, 1);
    c.fuel = inventory.get(FUEL, 1);
    c.recipe = engine.recipes.cook(c.src);

    if (c.fuel_time >= c.fuel_totaltime) {
        const Burnt burnt = c.cookable() ? engine.recipes.fuel(c.fuel) : Burnt{};
        c.fuel_time = 0;
        c.fuel_totaltime = burnt.seconds;
        if (!c.lit()) {
            c.src_time = 0;
            return false;
        }
        use_up(engine, pos, FUEL, c.fuel, burnt.replacements);
        return true;
    }

    // When a player has exchanged the item for one that cooks faster, the new item may be done at once. The surplus
    // doesn't count for the next item.
    if (c.cookable()) c.src_time = std::min(c.src_time, c.recipe.seconds);
    double step = std::min(left, c.fuel_totaltime - c.fuel_time);
    if (c.cookable()) step = std::min(step, c.recipe.seconds - c.src_time);
    left -= step;
    c.fuel_time += step;
    if (!c.cookable()) return false;
    c.src_time += step;
    if (c.src_time < c.recipe.seconds) return true;

    engine.feed.play({"default_cool_lava", 0.1}, {.at = pos, .distance = 16});
    c.output_full = !inventory.room_for(RESULT, c.recipe.result);
    if (c.output_full) return false;
    inventory.add(RESULT, c.recipe.result);
    if (c.src.count == 1 && !c.recipe.replacements.empty())
        inventory.set(SOURCE, 1, c.recipe.replacements[0]);  // for example, the bucket stays where the milk was
    else
        use_up(engine, pos, SOURCE, c.src, c.recipe.replacements);
    c.src_time = 0;
    return true;
}

// Updates the form, the infotext and the node type.
void show(const Default& default_, Pos pos, const Cooking& c) {
    Map& map = default_.engine.map;
    const int item_percent = c.cookable() ? static_cast<int>(c.src_time / c.recipe.seconds * 100) : 0;
    const int fuel_percent = c.lit() ? 100 - static_cast<int>(c.fuel_time / c.fuel_totaltime * 100) : 0;
    const std::string item_state = c.output_full    ? translate("100% (output full)")
                                   : c.cookable()   ? percent(item_percent)
                                   : !c.src.empty() ? translate("Not cookable")
                                                    : translate("Empty");
    const std::string fuel_state = c.lit() || !c.fuel.empty() ? percent(fuel_percent) : translate("Empty");
    NodeMeta& meta = map.meta(pos);
    meta.set("formspec", c.lit() ? default_.get_furnace_active_formspec(fuel_percent, item_percent)
                                 : default_.get_furnace_inactive_formspec());
    meta.set("infotext", (c.lit() ? translate("Furnace active") : translate("Furnace inactive")) + "\n" +
                             translate("(Item: @1; Fuel: @2)", {item_state, fuel_state}));

    const Node node = map.get(pos);
    const NodeId now = default_.engine.content.id(c.lit() ? "default:furnace_active" : "default:furnace");
    if (node.id != now) map.swap(pos, Node(now, node.param2));
}

// Cooks for that many seconds. Returns whether the fire is still burning.
bool cook(const Default& default_, Pos pos, double elapsed) {
    Engine& engine = default_.engine;
    NodeMeta& meta = engine.map.meta(pos);
    Cooking c{meta.number("fuel_time"), meta.number("fuel_totaltime"), meta.number("src_time")};
    const int steps = meta.integer("timer_elapsed");

    while (elapsed > 0 && pass(engine, pos, c, elapsed)) {
    }
    if (c.src.empty()) c.src_time = 0;
    show(default_, pos, c);
    if (!c.lit())
        engine.map.stop_timer(pos);
    else if (steps == 0 || (steps + 1) % 5 == 0)
        engine.feed.play({"default_furnace_active", 0.5}, {.at = pos, .distance = 16});

    meta.set("timer_elapsed", c.lit() ? steps + 1 : 0);
    meta.set("fuel_totaltime", c.fuel_totaltime);
    meta.set("fuel_time", c.fuel_time);
    meta.set("src_time", c.src_time);
    return c.lit();
}

std::string furnace_form(const Default& default_, const std::string& flame, const std::string& arrow) {
    return fmt::format(
        "size[8,6]list[node;src;2,0;1,1;]list[node;fuel;2,2;1,1;]image[2,1;1,1;{}]image[3.5,1;1,1;{}]"
        "list[node;dst;5,0.5;2,2;]{}"
        "quick_move[node;dst]quick_move[player;main]quick_move[node;src]quick_move[player;main]"
        "quick_move[node;fuel]quick_move[player;main]exit_button[2.5,5.5;3,1;;{}]",
        flame, arrow + "^[transformR270", default_.player_slots(3.2, 1), translate("CLOSE"));
}

}  // namespace

std::string Default::get_furnace_active_formspec(int fuel_percent, int item_percent) const {
    return furnace_form(
        *this, fmt::format("default_furnace_fire_bg.png^[lowpart:{}:default_furnace_fire_fg.png", fuel_percent),
        fmt::format("gui_furnace_arrow_bg.png^[lowpart:{}:gui_furnace_arrow_fg.png", item_percent));
}

std::string Default::get_furnace_inactive_formspec() const {
    return furnace_form(*this, "default_furnace_fire_bg.png", "gui_furnace_arrow_bg.png");
}

void register_furnace(Default& default_) {
    Engine& engine = default_.engine;

    ItemDef def;
    def.description = translate("Furnace");
    def.tiles = {"default_furnace_top.png",  "default_furnace_bottom.png", "default_furnace_side.png",
                 "default_furnace_side.png", "default_furnace_side.png",   "default_furnace_front.png"};
    def.paramtype2 = ParamType2::facedir;
    def.groups = {{"cracky", 2}};
    def.legacy_facedir_simple = true;
    def.is_ground_content = false;
    def.sounds = node_sound_stone_defaults();
    def.on_timer = [&default_](Pos pos, double elapsed) { return cook(default_, pos, elapsed); };

    ItemDef active = def;
    Tile front("default_furnace_front_active.png");
    front.backface_culling = false;
    front.animation = {16, 16, 1.5};
    active.tiles.back() = front;
    active.light_source = 8;
    active.groups["not_in_creative_inventory"] = 1;
    active.drop = "default:furnace";

    Store store{
        .lists = {{SOURCE, 1}, {FUEL, 1}, {RESULT, 4}},
        .on_construct = [&default_](Pos pos) { cook(default_, pos, 0); },
        .may_use = default_.who_may_build,
        .accepts = [&engine](Pos pos, const StackMove& move) { return accepts(engine, pos, move); },
        .blast = Store::hands_out,
    };
    default_.store_things(active, store);
    // Any change in a cold furnace may light it. In a burning one, the timer is already running.
    store.on_change = [&engine](Pos pos, const StackMove&) { engine.map.start_timer(pos, 1); };
    default_.store_things(def, store);
    engine.content.register_node("default:furnace", def);
    engine.content.register_node("default:furnace_active", active);
}

}  // namespace hearthvale
