// The tree trunk well, which slowly fills a bucket.
#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr const char *EMPTY = "bucket:bucket_empty", *WATER = "bucket:bucket_water",
                     *RIVER_WATER = "bucket:bucket_river_water";
// `THING` is inserted into the texts of `switch_public`.
constexpr const char *ENTITY = "cottages:bucket_entity", *THING = "tree trunk well";
// It must stay above 0.25, the height at which `pump` hangs the bucket.
constexpr double WITHIN = 0.5;  // the bucket hangs within this distance from the middle of the well

// The bucket that hangs in a well. If storage brings it back twice, the second one removes itself.
class BucketEntity : public Entity {
public:
    explicit BucketEntity(Objects& objects) : Entity(objects) { armor_groups = {{"immortal", 1}}; }

    static EntityDef def() {
        ObjectProperties p;
        p.hp_max = 1;
        p.collisionbox = {0, 0, 0, 0, 0, 0};
        p.visual = "wielditem";
        p.visual_size = {0.33, 0.33, 0.33};
        // Nothing is visible until `show` sets the item of the bucket.
        p.wield_item = "air";
        p.spin = 1;
        return {.properties = p, .make = [](Objects& objects) { return std::make_unique<BucketEntity>(objects); }};
    }
    // Stored worlds have two parts here: the item, and the item as which the bucket is drawn.
    static std::string data(const std::string& item) { return item + ";" + item; }

    // Changes the stored item together with the drawn one. `static_data` saves `item_`, so a
    // bucket that was filled comes back as a full one.
    void show(const std::string& item) {
        item_ = item;
        change([&](ObjectProperties& p) { p.wield_item = item; });
    }
    // Restores the bucket from the text that `data` wrote, both for a new bucket and for one from
    // storage. Text without two filled parts leaves it without an item.
    void on_activate(const std::string& data, double /*seconds_away*/) override {
        const std::vector<std::string> parts = split(data, ';');
        if (parts.size() < 2 || parts[0].empty() || parts[1].empty()) return;
        show(parts[1]);
        const Pos well = node_at(position());
        for (Object* other : objects_.within(well, WITHIN)) {
            const auto* bucket = dynamic_cast<const BucketEntity*>(other);
            // The item must already be set by `show` above, because only a bucket with the same
            // item counts as a duplicate. Of two equal buckets, the one activated later finds the
            // other and removes itself.
            if (!bucket || bucket == this || bucket->item_ != item_) continue;
            objects_.log.action("[cottages] Removing extra " + item_ + " found in " + item_ + " at " +
                                position_text(well));
            return remove();
        }
    }
    // Explosions spare the bucket, as they spare the well.
    BlastAnswer on_blast(double /*damage*/) override { return {.damage = false, .knockback = false}; }
    std::string static_data() const override { return item_.empty() ? "" : data(item_); }

private:
    std::string item_;
};

// Other objects may be near the well too, so the cast picks out the buckets. The result is a
// separate list, which lets callers remove buckets while they go through it.
std::vector<BucketEntity*> buckets_in(const Engine& engine, Pos well) {
    std::vector<BucketEntity*> buckets;
    for (Object* object : engine.objects.within(well, WITHIN))
        if (auto* bucket = dynamic_cast<BucketEntity*>(object)) buckets.push_back(bucket);
    return buckets;
}

void take_down(const Engine& engine, Pos well) {
    for (BucketEntity* hanging : buckets_in(engine, well)) hanging->remove();
}

// Runs when the timer of the well ends. The metadata decides: unless an empty bucket still hangs
// there, nothing happens. Otherwise the metadata and the visible bucket change together.
void fill(Engine& engine, Pos well) {
    NodeMeta& meta = engine.map.meta(well);
    if (meta.text("bucket") != EMPTY) return;
    meta.set("bucket", RIVER_WATER);
    for (BucketEntity* bucket : buckets_in(engine, well)) bucket->show(RIVER_WATER);
}

// Handles a punch. The text "bucket" in the metadata of the well is the real record, and the
// entity only shows it. The text is empty without a bucket, `EMPTY` while one is filling, and
// `RIVER_WATER` when it is ready. A punch hangs up an empty bucket, gives back a full one, or
// pours out a carried one.
void pump(const Cottages& cottages, Pos well, Actor puncher) {
    Engine& engine = cottages.engine;
    const auto say = [&](const std::string& text) { engine.chat.send(puncher.name(), text); };
    Inventory* const carried = puncher.inventory();
    if (!carried) return;
    NodeMeta& meta = engine.map.meta(well);
    if (!cottages.player_can_use(well, puncher))
        return say(translate("This tree trunk well is owned by @1. You can't use it.", {meta.text("owner")}));

    const std::string bucket = meta.text("bucket");
    // Once hung up, a bucket cannot be taken back before it is full.
    if (bucket == EMPTY) return say("Please wait until your bucket has been filled.");
    // The room is checked before anything changes, so a player with a full inventory does not lose
    // the bucket.
    if (!bucket.empty() && !carried->room_for("main", bucket))
        return say("Sorry. You have no room for the bucket. Please free some space in your inventory first!");
    // This also runs when the metadata names no bucket, which clears away an entity that was left
    // behind.
    take_down(engine, well);
    if (!bucket.empty()) {
        carried->add("main", bucket);
        meta.set("bucket", "");
        return;
    }

    const std::string wielded = puncher.wielded().name;
    if (wielded == EMPTY) {
        // The bucket moves from the inventory into the metadata, then the entity makes it visible.
        // The timer started at the end calls `fill`, which relies on the metadata set here.
        carried->remove("main", EMPTY);
        meta.set("bucket", EMPTY);
        engine.objects.add(ENTITY, Vec(well) + Vec{0, 0.25, 0}, BucketEntity::data(EMPTY));
        engine.map.start_timer(well, cottages.water_fill_time);
    } else if ((wielded == WATER || wielded == RIVER_WATER) && carried->room_for("main", EMPTY)) {
        carried->remove("main", wielded);
        carried->add("main", EMPTY);
    }
}

