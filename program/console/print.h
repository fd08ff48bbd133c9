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

// "#alice" for a player, "#12" for an entity.
std::string id_text(const Object& object);
std::string id_text(ObjectId id, const Objects& objects);

// "default:stone 0"
std::string node_text(const Registry& content, Node node);

// "3 default:cobble 12" for each filled slot.
Lines slot_lines(const Inventory::List& list, const std::string& before = "");

// "key = value", sorted by key.
Lines entry_lines(const std::map<std::string, std::string>& entries);

// A shown value with all its numbers rounded as measured ones are; texts in quotes stay.
std::string measured(std::string_view shown);

// What players and entities have in common, by key.
std::map<std::string, std::string> object_entries(const Object& object, const Objects& objects);

// What players hear or see, beginning with its kind.
std::string event_text(const Event& event, const Objects& objects);

}  // namespace hearthvale
