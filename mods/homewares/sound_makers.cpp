// Televisions, stereos and smoke detectors. Each keeps the handle of its sound in its metadata, to be able to stop it.
#include "engine/base/random.h"
#include "engine/engine.h"
#include "engine/world/block_actions.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// Ties a sound to a node by keeping its handle as text in the node's metadata, where an empty text
// means that there is none. The object holds no state of its own besides the engine and the key,
// so handlers can own copies of it and still agree on what is playing. The key is kept as a bare
// pointer and has to outlive all copies, as a string literal does.
class SoundOfNode {
public:
    SoundOfNode(Engine& engine, const char* key) : engine_(engine), key_(key) {}

    // Overwrites a handle that is already stored, after which the earlier sound can no longer be
    // stopped. Callers therefore make sure first that none is left.
    void play(Pos pos, const Sound& sound, SoundPlace place) const {
        place.at = pos;
        engine_.map.meta(pos).set(key_, std::to_string(engine_.feed.play(sound, place)));
    }
    // Returns whether there was a sound to stop. It may have ended by itself.
    bool stop(Pos pos) const {
        if (!plays(pos)) return false;
        NodeMeta& meta = engine_.map.meta(pos);
        engine_.feed.stop(static_cast<SoundHandle>(meta.number(key_)));
        // Clearing the handle makes plays return false and a second stop do nothing.
        meta.set(key_, "");
        return true;
    }
    // Tells whether a handle is stored, not whether anything can still be heard: a sound that
    // ended by itself counts until stop is called. A node without metadata has no sound.
    bool plays(Pos pos) const {
        const NodeMeta* const meta = engine_.map.find_meta(pos);
        return meta && !meta->text(key_).empty();
    }

private:
    Engine& engine_;
    const char* key_;
};

// ---- Televisions

constexpr SoundPlace IN_THE_ROOM{.distance = 25};
constexpr double LOUDNESS = 0.5;

// A right click switches to the next channel in the list, and from the last one to the first, which is off.
struct Channel {
    const char* name;
    const char* description;
    std::array<double, 3> frames;  // width and height of the screen, and seconds for all frames
    int light;
    const char* screen;
    const char* sound;
};
constexpr const char* DARK = "wool_black.png^default_glass_detail.png^[colorize:black:225";
// The order of the entries is the order of the channels. The handlers keep references to them,
// which stay valid because the arrays last as long as the program.
constexpr Channel TUBE[] = {
    {"tv_off", "TV", {}, 1, DARK, ""},
    {"tv_rainbow", "TV", {64, 48, 3}, 14, "hwr_channel_rainbow.png", "hwr_rainbow"},
    {"tv_blast", "TV", {64, 64, 22}, 14, "hwr_channel_blast.png", "hwr_blast"},
    {"tv_static", "TV", {40, 30, 1}, 14, "hwr_channel_static.png", "hwr_static"},
    {"tv_cube", "TV", {40, 40, 2}, 14, "hwr_channel_cube.png", "hwr_glass"},
};
constexpr Channel FLAT[] = {
    {"lcd_tv_off", "TV", {}, 1, DARK, ""},
    {"lcd_tv_rainbow", "TV", {40, 40, 2}, 1, "hwr_channel_screen.png", "hwr_rainbow"},
    {"lcd_tv_blast", "HD TV", {64, 64, 22}, 14, "hwr_channel_blast.png", "hwr_blast"},
};

