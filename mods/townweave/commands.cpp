// The chat commands about villages.
#include "engine/play/chat.h"
#include "mods/townweave/townweave.h"
#include "mods/townweave/world_map.h"

namespace hearthvale {
namespace {

// Searches the summaries for the number and then fetches the full record by id. The result is
// nullptr both when no summary has the number and when `find` has no record for its id, so callers
// test it before use.
const Village* with_number(const VillageStore& villages, const std::string& typed) {
    const auto number = parse_number(typed);
    for (const VillageSummary* village : villages.by_number())
        if (number == village->nr) return villages.find(village->id());
    return nullptr;
}

}  // namespace

// The handlers run after this method has returned. They hold `this`, so the TownWeave object has
// to outlive the commands, and they hold `go_to` by value, because a reference to the local would
// dangle.
void TownWeave::register_commands() {
    engine_.privileges.add("townweave", {.description = translate("Allows to teleport to villages via /visit <nr>"),
                                         .give_to_singleplayer = false});
    // Starts from the node above the village's height: for vh = 12, `room_to_stand` is given y =
    // 13. The player has to be in the game, since the result of `find` is dereferenced.
    const auto go_to = [this](const std::string& player, const Village& village) {
        engine_.players.find(player)->set_position(room_to_stand({village.vx, village.vh + 1, village.vz}));
    };

    engine_.chat.add({.name = "villages",
                      .description = translate("Shows a list of all known villages."),
                      .func = [this](const std::string& player, const std::string&) {
                          pages.list_villages_formspec(*engine_.players.find(player));
                          // The page is the answer, so no chat text goes with it.
                          return std::string();
                      }});

    engine_.chat.add(
        {.name = "visit",
         .params = "<village number>",
         .description = translate("Teleports you to a known village."),
         .func = [this, go_to](const std::string& player, const std::string& number) {
             // The setting is read at each call, so a change takes effect without registering the
             // command again.
             if (config.REQUIRE_PRIV_FOR_TELEPORT && !engine_.privileges.has(player, "townweave"))
                 return translate("You need the 'townweave' priv in order to teleport to villages using this command.");
             // Comes before the lookup, so that a player who typed nothing gets a question instead
             // of a message with a blank number.
             if (number.empty())
                 return translate("Which village do you want to visit? Please provide the village number!");
             const Village* village = with_number(villages, number);
             if (village == nullptr) return "There is no village with the number " + number + " (yet?).";
             go_to(player, *village);
             return translate("Initiating transfer to village no. @1, called @2.",
                              {std::to_string(village->nr), village->shown_name()});
         }});

    engine_.chat.add(
        {.name = "village_mob_repopulate",
         .params = "<village number>",
         .description = translate("Discards old mob data and assigns beds and workplaces anew. Mobs get new names."),
         .func = [this, go_to](const std::string& player, const std::string& number) {
             // Unlike for `/visit`, no setting lifts this demand.
             if (!engine_.privileges.has(player, "protection_bypass"))
                 return translate(
                     "You need the 'protection_bypass' priv in order to delete all the old mob data of a village and "
                     "to recalculate it anew.");
             if (number.empty())
                 return translate("Which village do you want to repopulate? Please provide the village number!");
             const Village* village = with_number(villages, number);
             if (village == nullptr) return translate("There is no village with the number @1 (Yet?).", {number});
             go_to(player, *village);
             // The labels and the reply still read `village` after this call, so assigning mobs
             // must leave the record in its place.
             inhabitants.assign_mobs(village->id(), true);
             labels.prepare_metadata(*village);
             return "Deleting information about workplaces and beds. Recalculating. Assigning new data for village "
                    "no. " +
                    std::to_string(village->nr) + ", called " + village->shown_name() + ".";
         }});

    // The range in the description is filled in once, at registration; the map is built anew at
    // each call.
    engine_.chat.add(
        {.name = "vmap",
         .description = translate("Shows a map of all known villages withhin @1 blocks.", {std::to_string(MAP_RANGE)}),
         .func = [this](const std::string& player, const std::string&) {
             engine_.forms.show(player, "tw:world_map",
                                map_of_world(*this, engine_.content, *engine_.players.find(player)));
             return std::string();
         }});
}

}  // namespace hearthvale
