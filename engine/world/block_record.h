#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

// All that lasts of a map block, as bytes: what it says itself, followed by the objects that belong to it now, awake or
// not.
std::string block_bytes(const Block& block);
std::string object_bytes(const std::vector<StoredObject>& objects);

// The block again; null when the bytes are no such record. Nodes and items that go by an alias now
// take their new name.
std::unique_ptr<Block> read_block_record(std::string_view record, BlockPos pos, const Registry& content);

}  // namespace hearthvale
