/*
 * Moves liquids between the map and buckets in players' hands. The constructor registers an empty
 * bucket whose use runs `fill`, and one filled bucket for each liquid, whose placing runs `pour`
 * with the name of that liquid's source. `fill` finds out what it points at through the `liquids`
 * table, which `register_liquid` builds. Both ask `refused` before they change the map, and a
 * filled or emptied bucket goes back to the caller as the returned stack.
 */
#include <cmath>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "mods/bucket/bucket.h"

namespace hearthvale {

Bucket::Bucket(Engine& engine) : engine_(engine) {
    engine.content.register_alias("bucket", "bucket:bucket_empty");
    engine.content.register_alias("bucket_water", "bucket:bucket_water");
    engine.content.register_alias("bucket_lava", "bucket:bucket_lava");

    ItemDef def;
    def.description = translate("Empty Bucket");
    def.inventory_image = "bucket.png";
    def.groups = {{"tool", 1}};
    def.liquids_pointable = true;
    def.on_use = [this](ItemStack stack, Actor user, const Pointed& pointed) {
        return fill(std::move(stack), user, pointed);
    };
    engine.content.register_craftitem("bucket:bucket_empty", def);

    register_liquid({"default:water_source", "default:water_flowing", "bucket:bucket_water"}, "bucket_water.png",
                    translate("Water Bucket"), {{"tool", 1}, {"water_bucket", 1}});
    // River water doesn't renew itself, because otherwise rivers would flood the land. `force_renew` keeps buckets from
    // draining them.
    register_liquid({"default:river_water_source", "default:river_water_flowing", "bucket:bucket_river_water", true},
                    "bucket_river_water.png", translate("River Water Bucket"), {{"tool", 1}, {"water_bucket", 1}});
    register_liquid({"default:lava_source", "default:lava_flowing", "bucket:bucket_lava"}, "bucket_lava.png",
                    translate("Lava Bucket"), {{"tool", 1}});
}

void Bucket::register_liquid(const Liquid& liquid, const std::string& inventory_image, const std::string& name,
                             Groups groups) {
    // Both names lead to the same record, so a lookup of flowing liquid succeeds too, and `fill`
    // has to compare the name with `source` itself.
    liquids[liquid.source] = liquids[liquid.flowing] = liquid;
    // A liquid without an item stays in the table but gets no bucket. `fill` treats it like any
    // other node.
    if (liquid.itemname.empty()) return;
    ItemDef def;
    def.description = name;
    def.inventory_image = inventory_image;
    def.groups = std::move(groups);
    def.stack_max = 1;
    def.liquids_pointable = true;
    // The name is copied into the handler, because `liquid` refers to a temporary of the
    // constructor that is gone when the handler runs.
    def.on_place = [this, source = liquid.source](ItemStack stack, Actor user, const Pointed& pointed) {
        return pour(std::move(stack), user, pointed, source);
    };
    engine_.content.register_craftitem(liquid.itemname, def);
}

bool Bucket::refused(Pos pos, const std::string& player, const std::string& action) {
    // Nothing is logged for an allowed action. Callers must stop when this returns true, as it
    // changes nothing itself.
    if (!engine_.rules.refuses(pos, player)) return false;
    engine_.log.action((player.empty() ? "A mod" : escape_log(player)) + " tried to " + action +
                       " at protected position " + position_text(pos) + " with a bucket");
    return true;
}

std::optional<ItemStack> Bucket::fill(ItemStack stack, Actor user, const Pointed& pointed) {
    if (pointed.is_object()) {
        const ToolCapabilities fist{.full_punch_interval = 1.0};
        if (Object* object = engine_.objects.find(pointed.object)) object->punch({user, 1.0, &fist, {}});
        // The punch can run code that changes what the user holds, so the item in hand now is
        // returned instead of the older `stack`.
        return user.wielded();
    }
    if (!pointed.is_node()) return {};

    Map& map = engine_.map;
    const Pos pos = pointed.under;
    const Node node = map.get(pos);
    const std::string& name = engine_.content.name(node.id);
    const auto liquid = liquids.find(name);
    if (liquid == liquids.end() || liquid->second.itemname.empty() || name != liquid->second.source) {
        // Any other node gets the punch that it would have got without the bucket.
        if (const ItemDef& def = map.def(pos); def.on_punch) def.on_punch(pos, node, user, pointed);
        return user.wielded();
    }
    if (refused(pos, user.name(), "take " + name)) return {};

    ItemStack filled(liquid->second.itemname);
    // Only one bucket of a stack is filled. Of 5 empty ones, one full bucket goes to the inventory
    // or to the ground, and 4 stay in hand. A single bucket is simply replaced.
    if (stack.count > 1) {
        Inventory* inventory = user.inventory();
        if (inventory && inventory->room_for("main", filled)) {
            inventory->add("main", filled);
        } else {
            Vec at = user.position();
            // Rounds the height to a whole node: 8.4 becomes 8, and 8.5 becomes 9.
            at.y = std::floor(at.y + 0.5);
            engine_.objects.drop(at, filled);
        }
        filled = ItemStack("bucket:bucket_empty", stack.count - 1);
    }
    // A source with `force_renew` stays when the search within 1 node finds a source of its kind.
    // Without the flag the search is skipped and the source is removed.
    if (!liquid->second.force_renew || !map.find_near(pos, 1, {liquid->second.source})) map.remove(pos);
    return filled;
}

std::optional<ItemStack> Bucket::pour(ItemStack stack, Actor user, const Pointed& pointed, const std::string& source) {
    if (!pointed.is_node()) return {};
    // The pointed node gets the click first. If it makes use of it, no liquid is poured.
    if (engine_.building.right_click(stack, user, pointed)) return stack;
    const auto target = engine_.building.target(pointed);
    if (!target) return stack;
    // The check is for the place that gets the liquid, which can differ from the node that the
    // player points at.
    if (refused(*target, user.name(), "place " + source)) return {};
    engine_.map.set(*target, engine_.content.id(source));
    if (user) engine_.log.action(escape_log(user.name()) + " places node " + source + " at " + position_text(*target));
    return ItemStack("bucket:bucket_empty");
}

}  // namespace hearthvale
