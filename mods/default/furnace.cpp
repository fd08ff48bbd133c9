// Cooks one kind of item at a time, as long as it has fuel. All its state lies in its metadata; a timer
// of one second drives it, and after an absence catches up in one call.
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
constexpr const char* ALL[] = {SOURCE, FUEL, RESULT};

std::string percent(int n) { return translate("@1%", {std::to_string(n)}); }

bool is_empty(const Engine& engine, Pos pos) {
    const NodeMeta* meta = engine.map.find_meta(pos);
    return !meta || std::all_of(std::begin(ALL), std::end(ALL), [&](auto list) { return meta->inventory().empty(list); });
}

int allow_put(Engine& engine, Pos pos, const std::string& list, const ItemStack& stack, Actor player) {
    if (engine.rules.is_protected(pos, player.name())) return 0;
    if (list == SOURCE) return stack.count;
    if (list != FUEL || engine.recipes.fuel(stack).seconds == 0) return 0;
    NodeMeta& meta = engine.map.meta(pos);
    if (meta.inventory().empty(SOURCE)) meta.set("infotext", translate("Furnace is empty"));
    return stack.count;
}

std::vector<ItemStack> blast(const Default& default_, Pos pos) {
    std::vector<ItemStack> drops;
    for (const char* list : ALL) default_.get_inventory_drops(pos, list, drops);
    drops.emplace_back("default:furnace");
    default_.engine.map.remove(pos);
    return drops;
}

// What burnt fuel leaves behind lies above the furnace when there is no room for it.
void leave_behind(Engine& engine, Pos pos, Inventory& inventory, const Burnt& fuel) {
    if (fuel.replacements.empty()) return;
    const Pos above = pos.above();
    engine.objects.drop(engine.map.find_near(above, 1, {"air"}, true).value_or(above), inventory.add(RESULT, fuel.replacements[0]));
}

// Cooks for so many seconds. Answers whether the fire burns on.
bool cook(const Default& default_, Pos pos, double elapsed) {
    Engine& engine = default_.engine;
    NodeMeta& meta = engine.map.meta(pos);
    Inventory& inventory = meta.inventory();
    double fuel_time = meta.number("fuel_time");
    double fuel_totaltime = meta.number("fuel_totaltime");
    double src_time = meta.number("src_time");
    const int steps = meta.integer("timer_elapsed");

    ItemStack src, fuel;
    Cooked recipe;
    bool output_full = false;
    for (bool again = true; again && elapsed > 0;) {
        again = false;
        src = inventory.get(SOURCE, 1);
        fuel = inventory.get(FUEL, 1);
        recipe = engine.recipes.cook(src);
        const bool cookable = recipe.seconds > 0;
        // Progress on an item that took longer finishes this one, and no second one.
        if (cookable) src_time = std::min(src_time, recipe.seconds);

        if (fuel_time < fuel_totaltime) {
            double step = std::min(elapsed, fuel_totaltime - fuel_time);
            if (cookable) step = std::min(step, recipe.seconds - src_time);
            elapsed -= step;
            fuel_time += step;
            if (!cookable) break;
            src_time += step;
            if (src_time < recipe.seconds) {
                again = true;
                continue;
            }
            engine.feed.play({"default_cool_lava", 0.1}, {.at = pos, .distance = 16});
            output_full = !inventory.room_for(RESULT, recipe.result);
            if (output_full) break;
            inventory.add(RESULT, recipe.result);
            ItemStack left = src;
            left.take();
            inventory.set(SOURCE, 1, left);
            src_time = 0;
            again = true;
        } else {
            const Burnt burnt = cookable ? engine.recipes.fuel(fuel) : Burnt{};
            fuel_time = 0;
            fuel_totaltime = burnt.seconds;
            if (burnt.seconds == 0) {
                src_time = 0;
                break;
            }
            ItemStack left = fuel;
            left.take();
            inventory.set(FUEL, 1, left);
            leave_behind(engine, pos, inventory, burnt);
            again = true;
        }
    }
    if (src.empty()) src_time = 0;

    const bool cookable = recipe.seconds > 0;
    const int item_percent = cookable ? static_cast<int>(src_time / recipe.seconds * 100) : 0;
    const std::string item_state = output_full    ? translate("100% (output full)")
                                   : cookable     ? percent(item_percent)
                                   : !src.empty() ? translate("Not cookable")
                                                  : translate("Empty");
    std::string fuel_state = translate("Empty");
    const bool lit = fuel_totaltime > 0;
    if (lit) {
        const int fuel_percent = 100 - static_cast<int>(fuel_time / fuel_totaltime * 100);
        fuel_state = percent(fuel_percent);
        meta.set("formspec", default_.get_furnace_active_formspec(fuel_percent, item_percent));
        if (steps == 0 || (steps + 1) % 5 == 0) engine.feed.play({"default_furnace_active", 0.5}, {.at = pos, .distance = 16});
    } else {
        if (!fuel.empty()) fuel_state = percent(0);
        meta.set("formspec", default_.get_furnace_inactive_formspec());
        engine.map.stop_timer(pos);
    }
    const Node node = engine.map.get(pos);
    const NodeId now = engine.content.id(lit ? "default:furnace_active" : "default:furnace");
    if (node.id != now) engine.map.swap(pos, Node(now, node.param2));

    meta.set("infotext", (lit ? translate("Furnace active") : translate("Furnace inactive")) + "\n" +
                             translate("(Item: @1; Fuel: @2)", {item_state, fuel_state}));
    meta.set("timer_elapsed", lit ? steps + 1 : 0);
    meta.set("fuel_totaltime", fuel_totaltime);
    meta.set("fuel_time", fuel_time);
    meta.set("src_time", src_time);
    return lit;
}