// Registers one node for each channel, so switching channels means replacing the node. The first
// entry has to be the set that is turned off, since the others become its states and it alone gets
// no animation.
void add_television(Homewares& homewares, std::span<const Channel> channels, const std::string& mesh,
                    const std::string& cabinet, const Cuboid& box) {
    Engine& engine = homewares.engine;
    const SoundOfNode sound(engine, "hwnd");
    for (std::size_t i = 0; i < channels.size(); ++i) {
        // The last channel leads back to the first: in a list of five, i = 4 gives (4 + 1) % 5 =
        // 0.
        const Channel &channel = channels[i], &next = channels[(i + 1) % channels.size()];
        homewares.add({.name = channel.name,
                       .description = channel.description,
                       .tiles = cabinet + " " + channel.screen,
                       .boxes = {box},
                       .groups = "cracky 2, oddly_breakable_by_hand 3, furniture 1",
                       .state_of = i == 0 ? "" : channels[0].name,
                       .mesh = mesh,
                       .light = channel.light},
                      [&](ItemDef& def) {
                          // The screen is named last in the tiles, so back() is the one to animate
                          // and the cabinet stays still.
                          if (i != 0) def.tiles.back().animation = channel.frames;
                          def.on_destruct = [sound](Pos pos) { sound.stop(pos); };
                          def.on_rightclick = [&engine, &next, sound](Pos pos, Node node, Actor, ItemStack,
                                                                      const Pointed&) -> std::optional<ItemStack> {
                              // The node is replaced before the new sound starts, because removing
                              // the old channel runs its on_destruct, which stops the sound stored
                              // there. The other way round, that call would stop the new sound.
                              // Passing on param2 keeps the television facing the same way.
                              engine.map.set(
                                  pos, Node(engine.content.id(std::string("homewares:") + next.name), node.param2));
                              // Tests the first character, so a channel with an empty sound name
                              // stays silent.
                              if (*next.sound) sound.play(pos, {next.sound, LOUDNESS}, IN_THE_ROOM);
                              return {};
                          };
                      });
    }
}

// ---- The stereo

constexpr const char* SONGS[] = {"radio_static"};

void add_stereo(Homewares& homewares) {
    Random& random = homewares.engine.random;
    const SoundOfNode sound(homewares.engine, "hwnd");
    homewares.add({"stereo", "Stereo", "hwr_stereo_*.png",
                   sixteenths({{-3, -8, -3, 3, -1, 4}, {-8, -8, -2, -4, 2, 3}, {4, -8, -2, 8, 2, 3}}), BURNING_FITTED},
                  [&](ItemDef& def) {
                      def.on_destruct = [sound](Pos pos) { sound.stop(pos); };
                      def.on_rightclick = [&random, sound](Pos pos, Node, Actor, ItemStack,
                                                           const Pointed&) -> std::optional<ItemStack> {
                          // The highest index, not the count: with one song it is 1 - 1 = 0, and
                          // between can only pick entry 0.
                          constexpr int LAST = std::size(SONGS) - 1;
                          // One call both asks and acts: a click stops the stored sound, and only
                          // if there was none does it start a song. After a song has ended by
                          // itself, the first click just clears its handle and the second one
                          // plays again.
                          if (!sound.stop(pos))
                              sound.play(pos, {SONGS[random.between(0, LAST)], LOUDNESS}, IN_THE_ROOM);
                          return {};
                      };
                  });
}

// ---- The smoke detector

