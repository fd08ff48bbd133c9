/*
 * Lifts a chest's lid while players look into it and lowers it after the last of them. A right
 * click leads to `open`, which notes the player in `open_chests`, swaps in the open node and shows
 * the form a moment later; the end of that form leads to `chest_lid_close`, which drops the note
 * and swaps the node back after the same delay. The delayed jobs check the notes again, as much
 * may have changed by then. Keys of locked chests go straight to `show` and leave the lid alone.
 */
#include "mods/default/chest.h"

#include <fmt/format.h>

#include "engine/base/jobs.h"
#include "engine/play/forms.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr double LID_SECONDS = 0.2;

}  // namespace

// The fields are built from `given` because `default_` is declared after them and isn't bound yet.
Chest::Chest(Default& given)
    : protected_(given.engine.content, "protected"),
      sound_open(given.engine.content, "sound_open"),
      sound_close(given.engine.content, "sound_close"),
      default_(given) {}

std::string Chest::get_chest_formspec(Pos pos) const {
    return default_.store_form(fmt::format("node:{},{},{}", pos.x, pos.y, pos.z), "main");
}

bool Chest::chest_lid_obstructed(Pos pos) const {
    const ItemDef& above = default_.engine.map.def(pos.above());
    if (above.type != ItemKind::node) return true;
    switch (above.drawtype) {
        case DrawType::airlike:
        case DrawType::signlike:
        case DrawType::torchlike: return false;
        // A flat sign on top is a wallmounted node box and lets the lid pass; other node boxes
        // don't.
        case DrawType::nodebox: return above.paramtype2 != ParamType2::wallmounted;
        default: return true;
    }
}

bool Chest::is_open(Pos pos) const {
    return std::any_of(open_chests.begin(), open_chests.end(),
                       [&](const auto& entry) { return entry.second.pos == pos; });
}

void Chest::open(Pos pos, Actor clicker, const std::string& name) {
    Engine& engine = default_.engine;
    // A chest opens only for players: they alone see the form, and the lid closes when the form does.
    if (!clicker.player()) return;
    const ItemDef& def = engine.content.item(name);
    if (protected_[def] && !default_.can_interact_with_node(clicker, pos)) return;

    const std::string player = clicker.name();
    // A player has one record, so the former chest must be closed before the new record overwrites
    // it, or its lid would stay up. A second click on the same chest just renews the record.
    if (const auto it = open_chests.find(player); it != open_chests.end() && it->second.pos != pos)
        chest_lid_close(player);
    engine.feed.play({sound_open[def], 0.3}, {.at = pos, .distance = 10});
    // Under an obstacle the form still opens, but the node stays closed. Passing param2 on keeps
    // the way the chest faces.
    if (!chest_lid_obstructed(pos))
        engine.map.swap(pos, Node(engine.content.id(name + "_open"), engine.map.get(pos).param2));
    open_chests[player] = {pos, sound_close[def], name, ++lids_opened_};
    // Holds the player's name, not the player, who may be gone by then. A missing record, or one
    // for another chest, means that this opening is over, and no form is shown.
    engine.jobs.after(LID_SECONDS, [this, player, pos] {
        const auto it = open_chests.find(player);
        if (it == open_chests.end() || it->second.pos != pos) return;
        // If opening 2 began while the form of opening 1 was still up, the end of that form finds
        // lid 2 instead of 1 and leaves the chest open.
        show(player, pos, "default:chest", [this, player, lid = it->second.lid] {
            // The player may have opened a chest again since.
            if (const auto now = open_chests.find(player); now != open_chests.end() && now->second.lid == lid)
                chest_lid_close(player);
        });
    });
}

void Chest::show(const std::string& player, Pos pos, const std::string& form, std::function<void()> on_end) {
    default_.engine.map.meta(pos).inventory().bring_forward("main", Default::STORE_SHOWN);
    default_.engine.forms.show(player, form, get_chest_formspec(pos), {}, std::move(on_end));
}

void Chest::chest_lid_close(const std::string& player) {
    // Takes the record out first, so that `is_open` sees just the other players. A second call
    // finds no record and does nothing, so a player's death and the end of the form may both lead
    // here.
    const auto record = open_chests.extract(player);
    if (!record || is_open(record.mapped().pos)) return;
    const Open chest = record.mapped();
    Engine& engine = default_.engine;
    engine.jobs.after(LID_SECONDS, [this, &engine, chest] {
        const Node node = engine.map.get(chest.pos);
        // In the meantime the chest may have been replaced or opened again; then the node is left
        // as it is.
        if (engine.content.name(node.id) == chest.swap + "_open" && !is_open(chest.pos))
            engine.map.swap(chest.pos, Node(engine.content.id(chest.swap), node.param2));
    });
    engine.feed.play({chest.sound, 0.3}, {.at = chest.pos, .distance = 10});
}

