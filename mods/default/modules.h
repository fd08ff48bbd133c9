#pragma once

namespace hearthvale {

class Default;

// What the package registers, a file each.
void register_minerals(Default& default_);
void register_liquids(Default& default_);
void register_torches(Default& default_);
void register_tools(Default& default_);
void register_item_entity(Default& default_);
void register_craftitems(Default& default_);

}  // namespace hearthvale
