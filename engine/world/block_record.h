#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

// A copy of everything that is stored of a map block, with its objects. Making the copy is quick, and `bytes` can then
// be called on any thread.
class BlockRecord {
public:
    BlockRecord(const Block& block, std::vector<StoredObject> objects);

    std::size_t size() const;  // an upper limit for the size of `bytes()`
    std::string bytes() const;

private:
    BlockNodes nodes_;
    std::string other_;
    std::vector<StoredObject> objects_;
};

// Reads a block from its record. Returns nullptr when the record is damaged. Nodes and items whose names have become
// aliases get the new names.
std::unique_ptr<Block> read_block_record(std::string_view record, BlockPos pos, const Registry& content);

}  // namespace hearthvale
