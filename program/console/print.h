#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/feed.h"
#include "engine/content/inventory.h"
#include "engine/objects/objects.h"

namespace hearthvale {

using Lines = std::vector<std::string>;

// Returns "#alice" for a player, and "#12" for an entity.
std::string id_text(const Object& object);
std::string id_text(ObjectId id, const Objects& objects);

// Returns the node's name and its `param2`, for example "default:stone 0".
std::string node_text(const Registry& content, Node node);

// Returns a line for each filled slot, such as "3 default:cobble 12" for 12 cobble in slot 3, with `before` in front.
Lines slot_lines(const Inventory::List& list, const std::string& before = "");

// Returns a line "key = value" for each entry.
Lines entry_lines(const std::map<std::string, std::string>& entries);

// Returns the text of a value with its numbers rounded as `measured_text` does. Digits in quotes or names stay.
std::string measured(std::string_view shown);

// Returns the properties that players and entities have in common, as texts by key.
std::map<std::string, std::string> object_entries(const Object& object, const Objects& objects);

// Returns the line for something that players hear or see. It begins with the kind of event.
std::string event_text(const Event& event, const Objects& objects);

}  // namespace hearthvale