void add_smoke_detector(Homewares& homewares) {
    constexpr int REACH = 20;
    constexpr double IDLE = 10, ALARMED = 1, SILENCED = 3;  // seconds until the next check for fire
    constexpr const char *QUIET = "homewares:smoke_detector", *SOUNDING = "homewares:smoke_detector_on";
    Engine& engine = homewares.engine;
    Map& map = engine.map;
    const SoundOfNode alarm(engine, "sound_handle");

    // The set of flames is built once and kept inside the lambda, so the timers don't build it
    // anew for each check.
    const auto sees_fire = [&map, flames = NodeSet{"fire:basic_flame"}](Pos pos) {
        return map.find_near(pos, REACH, flames).has_value();
    };
    // Changes the state of the detector, which then checks for fire at once.
    const auto turn_into = [&engine, &map](Pos pos, const char* state) {
        // The timer is started after the node is set, so it belongs to the new state and runs that
        // state's on_timer.
        map.set(pos, engine.content.id(state));
        map.start_timer(pos, 0);
    };

    const Furniture quiet{.name = "smoke_detector",
                          .description = "Smoke Detector",
                          .tiles = "hwr_t.png hwr_b.png hwr_si.png",
                          .boxes = sixteenths({{-6, 6, -6, 6, 8, 6}, {-5, 5, -5, 5, 6, 5}}),
                          .groups = "cracky 3, oddly_breakable_by_hand 3",
                          .turns = false,
                          .opaque = true};
    homewares.add(quiet, [&](ItemDef& def) {
        // Starts the chain of checks. From then on each run of on_timer arranges the next one.
        def.after_place_node = [&map](Pos pos, Actor, const ItemStack&, const Pointed&) {
            map.start_timer(pos, 0);
            return false;
        };
        // The map is captured by reference explicitly, as a plain [=] would copy the whole Map.
        // The small lambdas and the alarm are copied, since they are locals of this function.
        def.on_timer = [=, &map](Pos pos, double) {
            if (sees_fire(pos))
                turn_into(pos, SOUNDING);
            else
                map.start_timer(pos, IDLE);
            // The next run is already set, either by turn_into or with the idle time, so the timer
            // must not be repeated with its old interval.
            return false;
        };
    });

    // A copy, so both states share shape, groups and description, and a change to the quiet one
    // reaches the other too.
    Furniture sounding = quiet;
    sounding.name = "smoke_detector_on";
    sounding.state_of = "smoke_detector";
    sounding.opaque = false;
    homewares.add(sounding, [&](ItemDef& def) {
        // The alarm loops and wouldn't end by itself once the detector is gone. This also silences
        // it when the fire is out, as turning into the quiet state removes the sounding node.
        def.on_destruct = [alarm](Pos pos) { alarm.stop(pos); };
        def.on_timer = [=, &map](Pos pos, double) {
            if (!sees_fire(pos)) {
                turn_into(pos, QUIET);
                return false;
            }
            // This runs every second while there is fire. Without the test, each run would start
            // another loop and overwrite the handle of the one before.
            if (!alarm.plays(pos)) alarm.play(pos, {"hwr_smoke_detector", 2.1}, {.distance = 96, .loop = true});
            map.start_timer(pos, ALARMED);
            return false;
        };
        def.on_rightclick = [=, &map](Pos pos, Node, Actor, ItemStack, const Pointed&) -> std::optional<ItemStack> {
            // The handle is cleared and the next check put off to 3 seconds from now. If there is
            // still fire then, the timer finds no alarm playing and starts it again. Clicks in
            // between stop nothing, so they can't delay that check any further.
            if (alarm.stop(pos)) map.start_timer(pos, SILENCED);
            return {};
        };
    });

    // An alarm ends with the run of the game in which it began. So a sounding detector becomes a quiet one when it is
    // loaded.
    engine.actions.add(LoadAction{.name = "homewares:replace_smoke_detector_on",
                                  .label = "Replace all smoke detector's that are turned on.",
                                  .nodenames = {SOUNDING},
                                  .run_at_every_load = true,
                                  .action = [=](Pos pos, Node) { turn_into(pos, QUIET); }});
}

}  // namespace

void register_sound_makers(Homewares& homewares) {
    add_television(homewares, TUBE, "FM_tv.obj", "default_tree.png", {-0.45, -0.5, -0.5, 0.45, 0.4, 0.45});
    // This box is 1.96 wide, so the flat set reaches almost half a node into the nodes on its left
    // and right.
    add_television(homewares, FLAT, "FM_lcd_tv.obj", "hwr_flat_tv.png", {-0.98, -0.5, -0.1, 0.98, 0.8, 0.1});
    add_stereo(homewares);
    add_smoke_detector(homewares);
}

}  // namespace hearthvale
