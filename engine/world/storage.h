#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/world/block.h"

struct sqlite3;

namespace hearthvale {

// The world's file: blocks, the numbers of node names, players, and single values such as the time
// of day. All that is written between two commits becomes the world together or not at all.
class Storage {
public:
    // Opens the world in a folder, or makes it. Throws WorldError when the file is damaged or comes
    // from a newer game; it is left as it was then.
    Storage(const std::filesystem::path& folder, Log& log);
    ~Storage();

    std::optional<std::string> value(const std::string& key) const;
    void set_value(const std::string& key, std::string value);

    std::vector<std::string> node_names() const;  // index: the number
    void save_node_names(const Registry& content);

    std::unique_ptr<Block> load_block(BlockPos pos, const Registry& content, std::int64_t now);
    void save_block(const Block& block, const std::vector<StoredObject>& objects, std::int64_t now);

    // A player's record, as the text of a Value.
    std::optional<std::string> player(const std::string& name) const;
    void save_player(const std::string& name, const std::string& record);

    void commit();

private:
    struct Statements;
    std::unique_ptr<Statements> sql_;
    Log& log_;
};

}  // namespace hearthvale
