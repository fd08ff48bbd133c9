// How creatures look and sound.
#include "mods/mobs/mobs.h"

namespace hearthvale {

void Mobs::effect(const Vec& at, const MobEffect& effect) const {
    const double r = effect.radius;
    // Sets the range of the vertical speed. With a radius of 2, it is -2 to 2 when `fall` is
    // unset, 0 to 2 when it is true, and exactly 2 when it is false.
    const double lowest = effect.fall ? (*effect.fall ? 0 : r) : -r;
    engine.feed.show({.texture = effect.texture,
                      .amount = effect.amount,
                      .seconds = 0.25,
                      .position = {at, at},
                      .velocity = {{-r, lowest, -r}, {r, r, r}},
                      .acceleration = {{0, effect.gravity, 0}, {0, effect.gravity, 0}},
                      .lifetime_min = 0.1,
                      .lifetime_max = 1,
                      .size_min = effect.min_size,
                      .size_max = effect.max_size,
                      .glow = effect.glow});
}

void Creature::mob_sound(const std::string& name) const {
    if (name.empty()) return;
    // Varies the pitch by up to 0.05 either way, so that repeated sounds differ. Children sound
    // half as high again.
    const double pitch = (child ? 1.5 : 1) + objects_.random.between(-10, 10) * 0.005;
    objects_.feed.play({name}, {.on = id(), .distance = def.sounds.distance, .pitch = pitch});
}

void Creature::set_animation(const std::string& name, bool force) {
    const bool again = force || name == "punch" || name == "shoot";
    // Looks for the name within the current one, so "walk" leaves a running "walk3" alone instead
    // of drawing a new variant on each call. Punches and shots draw again each time.
    if (name.empty() || (!again && animation_.find(name) != std::string::npos)) return;
    // Ends at the highest variant that exists, or at 0. With walk1 and walk2, the draw is between
    // these and plain "walk".
    int variants = 4;
    while (variants > 0 && !def.animation.contains(name + std::to_string(variants))) --variants;
    const int variant = objects_.random.between(0, variants);
    const std::string chosen = variant == 0 ? name : name + std::to_string(variant);
    const auto frames = def.animation.find(chosen);
    // A type without this animation keeps playing the current one.
    if (frames == def.animation.end() || (!force && chosen == animation_)) return;
    animation_ = chosen;
    const MobFrames& range = frames->second;
    animation = {
        .first = range.first, .last = range.last, .speed = range.speed.value_or(def.speed_normal), .loop = range.loop};
}

void Creature::update_look() {
    const bool small = child && !def.own_child_look;
    const double size = small ? 0.5 : 1;
    const auto sized = [&](const Cuboid& box) { return Cuboid(box.min * size, box.max * size); };
    change([&](ObjectProperties& p) {
        p.textures = gotten && !def.gotten_texture.empty() ? def.gotten_texture : base_texture;
        // Comes after the choice above, so a child's texture wins over that of a shorn or milked
        // creature.
        if (small && !def.child_texture.empty()) p.textures = def.child_texture;
        p.mesh = gotten && !def.gotten_mesh.empty() ? def.gotten_mesh : def.mesh;
        p.visual_size = visual_size * size;
        p.collisionbox = sized(collisionbox);
        p.selectionbox = sized(selectionbox.value_or(collisionbox));
        p.stepheight = stepheight;
        p.hp_max = std::max(1, static_cast<int>(hp_max));
    });
}

void Creature::update_tag() {
    constexpr const char* COLORS[] = {"#FF0000", "#FF7A00", "#FFB500", "#FFFF00", "#B4FF00", "#00FF00"};
    // 10 of 20 hit points give 3, the third colour. The clamp keeps the index valid when health is
    // below zero or above the maximum.
    const double sixths = std::ceil(health * 6 / hp_max);
    const char* color = COLORS[static_cast<int>(std::clamp(sixths, 1.0, 6.0)) - 1];

    std::string text = "Health: " + measured_text(health) + " / " + measured_text(hp_max);
    if (!owner.empty()) text += "\nOwner: " + owner;
    // Only the first state that applies is shown. The times count up from negative values to 0: a
    // child that needs 30 more seconds shows -30.
    if (horny)
        text += "\nLoving: " + std::to_string(hornytimer - (Mobs::HORNY_TIME + Mobs::HORNY_AGAIN_TIME));
    else if (child && !def.own_child_look)
        text += "\nGrowing: " + std::to_string(hornytimer - Mobs::CHILD_GROW_TIME);
    else if (_breed_countdown)
        text += "\nBreeding: " + std::to_string(*_breed_countdown);
    if (protected_ != 0) text += "\nProtection: Level " + std::to_string(protected_);

    // Storing depends on `state`, `tamed` and `kind`, so call this method after changing them. A
    // dying creature is never stored, or it would come back.
    change([&](ObjectProperties& p) {
        p.nametag = nametag;
        p.nametag_color = color;
        p.infotext = std::move(text);
        // With `remove_far_mobs`, wild monsters are never stored.
        p.static_save = state != "die" && (tamed || kind != MobKind::monster || !mobs.settings.remove_far_mobs);
    });
}

}  // namespace hearthvale
