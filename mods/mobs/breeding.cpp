// How creatures grow up and have young, and what they eat from the ground.
#include "engine/play/chat.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double MEETS_WITHIN = 3;
constexpr double UNTIL_BIRTH = 5;
constexpr double HIGHEST_SLAB = 0.5;

// Returns the part of a type's name that is the same for all creatures that breed with each other: "mobs_animal:sheep"
// for "mobs_animal:sheep_white" and "mobs_animal:sheep_black".
std::string_view family(std::string_view name) { return name.substr(0, name.find('_', name.find(':'))); }

}  // namespace

void Creature::breed() {
    if (child) {
        if (++hornytimer > Mobs::CHILD_GROW_TIME) grow_up();
        return;
    }
    if (!horny) return;
    if (++hornytimer >= Mobs::HORNY_TIME + Mobs::HORNY_AGAIN_TIME) {
        hornytimer = 0;
        horny = false;
    }
    update_tag();
    if (!horny || hornytimer > Mobs::HORNY_TIME) return;

    mobs.effect(position() + Vec{0, 1, 0},
                {.amount = 8, .texture = "heart.png", .min_size = 3, .max_size = 4, .radius = 1, .gravity = 0.1});
    for (Object* near : objects_.within(position(), MEETS_WITHIN)) {
        Creature* mate = Mobs::creature(near);
        if (mate == nullptr || mate == this || family(mate->type()) != family(type()) || !mate->horny ||
            mate->hornytimer > Mobs::HORNY_TIME)
            continue;
        return pair_with(*mate);
    }
}

void Creature::grow_up() {
    // Beside a fence, the body of an adult has to be moved aside. It still covers that of the child, so it never gets
    // to the other side. The feet stay where they are, or get onto snow or a slab.
    const Cuboid& small = properties().collisionbox;
    Cuboid places{position() + small.max - collisionbox.max, position() + small.min - collisionbox.min};
    places.min.y = places.max.y;
    places.max.y += HIGHEST_SLAB;
    const auto room = objects_.nearest_room(collisionbox, {position().x, places.min.y, position().z}, places);
    if (!room) {
        hornytimer = Mobs::CHILD_GROW_TIME;  // it tries again soon, since it may have walked on
        return;
    }
    child = false;
    hornytimer = 0;
    update_look();
    set_position(*room);
    if (def.on_grown) return def.on_grown(*this);
    velocity = {0, 2, 0};
}

void Creature::pair_with(Creature& mate) {
    yaw_to_pos(mate.position());
    mate.yaw_to_pos(position());
    hornytimer = mate.hornytimer = Mobs::HORNY_TIME + 1;
    update_tag();
    if (mobs.limit_reached()) return mobs.engine.chat.send(owner, mobs.limit_message());
    later(UNTIL_BIRTH, [mate = mate.id(), at = position()](Creature& self) { self.give_birth(mate, at); });
}

void Creature::give_birth(ObjectId mate_id, const Vec& at) {
    follow_stop = false;
    Creature* const mate = Mobs::creature(objects_.find(mate_id));
    if (mate != nullptr) mate->follow_stop = false;
    if (def.on_breed) {
        if (mate == nullptr || !def.on_breed(*this, *mate)) return;
    } else {
        mobs.effect(at, {.amount = 15,
                         .texture = "tnt_smoke.png",
                         .min_size = 1,
                         .max_size = 2,
                         .radius = 2,
                         .gravity = 15,
                         .glow = 5});
    }
    // The body of a child reaches half as far down as that of its mother, at whose feet it is born.
    Creature* const young = Mobs::creature(objects_.add(type(), at + Vec{0, collisionbox.min.y / 2, 0}));
    if (young == nullptr) return;
    young->child = young->tamed = true;
    young->owner = owner;
    young->base_texture = base_texture;
    young->update_look();
    young->update_tag();
}

void Creature::replace() {
    if (!mobs.settings.mobs_griefing || def.replace_rate == 0 || def.replace_what.empty() || child || velocity.y != 0 ||
        !objects_.random.one_in(def.replace_rate))
        return;
    const MobReplacement& meal = objects_.random.pick(def.replace_what);
    const Pos pos = node_at(position() + Vec(0, meal.offset, 0));
    const NodeId old = objects_.map.get(pos).id;
    if (!in(old, meal.what)) return;
    if (def.on_replace && !def.on_replace(*this, pos, objects_.content.name(old), meal.with)) return;
    objects_.map.set(pos, objects_.content.id(meal.with));
}

}  // namespace hearthvale
