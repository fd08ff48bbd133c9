/*
 * Turns a map block into a string of bytes and back. A record holds the nodes, then the listed
 * fields, then the objects, and nothing in it names them, so writing and reading must go through
 * the same types in the same order. The constructor of BlockRecord writes the fields at once,
 * while `bytes` adds the nodes and objects later. Reading checks the whole result first and then
 * brings old node names up to date.
 */
#include "engine/world/block_record.h"

#include <bit>
#include <concepts>
#include <cstring>
#include <type_traits>

#include "engine/base/clock.h"
#include "engine/base/describe.h"

namespace hearthvale {
namespace {

// Records hold numbers as they are in memory, so all machines need the same byte order.
static_assert(std::endian::native == std::endian::little);

// The number of a form is stored as the first byte of a record, so the present ones must keep
// their values.
enum class NodeForm : std::uint8_t { all, one, packed };

// Lists the fields that a record holds between the nodes and the objects, for writing and for reading. Stored worlds
// depend on this list: a change to it needs a step in storage.cpp that converts their blocks.
void fields(auto& block, auto&& field) {
    field(block.made);
    field(block.lit);
    field(block.new_to_actions);
    field(block.acted_until);
    field(block.metas);
    field(block.timers);
}

// Appends values to a record. Texts, lists and maps begin with their size.
class Writer {
public:
    explicit Writer(std::string& record) : record_(record) {}

    template <class T>
    void put(const T& x) {
        if constexpr (std::same_as<T, BlockNodes>) {
            // The first byte says in which form the nodes follow.
            if (x.all() != nullptr) {
                put(NodeForm::all);
                put(*x.all());
            } else if (x.packed() != nullptr) {
                put(NodeForm::packed);
                put(*x.packed());
            } else {
                put(NodeForm::one);
                // All nodes are equal here, so the first one stands for the whole block.
                put(x[0]);
            }
        } else if constexpr (std::is_trivially_copyable_v<T>) {
            record_.append(reinterpret_cast<const char*>(&x), sizeof x);
        } else if constexpr (std::same_as<T, std::string>) {
            // For example, "ab" becomes the six bytes 2, 0, 0, 0, 'a', 'b'.
            put(static_cast<std::uint32_t>(x.size()));
            record_ += x;
        } else if constexpr (std::same_as<T, ItemStack> || std::same_as<T, SharedText>) {
            put(x.to_text());
        } else if constexpr (std::same_as<T, std::unique_ptr<NodeMeta>>) {
            put(x->texts());
            put(x->inventory().lists());
        } else if constexpr (Described<T>) {
            // The names of the fields aren't stored. Only their order tells them apart, so it is
            // part of the format.
            T::fields(x, [&](const char*, const auto& field) { put(field); });
        } else if constexpr (requires { typename T::second_type; }) {
            put(x.first);
            put(x.second);
        } else {
            put(static_cast<std::uint32_t>(x.size()));
            for (const auto& entry : x) put(entry);
        }
    }

private:
    std::string& record_;
};

// Reads the values that a Writer has written. Once the record is too short, all further reading fails too, so that a
// wrong size can't make loops or memory grow beyond what the record really holds.
class Reader {
public:
    Reader(std::string_view record, const Registry& content) : rest_(record), content_(content), last_(content) {}

    bool finished() const { return !failed_ && rest_.empty(); }

    template <class T>
    void get(T& x) {
        if constexpr (std::same_as<T, bool>) {
            // A damaged record can hold any byte here, and copying one other than 0 or 1 into a
            // bool would be undefined behaviour.
            std::uint8_t byte = 0;
            get(byte);
            x = byte != 0;
        } else if constexpr (std::same_as<T, BlockNodes>) {
            NodeForm form{};
            get(form);
            if (form == NodeForm::all) {
                get(x.edit());
            } else if (form == NodeForm::packed) {
                auto packed = std::make_shared<BlockNodes::Packed>();
                get(*packed);
                x.set(std::move(packed));
            } else {
                Node node;
                get(node);
                x.fill(node);
            }
        } else if constexpr (std::is_trivially_copyable_v<T>) {
            // On failure x keeps the value it had, which is why size() starts from 0.
            if (const auto bytes = take(sizeof x); !bytes.empty()) std::memcpy(&x, bytes.data(), sizeof x);
        } else if constexpr (std::same_as<T, std::string>) {
            x = take(size());
        } else if constexpr (std::same_as<T, SharedText>) {
            x = std::string(take(size()));
        } else if constexpr (std::same_as<T, ItemStack>) {
            std::string text;
            get(text);
            x = ItemStack(text);
            // Items get their new names here, nodes only in rename_nodes, once the block has been
            // checked.
            x.name = content_.resolve(x.name);
        } else if constexpr (std::same_as<T, std::unique_ptr<NodeMeta>>) {
            std::map<std::string, std::string> texts;
            std::map<std::string, Inventory::List> lists;
            get(texts);
            get(lists);
            if (texts != last_.texts()) {
                // Starts afresh, since keys of the node before that this one lacks would stay
                // otherwise. The lists below are set only on the copy, so they don't pass to the
                // next node.
                last_ = NodeMeta(content_);
                for (auto& [key, text] : texts) last_.set(key, std::move(text));
            }
            x = std::make_unique<NodeMeta>(last_);
            for (auto& [name, list] : lists) x->inventory().set_list(name, std::move(list));
            x->set_changed(false);
        } else if constexpr (Described<T>) {
            T::fields(x, [&](const char*, auto& field) { get(field); });
        } else if constexpr (requires { typename T::mapped_type; }) {
            for (std::uint32_t left = size(); left > 0 && !failed_; --left) {
                typename T::key_type key{};
                get(key);
                get(x[key]);
            }
        } else {
            for (std::uint32_t left = size(); left > 0 && !failed_; --left) get(x.emplace_back());
        }
    }

private:
    std::uint32_t size() {
        std::uint32_t size = 0;
        get(size);
        return size;
    }
    std::string_view take(std::size_t size) {
        failed_ = failed_ || size > rest_.size();
        if (failed_) return {};
        const std::string_view taken = rest_.substr(0, size);
        rest_.remove_prefix(size);
        return taken;
    }

