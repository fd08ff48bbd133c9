#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

// All that lasts of a map block as it is now, with the objects that belong to it, awake or not. It is taken quickly;
// any thread can make its bytes.
class BlockRecord {
public:
    BlockRecord(const Block& block, std::vector<StoredObject> objects);

    std::size_t size() const;  // of the bytes, at most
    std::string bytes() const;

private:
    BlockNodes nodes_;
    std::string other_;
    std::vector<StoredObject> objects_;
};

// The block again; null when the bytes are no such record. Nodes and items that go by an alias now
// take their new name.
std::unique_ptr<Block> read_block_record(std::string_view record, BlockPos pos, const Registry& content);

}  // namespace hearthvale
