/*
 * Lets players launch a boat from an item, row it and take it back. In each step the boat corrects
 * its speed by how it really moved, applies the driver's keys and the drag, looks for water around
 * it and then sets its velocity. `v_` carries the signed speed from step to step and is what gets
 * saved. The driver isn't stored here: `PlayerApi` is asked for the rider each time.
 */
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/boats/boats.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr double THRUST = 2;        // nodes per second squared
constexpr double TURN_SPEED = 0.9;  // radians per second
constexpr double ASTERN = -0.001;   // at speeds below this, the keys for left and right change places
constexpr double DAMPING = 3;       // the rate, per second, at which a boat on the surface loses its vertical speed
const Vec SEAT{0.5, 1, -3};

// Returns the speed that a boat loses per second. With full thrust, a boat reaches 5 nodes per second.
double drag(double v) { return 0.01 + 0.0796 * v * v; }

}  // namespace

Boats::Boats(Engine& engine_, PlayerApi& player_api_) : engine(engine_), player_api(player_api_) {
    ObjectProperties body;
    body.physical = true;
    body.collisionbox = {-0.5, -0.35, -0.5, 0.5, 0.3, 0.5};
    body.visual = "mesh";
    body.mesh = "boats_boat.obj";
    body.textures = {"default_wood.png"};
    engine.objects.register_entity(Boat::NAME, {.properties = body, .make = [this](Objects& objects) {
                                                    return std::make_unique<Boat>(objects, *this);
                                                }});

    ItemDef item;
    item.description = translate("Boat");
    item.inventory_image = "boats_inventory.png";
    item.wield_image = "boats_wield.png";
    item.wield_scale = {2, 2, 1};
    // Without this, players would point through the water, and `launch` needs a water node.
    item.liquids_pointable = true;
    item.groups = {{"flammable", 2}};
    item.on_place = [this](ItemStack stack, Actor placer, const Pointed& pointed) {
        return launch(std::move(stack), placer, pointed);
    };
    engine.content.register_craftitem(Boat::NAME, item);
}

// The stack comes back unchanged if the clicked node used the click, if no water was pointed at,
// or if the entity couldn't be added. The boat starts half a node above the middle of the water
// node, at its upper face.
std::optional<ItemStack> Boats::launch(ItemStack stack, Actor placer, const Pointed& pointed) {
    if (engine.building.right_click(stack, placer, pointed) || !pointed.is_node()) return stack;
    if (!water.table(engine.content)[engine.map.get(pointed.under).id]) return stack;
    Entity* const boat = engine.objects.add(Boat::NAME, Vec(pointed.under) + Vec{0, 0.5, 0});
    if (!boat) return stack;
    if (placer) boat->rotation.y = dir_to_yaw(placer.look());
    if (!engine.rules.is_creative(placer.name())) stack.take();
    return stack;
}

Boat::Boat(Objects& objects, Boats& boats) : Entity(objects), boats_(boats) { armor_groups = {{"immortal", 1}}; }

// Text that isn't a number leaves the boat at rest. Cruising isn't saved, so it starts switched
// off.
void Boat::on_activate(const std::string& data, double) { v_ = parse_number(data).value_or(0); }
std::string Boat::static_data() const { return number_text(v_); }

std::map<std::string, std::string> Boat::own() const {
    std::map<std::string, std::string> fields{{"auto", shown(cruises_)}, {"v", shown(v_)}};
    if (const Player* driver = boats_.player_api.rider(*this)) fields["driver"] = shown(driver->name());
    return fields;
}

void Boat::on_rightclick(Actor clicker) {
    Player* const player = clicker.player();
    if (!player) return;
    const Player* const driver = boats_.player_api.rider(*this);
    if (driver == player) {
        boats_.player_api.release(*player);
        player->set_position(position() + Vec{0, 0.2, 0});
    } else if (!driver) {
        boats_.player_api.ride(*player, *this, SEAT, {.animation = "sit"});
        player->rotation.y = yaw();
    }
}