    std::string_view rest_;
    const Registry& content_;
    NodeMeta last_;  // has the texts of the metadata read last; if the next node has the same ones, they are shared
    bool failed_ = false;
};

bool sound(const Block& block, const Registry& content) {
    const auto known = [&](const KindCount& kind) { return kind.id < content.node_count(); };
    const auto in_order = [](const auto& timer) {
        return timer.second.started >= 0 && timer.second.due >= timer.second.started &&
               timer.second.due <= Clock::LATEST;
    };
    // The maps are sorted, so the last index is the greatest and the only one to compare.
    const auto inside = [](const auto& by_index) { return by_index.empty() || by_index.rbegin()->first < BLOCK_NODES; };
    return std::all_of(block.kinds.begin(), block.kinds.end(), known) && inside(block.metas) && inside(block.timers) &&
           std::all_of(block.timers.begin(), block.timers.end(), in_order) && block.acted_until >= -1 &&
           block.acted_until <= Clock::LATEST;
}

void rename_nodes(Block& block, const Registry& content) {
    bool renamed = false;
    for (const KindCount& kind : block.kinds) {
        const std::string& name = content.name(kind.id);
        const std::string& new_name = content.resolve(name);
        // If the new name has no number, the nodes keep the old one.
        const NodeId id = new_name == name ? IGNORE : content.known_id(new_name);
        if (id == IGNORE) continue;
        for (Node& node : block.nodes.edit())
            if (node.id == kind.id) node.id = id;
        renamed = true;
    }
    // The kinds are counted only after the loop, which walks through them. Two kinds may have
    // become one, for instance when both an alias and its new name were in the block.
    if (renamed) block.count_all();
}

}  // namespace

BlockRecord::BlockRecord(const Block& block, std::vector<StoredObject> objects)
    : nodes_(block.nodes), objects_(std::move(objects)) {
    Writer writer(other_);
    fields(block, [&](const auto& field) { writer.put(field); });
}

std::size_t BlockRecord::size() const {
    // The extra StoredObject leaves room for the byte of the node form and the four bytes of the
    // number of objects.
    std::size_t size = nodes_.bytes() + other_.size() + sizeof(StoredObject);
    for (const StoredObject& object : objects_)
        size += sizeof object + object.type.size() + object.data.to_text().size();
    return size;
}

std::string BlockRecord::bytes() const {
    std::string bytes;
    Writer writer(bytes);
    writer.put(nodes_);
    // This is in the form of a record already. Putting it as a text would add a size that the
    // reader doesn't expect.
    bytes += other_;
    writer.put(objects_);
    return bytes;
}

std::unique_ptr<Block> read_block_record(std::string_view record, BlockPos pos, const Registry& content) {
    auto block = std::make_unique<Block>();
    block->pos = pos;
    Reader reader(record, content);
    reader.get(block->nodes);
    fields(*block, [&](auto& field) { reader.get(field); });
    reader.get(block->objects);
    // The kinds aren't stored, and sound needs them to check the numbers of the nodes. Only after
    // that may rename_nodes look up their names.
    block->count_all();
    // Bytes left over mean damage just as missing ones do.
    if (!reader.finished() || !sound(*block, content)) return nullptr;
    std::erase_if(block->metas, [](const auto& meta) { return meta.second->empty(); });
    rename_nodes(*block, content);
    // Packing comes last, since renaming writes the nodes one by one.
    block->nodes.pack();
    return block;
}

}  // namespace hearthvale
