// How creatures are activated, what they do in a step, and how they are stored.
#include "engine/base/jobs.h"
#include "mods/mobs/fight.h"

namespace hearthvale {
namespace {

// A creature with at least this `lifetimer` is never removed for its age, nor because players have left it.
constexpr double ENDLESS_LIFE = 20000;
constexpr double EPSILON = 1e-6;  // seconds; the sum of many steps may be this much below a whole second
constexpr double WATCHED_WITHIN = 15;
constexpr double WATCHED_TIME = 20;  // seconds by which a life is prolonged when a player would see its end

// Stores in `table` the fields of `record` that differ from `usual`, and removes the record's other fields from it.
template <Described T>
void store_changes(const T& record, const T& usual, Value& table) {
    std::vector<const void*> usual_fields;
    T::fields(usual, [&](const char*, const auto& field) { usual_fields.push_back(&field); });
    auto other = usual_fields.begin();
    T::fields(record, [&]<class F>(const char* name, const F& field) {
        const bool changed = !(field == *static_cast<const F*>(*other++));
        table.set(name, changed ? to_value(field) : Value{});
    });
}

void rename(Value& table, const std::string& from, const std::string& to) {
    table.set(to, Value(table[from]));
    table.set(from, {});
}

}  // namespace

Creature::Creature(Objects& objects, Mobs& mobs_, const MobDef& def_)
    : Entity(objects), MobTraits(def_.traits), mobs(mobs_), def(def_) {}

Creature::~Creature() = default;

namespace {

// Stored records may have a box as a list of six numbers, and a size without `z`. This gives both their usual form.
void complete_sizes(Value& record) {
    for (const char* key : {"collisionbox", "selectionbox"}) {
        const std::vector<const Value*> sides = record[key].listed();
        std::array<double, 6> box{};
        if (sides.size() != box.size()) continue;
        for (std::size_t i = 0; i < box.size(); ++i) box[i] = sides[i]->number().value_or(0);
        record.set(key, to_value(Cuboid(box[0], box[1], box[2], box[3], box[4], box[5])));
    }
    if (const Value& size = record["visual_size"]; size.is_table() && size["z"].is_nothing()) {
        Value whole = size;
        whole.set("z", size["x"]);
        record.set("visual_size", whole);
    }
}

}  // namespace

void Creature::on_activate(const std::string& text, double seconds_away) {
    if (const auto value = Value::parse(text); value && value->is_table()) {
        stored_ = *value;
        for (const auto& [field, name] : def.stored_as) rename(stored_, name, field);
        complete_sizes(stored_);
        from_value(stored_, static_cast<MobTraits&>(*this));
        from_value(stored_, static_cast<MobState&>(*this));
        hp_max = std::max(1.0, hp_max);
        for (const auto& [type, names] : mobs.kept_) {
            const auto stored = [&](const std::string& name) { return !stored_[name].is_nothing(); };
            if (std::none_of(names.begin(), names.end(), stored)) continue;
            data_.emplace_back(type())->load(stored_);
            for (const std::string& name : names) stored_.set(name, {});
        }
    }
    const MobSettings& settings = mobs.settings;
    if (kind == MobKind::monster && settings.only_peaceful_mobs) return remove();
    if (settings.mob_active_limit > 0) {
        // Creatures of the kind `npc` are never removed for the limit, since nobody else would take a villager's place.
        const bool may_go = !tamed && kind != MobKind::npc;
        if (may_go && mobs.active_mobs >= settings.mob_active_limit) return remove();
        counted_ = true;
        ++mobs.active_mobs;
    }

    // The timers start with different values. So creatures that are activated together decide in different steps.
    const double phase = id().number % 32 / 32.0;
    node_timer_ = phase * settings.mob_node_timer_interval;
    env_damage_timer_ = phase;
    main_timer_ = phase * settings.mob_main_timer_interval;

    Random& random = objects_.random;
    if (base_texture.empty() && !def.textures.empty()) base_texture = random.pick(def.textures);
    if (health == 0)
        health = random.between(static_cast<int>(std::lround(hp_min)), static_cast<int>(std::lround(hp_max)));
    if (nametag.empty()) nametag = def.nametag;
    old_health_ = health;
    old_y_ = position().y;
    armor_groups = def.armor_groups.value_or(std::map<std::string, int>{{"fleshy", def.armor}, {"immortal", 1}});
    update_look();
    set_yaw(random.between(-180, 180) * std::numbers::pi / 180, 6);
    update_tag();
    set_animation("stand");
    texture_modifier = texture_mods;

    if (def.on_spawn && !on_spawn_run) on_spawn_run = def.on_spawn(*this);
    if (def.after_activate && !removed()) def.after_activate(*this, text, seconds_away);
}

// Returns what is stored of the creature, without the records of packages.
Value Creature::record() const {
    Value record = stored_.is_table() ? stored_ : Value::table();
    store_changes<MobTraits>(*this, def.traits, record);
    store_changes<MobState>(*this, {}, record);
    return record;
}

// Returns all that is stored of the creature, under the names in `stored_as`.
Value Creature::whole_record() const {
    Value whole = record();
    for (const auto& kept : data_) kept->store(whole);
    for (const auto& [field, name] : def.stored_as) rename(whole, field, name);
    return whole;
}

KeptRecord& Creature::add(KeptRecord::Type type) {
    if (std::none_of(mobs.kept_.begin(), mobs.kept_.end(), [&](const auto& kept) { return kept.type == type; }))
        throw std::logic_error("A record is kept with " + this->type() + " that no package has announced");
    return *data_.emplace_back(type());
}

std::string Creature::clean_staticdata() const {
    if (!def.stored_as.empty()) return whole_record().serialize();
    constexpr std::string_view BEGIN = "return {";
    std::string text = record().serialize();
    for (const auto& kept : data_) {
        const std::string& more = kept->text();
        if (more.size() == BEGIN.size() + 1) continue;  // the record is empty
        text.pop_back();
        if (text.size() > BEGIN.size()) text += ", ";
        text += std::string_view(more).substr(BEGIN.size());
    }
    return text;
}

SharedText Creature::saved_data() const {
    const MobTraits& traits = *this;
    const MobState& state = *this;
    if (!told_ || told_->traits != traits || told_->state != state)
        told_ = std::make_unique<const Told>(traits, state, clean_staticdata());
    return told_->data;
}

std::map<std::string, std::string> Creature::own() const {
    std::map<std::string, std::string> shown_record{{"state", quote(state)}};
    const Value stored = whole_record();
    for (const auto& [name, value] : stored.entries())
        if (const auto* text = std::get_if<std::string>(&name)) shown_record[*text] = shown(value);
    return shown_record;
}

bool Creature::is_wild() const { return !tamed && nametag.empty() && state != "attack" && lifetimer < ENDLESS_LIFE; }

bool Creature::leave() {
    if (state == "die") return false;
    if (mobs.settings.remove_far_mobs && remove_ok && kind != MobKind::npc && is_wild()) return false;
    asleep_ = remove_ok = true;
    state = "stand";
    attack = following = {};
    return true;
}

// New creatures appear in the place of wild ones that have left. If these were stored, more and more of them would
// sleep behind the border of the active area.
bool Creature::gets_lost() const { return (kind != MobKind::npc || def.gets_lost) && is_wild(); }

void Creature::remove() {
    if (!removed() && !asleep_) mobs.on_gone(*this);
    if (std::exchange(counted_, false)) --mobs.active_mobs;
    Entity::remove();
}

void Creature::later(double seconds, std::function<void(Creature&)> job) const {
    mobs.engine.jobs.after(seconds, [&objects = objects_, id = id(), job = std::move(job)] {
        if (Creature* creature = Mobs::creature(objects.find(id))) job(*creature);
    });
}

// ---- A step

void Creature::on_step(double dtime, const Contacts& contacts) {
    if (state == "die") return;
    const MobSettings& settings = mobs.settings;

    node_timer_ += dtime;
    if (node_timer_ > settings.mob_node_timer_interval) {
        node_timer_ = 0;
        get_nodes();
        at_cliff = is_at_cliff();
        if (*at_cliff && pause_timer <= 0) set_velocity(0);
        mob_expire(settings.mob_node_timer_interval);
        if (removed()) return;
        do_jump();
    }
    if (falling()) return;
    turn();

    env_damage_timer_ += dtime;
    if (env_damage_timer_ > 1) {
        env_damage_timer_ = 0;
        if (do_env_damage()) return;
        replace();
    }

    if (pause_timer > 0) {
        pause_timer -= dtime;
        if (pause_timer <= 0 && order == "stand") {
            pause_timer = 0;
            set_velocity(0);
            set_animation("stand", true);
        }
        return;
    }
    if (removed() || (def.do_custom && !def.do_custom(*this, dtime, contacts)) || removed()) return;

    timer += dtime;
    if (timer > 100) timer = 1;
    if (state == "attack") {
        if (!fight_) fight_ = std::make_unique<Fight>(*this);
        if (fight_->step(dtime)) return;
    }

    main_timer_ += dtime;
    const double interval = settings.mob_main_timer_interval;
    if (main_timer_ < interval - EPSILON) return;
    main_timer_ = std::min(main_timer_ - interval, interval);
    if (objects_.random.one_in(100)) mob_sound(def.sounds.random);
    general_attack();
    breed();
    follow_flop();
    if (state != "attack") do_states();
    do_runaway_from();
    do_stay_near();
}

void Creature::mob_expire(double seconds) {
    if (mobs.settings.remove_far_mobs || kind == MobKind::npc || !is_wild()) return;
    lifetimer -= seconds;
    if (lifetimer > 0) return;
    if (mobs.player_within(position(), WATCHED_WITHIN)) {
        lifetimer = WATCHED_TIME;
        return;
    }
    mobs.effect(position(), {.amount = 15, .texture = "tnt_smoke.png", .min_size = 2, .max_size = 4, .gravity = 0});
    remove();
}

void Creature::on_rightclick(Actor clicker) {
    if (def.on_rightclick && state != "die") def.on_rightclick(*this, clicker);
}

BlastAnswer Creature::on_blast(double damage) {
    if (def.on_blast) return def.on_blast(*this, damage);
    const ToolCapabilities blow{.full_punch_interval = 1, .damage_groups = {{"fleshy", static_cast<int>(damage)}}};
    punch({.puncher = *this, .seconds = 1, .tool = &blow});
    return {.damage = false, .knockback = false};
}

}  // namespace hearthvale
