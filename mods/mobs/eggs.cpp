// Eggs that bring creatures into the world, and types that were renamed.
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

// A stored creature whose type has another name now. A creature of the new type replaces it when it is activated. While
// no such type is registered, it is stored again unchanged.
class FormerMob : public Entity {
public:
    FormerMob(Objects& objects, std::string name) : Entity(objects), name_(std::move(name)) {}

    void on_activate(const std::string& data, double) override {
        data_ = data;
        if (objects_.entity_def(name_) == nullptr) return;
        objects_.add(name_, position(), data);
        remove();
    }
    std::string static_data() const override { return data_; }

private:
    const std::string name_;
    std::string data_;
};

}  // namespace

bool Mobs::limit_reached() const { return settings.mob_active_limit > 0 && active_mobs >= settings.mob_active_limit; }

std::string Mobs::limit_message() const {
    return translate("Active Mob Limit Reached!") + "  (" + std::to_string(active_mobs) + " / " +
           number_text(settings.mob_active_limit) + ")";
}

void Mobs::register_egg(const std::string& mob, const std::string& description, const std::string& image, bool addegg,
                        bool no_creative) {
    ItemDef egg;
    egg.description = description;
    egg.inventory_image = addegg ? "mobs_chicken_egg.png^(" + image + "^[mask:mobs_chicken_egg_overlay.png)" : image;
    egg.groups = {{"spawn_egg", 1}};
    if (no_creative) egg.groups["not_in_creative_inventory"] = 1;
    egg.on_place = [this, mob](ItemStack stack, Actor placer, const Pointed& pointed) {
        return hatch(mob, false, std::move(stack), placer, pointed);
    };
    engine.content.register_craftitem(mob, egg);

    egg.description = translate("@1 (Tamed)", {description});
    egg.groups = {{"spawn_egg", 2}, {"not_in_creative_inventory", 1}};
    egg.stack_max = 1;
    egg.on_place = [this, mob](ItemStack stack, Actor placer, const Pointed& pointed) {
        return hatch(mob, true, std::move(stack), placer, pointed);
    };
    engine.content.register_craftitem(mob + "_set", egg);
}

ItemStack Mobs::hatch(const std::string& name, bool captured, ItemStack egg, Actor placer, const Pointed& pointed) {
    if (engine.building.right_click(egg, placer, pointed) || !pointed.is_node() ||
        engine.rules.is_protected(pointed.above, placer.name()))
        return egg;
    if (!captured && limit_reached()) {
        engine.chat.send(placer.name(), limit_message());
        return egg;
    }
    // The creature starts a node higher, with its feet clear of the ground, unless it would suffocate in a ceiling
    // there.
    const Pos higher = pointed.above.above();
    const Pos place = is_free({higher, higher}) ? higher : pointed.above;
    Creature* mob = creature(engine.objects.add(name, place, captured ? egg.text("") : ""));
    if (mob == nullptr) return egg;
    if (mob->kind != MobKind::monster && (captured || !placer.sneaking())) {
        mob->tamed = true;
        mob->owner = placer.name();
        mob->update_tag();
    }
    if (captured || !is_creative(placer.name())) egg.take();
    return egg;
}

void Mobs::alias_mob(const std::string& old_name, const std::string& name) {
    if (engine.objects.entity_def(old_name) != nullptr) return;
    engine.content.register_alias(old_name, name);
    ObjectProperties unseen;
    unseen.is_visible = unseen.pointable = false;
    engine.objects.register_entity(old_name, {.properties = unseen, .make = [name](Objects& objects) {
                                                  return std::make_unique<FormerMob>(objects, name);
                                              }});
}

}  // namespace hearthvale