void Chest::lock(ItemDef& def) {
    def.after_place_node = [this](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        NodeMeta& meta = default_.engine.map.meta(pos);
        meta.set("owner", placer.name());
        meta.set("infotext", translate("Locked Chest (owned by @1)", {placer.name()}));
        return false;
    };
    default_.on_key_use.set(def, [this](Pos pos, Actor player) {
        if (default_.key_fits(player.wielded(), pos)) show(player.name(), pos, "default:chest_locked");
    });
    default_.on_skeleton_key_use.set(def, [this](Pos pos, Actor player, const std::string& new_secret) {
        return default_.lock_secret(pos, player, new_secret, translate("You do not own this chest."));
    });
}

void Chest::register_chest(const std::string& name, ItemDef def) {
    // The caller has to set `protected_` on `def` before this call, since it decides here about
    // owner, keys and blasts.
    const bool locked = protected_[def];
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.legacy_facedir_simple = true;
    def.is_ground_content = false;
    def.on_rightclick = [this, name](Pos pos, Node, Actor clicker, ItemStack,
                                     const Pointed&) -> std::optional<ItemStack> {
        open(pos, clicker, name);
        return {};
    };
    if (locked) lock(def);

    Store store{
        .lists = {{"main", SLOTS}},
        .infotext = locked ? translate("Locked Chest") : translate("Chest"),
        .log = {"moves stuff in chest", "moves @1 to chest", "takes @1 from chest"},
        .blast = locked ? Store::spares : Store::hands_out,
    };
    if (locked) store.may_use = default_.its_owner;
    default_.store_things(def, store);

    // Copied after the lock and the store have added their callbacks, so the open chest obeys the
    // same rules, and its right click still carries the closed name. The changes below that differ
    // for the open chest touch the copy alone.
    ItemDef opened = def;
    opened.drawtype = DrawType::mesh;
    opened.mesh = "chest_open.obj";
    for (Tile& tile : opened.tiles)
        if (!tile.backface_culling) tile.backface_culling = true;
    opened.groups["not_in_creative_inventory"] = 1;
    opened.drop = name;
    opened.selection_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 3.0 / 16, 0.5}});
    // An open chest can't be removed, since a player looks into it.
    opened.can_dig = [](Pos, Actor) { return false; };
    opened.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };

    const std::vector<Tile> t = def.tiles;
    // The closed chest is a plain cube: the side serves three faces, mirrored on one, the front
    // comes last, and the inside isn't used. The open copy keeps the given order for its mesh.
    def.tiles = {t[0], t[1], t[2].name + "^[transformFX", t[3], t[2], t[4]};
    Engine& engine = default_.engine;
    engine.content.register_node(name, def);
    engine.content.register_node(name + "_open", opened);

    // Closes chests whose lid was still open when their map block was unloaded or the game stopped.
    engine.actions.add(LoadAction{
        .name = name + "_shut",
        .label = "shut chests into which nobody looks",
        .nodenames = {name + "_open"},
        .run_at_every_load = true,
        .action =
            [this, &engine, closed = engine.content.id(name)](Pos pos, Node node) {
                if (!is_open(pos)) engine.map.swap(pos, Node(closed, node.param2));
            },
    });
}

void register_chests(Default& default_) {
    Engine& engine = default_.engine;
    Chest& chest = default_.chest;

    // When a player dies, the lid has to close even if the form hasn't been shown yet.
    engine.players.on_die.add([&chest](Player& dead, const std::string&) { chest.chest_lid_close(dead.name()); });

    for (const bool locked : {false, true}) {
        const std::string kind = locked ? "chest_locked" : "chest";
        ItemDef def;
        def.description = locked ? translate("Locked Chest") : translate("Chest");
        def.tiles = {"default_chest_top.png",
                     "default_chest_top.png",
                     "default_chest_side.png",
                     "default_chest_side.png",
                     locked ? "default_chest_lock.png" : "default_chest_front.png",
                     "default_chest_inside.png"};
        def.groups = parse_groups("choppy 2, oddly_breakable_by_hand 2");
        def.sounds = node_sound_wood_defaults();
        chest.sound_open.set(def, "default_chest_open");
        chest.sound_close.set(def, "default_chest_close");
        chest.protected_.set(def, locked);
        chest.register_chest("default:" + kind, def);

        // Chests of older worlds have a stored form, and keep their items in a list of another name.
        engine.actions.add(LoadAction{
            .name = "default:upgrade_" + kind + "_v2",
            .label = "update chests to opening chests",
            .nodenames = {"default:" + kind},
            .action =
                [&engine](Pos pos, Node) {
                    if (!engine.map.find_meta(pos)) return;
                    NodeMeta& meta = engine.map.meta(pos);
                    meta.set("formspec", "");
                    Inventory& inventory = meta.inventory();
                    // A copy, since the inventory's lists change while it is read. Slot numbers
                    // start at 1, so old[0] goes to slot 1. With the old list removed at the end,
                    // a second run stops at the empty check.
                    const Inventory::List old = inventory.list("default:chest");
                    if (old.empty()) return;
                    inventory.set_size("main", Chest::SLOTS);
                    for (std::size_t i = 0; i < old.size(); ++i) inventory.set("main", static_cast<int>(i + 1), old[i]);
                    inventory.remove_list("default:chest");
                },
        });
    }
}

}  // namespace hearthvale
