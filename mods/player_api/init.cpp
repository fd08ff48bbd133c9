/*
 * Chooses how each player looks and moves, and keeps him in a pose while something holds him. A
 * joining player gets the standard model; from then on each step passes through `animate`, which
 * picks an animation from his keys. `hold` sets his entry in `player_attached`, and that flag
 * stops both `animate` and knockback until `release` clears it. Death, leaving and being moved
 * elsewhere also end in `release`, so a holder is told in one place only. The model, textures,
 * animation and holder of a player are kept together in `states_`.
 */
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

// `joined` reads `stand`, `walk`, `mine` and `walk_mine` with `at`, which throws when a name is
// missing, so these four have to stay.
const PlayerModel CHARACTER{
    .animation_speed = 30,
    .textures = {"character.png"},
    .animations = {{"stand", {0, 79}},
                   {"sit", {81, 160}},
                   {"lay", {162, 166}},
                   {"walk", {168, 187}},
                   {"mine", {189, 198}},
                   {"walk_mine", {200, 219}},
                   {"sneak_stand", {222, 302}},
                   {"sneak_walk", {304, 323}},
                   {"sneak_walk_mine", {325, 344}},
                   {"sneak_mine", {346, 366}},
                   {"run_walk", {440, 460}},
                   {"run_walk_mine", {461, 481}},
                   {"sit_mount", {484, 484}}},
    .collisionbox = {-0.35, 0, -0.35, 0.35, 0.8, 0.35},
    .stepheight = 0.6,
    .eye_height = 0.47,
};

}  // namespace

// `seats` receives `*this` before `player_attached`, `engine_` and `states_` are built, as the
// order in the class demands. That works because the constructor of `Seats` just stores the
// reference and uses it later, in its callbacks.
PlayerApi::PlayerApi(Engine& engine)
    : seats(engine, *this),
      choose_animation([](const Player& player) {
          // Walking while digging gives "walk_mine", digging alone "mine". Sneaking plays no part
          // here; `animate` slows the animation for it.
          const Controls& keys = player.controls;
          const bool busy = keys.dig || keys.place;
          return keys.walking() ? busy ? "walk_mine" : "walk" : busy ? "mine" : "stand";
      }),
      engine_(engine),
      states_(engine.players) {
    register_model("character.b3d", CHARACTER);

    engine.players.on_join.add([this](Player& player) { joined(player); });
    engine.players.on_leave.add([this](Player& player) { release(player); });
    // `release` writes false into this map when the player is held, so the entry is erased after
    // the leave callbacks.
    engine.players.after_leave.add([this](const std::string& name) { player_attached.erase(name); });
    engine.players.on_die.add([this](Player& player, const std::string&) { release(player); });
    engine.players.on_taken_away.add([this](Player& player) { release(player); });
    engine.on_step.add([this](double) {
        for (Player* player : engine_.players.connected()) animate(*player);
    });
    // A player in a bed or a boat isn't pushed out of it by a blow.
    engine.objects.knockback.replace([this](auto former) {
        // The copy of `former` lives on in the new function. A name without an entry in
        // `player_attached` isn't held, so the former rule decides for it.
        return [=, this](Object& punched, const Punch& punch, double distance, int damage) {
            return attached(punched.name()) ? 0 : former(punched, punch, distance, damage);
        };
    });
}

bool PlayerApi::attached(const std::string& name) const {
    const auto it = player_attached.find(name);
    return it != player_attached.end() && it->second;
}

void PlayerApi::hold(Player& player, const Pose& pose, std::function<void(Player&)> let_go) {
    // The former holder has to let go before the new one is stored, or his `let_go` would be lost.
    // The new one is stored before `set_pose`, which ignores players without a holder.
    release(player);
    states_[player].holder = Holder{std::move(let_go)};
    player_attached[player.name()] = true;
    set_pose(player, pose);
}

void PlayerApi::set_pose(Player& player, const Pose& pose) {
    if (!states_[player].holder) return;
    player.eye_offset = pose.eye_offset;
    player.held = pose.still;
    set_animation(player, pose.animation, pose.speed);
}

void PlayerApi::release(Player& player) {
    // The holder is taken out of the state before anything else happens. So a second call, even
    // from within `let_go`, finds none, and the function stays alive in this local variable if
    // `let_go` gives the player a new holder.
    const auto holder = std::exchange(states_[player].holder, {});
    if (!holder) return;
    player_attached[player.name()] = false;
    player.eye_offset = {};
    player.held = false;
    set_animation(player, "stand", 30);
    // Comes last, so that `let_go` meets a player who is already free and can move him or hold him
    // again.
    if (holder->let_go) holder->let_go(player);
}

