/*
 * Builds the state that the whole mod shares and then registers its content in a fixed sequence.
 * The constructor first fills the members, such as the permission checks and the settings, because
 * the register functions receive the object and read them: the furnace, for example, copies
 * `who_may_build` into its store. Players get their form style when they join.
 */
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// Sets the look of forms and of the hotbar. `form_prefix` stands in front of every form that doesn't contain
// "no_prefix[]".
void style_forms(Player& player) {
    player.form_prefix = "background_color[#080808BB;true]slot_colors[#00000069;#5A5A5A;#141318;#30434C;#FFF]";
    player.form_prefix += player.form_version > 1 ? "window_image[5,5;1,1;gui_formbg.png;true;10]"
                                                  : "window_image[5,5;1,1;gui_formbg.png;true]";
    player.hotbar_image = "gui_hotbar.png";
    player.hotbar_selected_image = "gui_hotbar_selected.png";
}

}  // namespace

// Both permission checks capture `this`, so the object must stay at its address. They ask the
// rules at each call, so a protection rule that is replaced later still counts. With the tall
// fence setting on, the extra height is 3/8, which together with the half node above the middle
// gives the 7/8 of the description.
Default::Default(Engine& engine_, PlayerApi& player_api_)
    : its_owner([this](Pos pos, Actor player) { return can_interact_with_node(player, pos); }),
      who_may_build([this](Pos pos, Actor player) { return !engine.rules.is_protected(pos, player.name()); }),
      on_key_use(engine_.content, "on_key_use"),
      on_skeleton_key_use(engine_.content, "on_skeleton_key_use"),
      engine(engine_),
      player_api(player_api_),
      fence_collision_extra(engine.settings.at_start("enable_fence_tall", false,
                                                     "Fences, gates and walls stop only what is less than 7/8 of a "
                                                     "node above their middle, so that one can jump over them.")
                                ? 3.0 / 8
                                : 1),
      movement_gravity(
          engine.settings.at_start("movement_gravity", 9.81, "How fast falling leaves get faster, in nodes/s².")),
      chest(*this) {
    engine.players.on_join.add(style_forms);
    register_minerals(*this);
    register_liquids(*this);
    register_trees(*this);
    register_plants(*this);
    register_building_blocks(*this);
    // Overrides trunks and leaves by name, so it has to come after the calls that register them.
    register_decaying_leaves(*this);
    register_growth(*this);
    register_natural_actions(*this);
    register_bookshelf(*this);
    register_signs(*this);
    register_chests(*this);
    register_furnace(*this);
    register_torches(*this);
    register_tools(*this);
    register_keys(*this);
    register_item_entity(*this);
    register_craftitems(*this);
    register_books(*this);
    register_mapgen(*this);
}

}  // namespace hearthvale