// If cruising stayed on, the next driver would set off without pressing a key.
void Boat::on_detach_child(Object& child) {
    cruises_ = false;
    if (Player* player = child.player()) boats_.player_api.release(*player);
}

// An empty boat goes to the player who punches it, a taken one to nobody but its driver.
bool Boat::on_punch(const Punch& punch, int) {
    Player* const player = punch.puncher.player();
    const Player* const driver = boats_.player_api.rider(*this);
    if (!player || (driver && driver != player)) return true;
    boats_.engine.rules.take_back(position(), NAME, *player);
    remove();
    return true;
}

void Boat::on_step(double dtime, const Contacts&) {
    // An obstacle may have slowed the boat since the last step.
    v_ = v_ == 0 ? 0 : std::copysign(std::hypot(velocity.x, velocity.z), v_);
    if (const Player* driver = boats_.player_api.rider(*this)) steer(*driver, dtime);
    // At a speed of 2 the drag is 0.01 + 0.0796 * 4 = 0.33, so a step of 0.1 seconds takes 0.033.
    // A boat that has no more than that left stops, since subtracting could send it the other way.
    const double lost = drag(v_) * dtime;
    v_ = std::abs(v_) <= lost ? 0 : v_ - std::copysign(lost, v_);
    // This has to come before the velocity is set, because it clears `v_` on solid ground.
    swim(dtime);
    const Vec ahead = yaw_to_dir(yaw()) * v_;
    velocity = {ahead.x, velocity.y, ahead.z};
}

void Boat::steer(const Player& driver, double dtime) {
    const Controls& keys = driver.controls;
    // The keys are read in each step, so the driver is told just when the mode changes.
    const auto cruise = [&](bool on, const char* says) {
        if (cruises_ != on) boats_.engine.chat.send(driver.name(), translate(says));
        cruises_ = on;
    };
    if (keys.up && keys.down) {
        cruise(true, "Boat cruise mode on");
    } else if (keys.down) {
        v_ -= THRUST * dtime;
        cruise(false, "Boat cruise mode off");
    } else if (keys.up || cruises_) {
        v_ += THRUST * dtime;
    }
    // Left while going ahead makes both sides true, and the yaw grows; astern the right side is
    // false, and it shrinks. If both keys are held, left counts.
    if (keys.left || keys.right) rotation.y += (keys.left == (v_ >= ASTERN) ? TURN_SPEED : -TURN_SPEED) * dtime;
}

// Lets the boat fall or rise to the surface, and float with its middle on it.
void Boat::swim(double dtime) {
    // A boat afloat at 8.5 looks at 8 and 9, and finds water below and none above.
    const auto at = [&](double height) { return objects_.map.get(node_at(position() + Vec{0, height, 0})).id; };
    const auto is_water = [&](NodeId id) { return boats_.water.table(objects_.content)[id] != 0; };
    const NodeId below = at(-0.5);
    if (!is_water(below)) {
        const NodeTraits& ground = objects_.content.traits(below);
        // Over air the boat keeps its speed as it falls.
        if (ground.walkable || !ground.registered) v_ = 0;
        acceleration = {0, -GRAVITY, 0};
    } else if (is_water(at(0.5))) {
        constexpr double FASTEST = 5;
        // A sinking boat is pushed up hard until it rises, then gently until it reaches the limit.
        acceleration = {0, velocity.y >= FASTEST ? 0.0 : velocity.y < 0 ? 20.0 : 5.0, 0};
        velocity.y = std::min(velocity.y, FASTEST);
    } else {
        // Without this damping, the boat would bob on the surface for ever.
        acceleration = {};
        // A step of 0.1 seconds leaves 0.7 of the speed. The limit of 0 keeps a step longer than a
        // third of a second from reversing it.
        velocity.y *= std::max(0.0, 1 - DAMPING * dtime);
        if (std::abs(velocity.y) >= 1) return;
        velocity.y = 0;
        // Nodes have their middles at whole numbers, so their upper faces lie at halves: 8.72
        // becomes 8.5.
        set_position({position().x, std::floor(position().y) + 0.5, position().z});
    }
}

}  // namespace hearthvale