void PlayerApi::ride(Player& player, Object& mount, const Vec& offset, const Pose& pose, const Vec& rotation,
                     std::function<void(Player&)> let_go) {
    hold(player, pose, [let_go = std::move(let_go)](Player& rider) {
        rider.detach();
        if (let_go) let_go(rider);
    });
    // Attaching comes after `hold`, since `hold` may release the player from a former mount, and
    // that detaches him.
    player.attach(mount, "", offset, rotation);
}

Player* PlayerApi::rider(const Object& mount) const {
    for (const ObjectId id : mount.children())
        if (Player* player = engine_.objects.player(id)) return player;
    return nullptr;
}

void PlayerApi::joined(Player& player) {
    player_attached[player.name()] = false;
    set_model(player, "character.b3d");
    const auto frames = [&](const char* name) {
        const PlayerModel::Frames range = CHARACTER.animations.at(name);
        return Animation{.first = range.x, .last = range.y, .speed = 30};
    };
    player.local_animation = {frames("stand"), frames("walk"), frames("mine"), frames("walk_mine")};
}

void PlayerApi::set_model(Player& player, const std::string& name) {
    State& state = states_[player];
    const auto model = registered_models.find(name);
    if (model == registered_models.end()) {
        player.change([](ObjectProperties& p) {
            p.visual = "upright_sprite";
            p.textures = {"player.png", "player_back.png"};
            p.visual_size = {1, 2, 1};
            p.collisionbox = {-0.3, 0, -0.3, 0.3, 1.75, 0.3};
            p.stepheight = 0.6;
            p.eye_height = 1.625;
        });
        // The name is kept although no model has it. `animate` and `set_animation` then find no
        // model and leave the animation as it is.
        state.model = name;
        return;
    }
    if (state.model == name) return;
    player.change([&](ObjectProperties& p) {
        p.visual = "mesh";
        p.mesh = name;
        // Textures that were set for the player outlast a change of model.
        p.textures = state.textures.value_or(model->second.textures);
        p.visual_size = model->second.visual_size;
        p.collisionbox = model->second.collisionbox;
        p.stepheight = model->second.stepheight;
        p.eye_height = model->second.eye_height;
    });
    state.model = name;
    set_animation(player, "stand");
}

void PlayerApi::set_textures(Player& player, std::optional<std::vector<std::string>> textures) {
    State& state = states_[player];
    if (!textures) {
        const auto model = registered_models.find(state.model);
        if (model != registered_models.end()) textures = model->second.textures;
    }
    state.textures = textures;
    // Still empty when none were given and the model isn't registered; the player then keeps the
    // picture he has.
    if (textures) player.change([&](ObjectProperties& p) { p.textures = *textures; });
}

PlayerApi::Look PlayerApi::get_animation(const Player& player) const {
    const State* const state = states_.find(player.name());
    // Copies just the `Look` part of the state, so the holder stays private. A player without a
    // state gets empty values.
    return state ? Look(*state) : Look{};
}

void PlayerApi::set_animation(Player& player, const std::string& animation, std::optional<double> speed) {
    State& state = states_[player];
    if (state.animation == animation) return;
    const auto model = registered_models.find(state.model);
    if (model == registered_models.end()) return;
    const auto range = model->second.animations.find(animation);
    if (range == model->second.animations.end()) return;
    // Reached only when both the model and the animation exist, so an unknown name leaves the
    // running animation alone.
    state.animation = animation;
    player.animation = {
        .first = range->second.x, .last = range->second.y, .speed = speed.value_or(model->second.animation_speed)};
}

void PlayerApi::animate(Player& player) {
    State& state = states_[player];
    const auto model = registered_models.find(state.model);
    // A held player keeps the pose that his holder chose, whatever keys he presses.
    if (model == registered_models.end() || attached(player.name())) return;

    if (player.hp() == 0) return set_animation(player, "lay");
    const Controls& keys = player.controls;
    if (keys.walking()) {
        // `set_animation` does nothing for the same animation, so it has to start anew to change its speed.
        if (state.sneaked != keys.sneak) state.animation.clear();
        // Empty at first, which differs from both true and false, so the first walking step starts
        // the animation anew as well.
        state.sneaked = keys.sneak;
    }
    // Sneaking halves the speed: 30 frames a second become 15.
    set_animation(player, choose_animation(player), model->second.animation_speed / (keys.sneak ? 2 : 1));
}

}  // namespace hearthvale
