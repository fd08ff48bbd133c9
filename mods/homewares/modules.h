#pragma once

namespace hearthvale {

class Homewares;

// Each of these functions registers the content of one file.
void register_living_room(Homewares& homewares);
void register_kitchen(Homewares& homewares);
void register_bathroom(Homewares& homewares);
void register_bedroom(Homewares& homewares);
void register_lights(Homewares& homewares);
void register_garden(Homewares& homewares);
void register_fireplace(Homewares& homewares);
void register_oven(Homewares& homewares);
void register_fridges(Homewares& homewares);
void register_toaster(Homewares& homewares);
void register_sound_makers(Homewares& homewares);
void register_grills(Homewares& homewares);  // not called by the package, since grills aren't part of the game yet
void register_tools(Homewares& homewares);
void register_crafts(Homewares& homewares);

}  // namespace hearthvale