void construct(const Default& default_, Pos pos) {
    Inventory& inventory = default_.engine.map.meta(pos).inventory();
    inventory.set_size(SOURCE, 1);
    inventory.set_size(FUEL, 1);
    inventory.set_size(RESULT, 4);
    cook(default_, pos, 0);
}

std::string furnace_form(const Default& default_, const std::string& flame, const std::string& arrow) {
    return fmt::format("size[8,6]list[context;src;2,0;1,1;]list[context;fuel;2,2;1,1;]image[2,1;1,1;{}]image[3.5,1;1,1;{}]"
                       "list[context;dst;5,0.5;2,2;]{}"
                       "listring[context;dst]listring[current_player;main]listring[context;src]listring[current_player;main]"
                       "listring[context;fuel]listring[current_player;main]button_exit[2.5,5.5;3,1;;{}]",
                       flame, arrow + "^[transformR270", default_.player_slots(3.2, 1), translate("CLOSE"));
}

}  // namespace

std::string Default::get_furnace_active_formspec(int fuel_percent, int item_percent) const {
    return furnace_form(*this, fmt::format("default_furnace_fire_bg.png^[lowpart:{}:default_furnace_fire_fg.png", fuel_percent),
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
    def.can_dig = [&engine](Pos pos, Actor) { return is_empty(engine, pos); };
    def.on_blast = [&default_](Pos pos, double) { return blast(default_, pos); };
    def.allow_metadata_inventory_put = [&engine](Pos pos, const std::string& list, int, const ItemStack& stack, Actor player) {
        return allow_put(engine, pos, list, stack, player);
    };
    def.allow_metadata_inventory_move = [&engine](Pos pos, const std::string& from, int slot, const std::string& to, int,
                                                           int count, Actor player) {
        return std::min(count, allow_put(engine, pos, to, engine.map.meta(pos).inventory().get(from, slot), player));
    };
    def.allow_metadata_inventory_take = [&engine](Pos pos, const std::string&, int, const ItemStack& stack, Actor player) {
        return engine.rules.is_protected(pos, player.name()) ? 0 : stack.count;
    };

    ItemDef active = def;
    Tile front("default_furnace_front_active.png");
    front.backface_culling = false;
    front.animation = {16, 16, 1.5};
    active.tiles.back() = front;
    active.light_source = 8;
    active.groups["not_in_creative_inventory"] = 1;
    active.drop = "default:furnace";

    // Whatever changes in a cold furnace may light it; in a lit one the timer runs already.
    const auto look_soon = [&engine](Pos pos) { engine.map.start_timer(pos, 1); };
    def.on_construct = [&default_](Pos pos) { construct(default_, pos); };
    def.on_metadata_inventory_put = def.on_metadata_inventory_take =
        [look_soon](Pos pos, const std::string&, int, const ItemStack&, Actor) { look_soon(pos); };
    def.on_metadata_inventory_move = [look_soon](Pos pos, const std::string&, int, const std::string&, int, int, Actor) {
        look_soon(pos);
    };
    engine.content.register_node("default:furnace", def);
    engine.content.register_node("default:furnace_active", active);
}

}  // namespace hearthvale