// Builds the form once, when the well is registered, so it is the same for all wells and names no
// owner. The pictures are those that the bucket items have at that moment.
std::string well_form(const Cottages& cottages) {
    const auto picture = [&](const char* place, const char* item) {
        return fmt::format("image[{};1,1;{}]", place, cottages.engine.content.item(item).inventory_image);
    };
    return "size[8,9]" + form_label("0,0", "Tree trunk well") + public_button("6.2,0") +  //
           picture("0,0.7", EMPTY) + form_label("1.2,0.6", "Punch the well while wielding an empty bucket.") +
           form_label("1.2,1", "Your bucket will slowly be filled with river water.") +
           form_label("1.2,1.4", "Punch again to get the bucket back when it is full.") +  //
           picture("0,1.9", RIVER_WATER) +
           form_label("1.2,2.2", "Punch well with full water bucket in order to empty bucket.") +
           form_label("0,3", "Internal bucket storage (passive storage only):") + "list[node;main;0,3.5;8,1;]" +
           cottages.default_.player_slots(4.8, 3) + "quick_move[node;main]quick_move[player;main]";
}

}  // namespace

void register_well(Cottages& cottages) {
    Engine& engine = cottages.engine;
    engine.objects.register_entity(ENTITY, BucketEntity::def());

    const Piece well{.name = "water_gen",
                     .description = "Tree Trunk Well",
                     .tiles = {"default_tree_top.png", "default_tree.png^[transformR90"},
                     // The boxes are the feet, the bottom and walls of the basin, and a pump with its pipe and spout.
                     .boxes = {{-0.375, -0.5, -0.375, -0.25, -0.25, 0.375},
                               {0.0625, -0.5, -0.375, 0.1875, -0.25, 0.375},
                               {-0.5, -0.25, -0.5, 0.3125, -0.125, 0.5},
                               {-0.5, -0.125, -0.5, -0.4375, 0.125, 0.5},
                               {0.25, -0.125, -0.5, 0.3125, 0.125, 0.5},
                               {-0.4375, -0.125, -0.5, 0.25, 0.125, -0.4375},
                               {-0.4375, -0.125, 0.4375, 0.25, 0.125, 0.5},
                               {0.3125, -0.5, -0.125, 0.5, 0.75, 0.125},
                               {-0.0625, 0.5, -0.0625, 0.3125, 0.625, 0.0625},
                               {-0.0625, 0.4375, -0.0625, 0.0625, 0.5, 0.0625}},
                     .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, 0.75, 0.5},
                     .groups = "tree 1, choppy 2, cracky 1, flammable 2",
                     .sounds = node_sound_wood_defaults};
    // `store_things` works on the finished definition of the piece. The handlers assigned further
    // down replace whatever it put into the same fields, so they must stay below the call.
    ItemDef def = well.def();
    cottages.default_.store_things(
        def, {.lists = {{"main", 6}},
              .infotext = translate("Public tree trunk well"),
              .form = well_form(cottages),
              .may_use = [&cottages](Pos pos, Actor player) { return cottages.player_can_use(pos, player); },
              .accepts =
                  [](Pos, const StackMove& move) {
                      // The storage takes only these three kinds of bucket. Neither `pump` nor
                      // `fill` looks into it; the bucket that is being filled is kept in the
                      // metadata instead.
                      const std::string& item = move.stack.name;
                      return move.from.empty() && (item == EMPTY || item == WATER || item == RIVER_WATER);
                  },
              // When the owner shares the well, others can use it, but not dig it.
              .may_dig =
                  [&cottages](Pos pos, Actor digger) {
                      // A hanging bucket must be taken out first. It exists only in the metadata
                      // and as an entity, so it would be lost together with the node.
                      return cottages.engine.map.meta(pos).text("bucket").empty() &&
                             cottages.default_.its_owner(pos, digger);
                  },
              .blast = Store::spares});
    // A new well belongs to the player who placed it but starts as shared. The infotext is the
    // same one that `switch_public` builds for a shared well, so both use one translation.
    def.after_place_node = [&engine](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        NodeMeta& meta = engine.map.meta(pos);
        meta.set("owner", placer.name());
        meta.set("public", "public");
        meta.set("infotext", translate("Public tree trunk well (owned by @1)", {placer.name()}));
        return false;
    };
    // The entity is not part of the node and would stay in the air when the well disappears.
    def.on_destruct = [&engine](Pos pos) { take_down(engine, pos); };
    def.on_receive_fields = [&cottages](Pos pos, const std::string&, const Fields& fields, Actor sender) {
        cottages.switch_public(pos, fields, sender, THING);
    };
    def.on_punch = [&cottages](Pos pos, Node, Actor puncher, const Pointed&) { pump(cottages, pos, puncher); };
    // One run fills the bucket, so the timer is not repeated. `pump` starts it again for the next
    // bucket.
    def.on_timer = [&engine](Pos pos, double) {
        fill(engine, pos);
        return false;
    };
    engine.content.register_node(well.full_name(), def);
}

}  // namespace hearthvale
