/*
 * Moves plans, which are boxes of named nodes with probabilities, between files, memory and the
 * world. `parse` and `to_bytes` are counterparts that share one layout: mark, version, size, layer
 * probabilities, names, and then the cells packed with zlib. `of` copies a plan out of the map.
 * Both forms of `place_schematic` make a Stamp from the plan first, and `place_stamp` then decides
 * node by node what may be overwritten. Bad files, failed writes and oversized plans end in a
 * WorldError.
 */
#include "engine/terrain/schematic.h"

#include <zlib.h>

#include <array>
#include <fstream>
#include <iterator>

#include "engine/base/errors.h"
#include "engine/terrain/stamp.h"

namespace hearthvale {

namespace {

constexpr std::string_view MARK = "VXPL";
// `to_bytes` writes this version, while `parse` also reads older ones, which lack some of the
// probabilities.
constexpr int VERSION = 3;

// Reads the header of a plan's file. All errors name the plan.
class PlanReader {
public:
    // Both members refer to the caller's strings, so the data and the name must outlive the
    // reader.
    PlanReader(std::string_view data, const std::string& source) : rest_(data), source_(source) {}

    WorldError error(std::string_view what) const { return WorldError(fmt::format("The plan {} {}", source_, what)); }

    // Takes bytes off the front, so each call goes on where the last one ended. The length is
    // checked first because `substr` would just return a shorter piece.
    std::string_view bytes(std::size_t count) {
        if (rest_.size() < count) throw error("is cut short");
        const std::string_view taken = rest_.substr(0, count);
        rest_.remove_prefix(count);
        return taken;
    }
    int number() { return number_at(bytes(2), 0); }
    std::string_view rest() const { return rest_; }

    // The high byte comes first: the bytes 1 and 44 give 256 + 44 = 300. Without the casts, bytes
    // from 128 up would count as negative where char is signed.
    static int number_at(std::string_view data, std::size_t i) {
        return static_cast<unsigned char>(data[i]) << 8 | static_cast<unsigned char>(data[i + 1]);
    }

private:
    std::string_view rest_;
    const std::string& source_;
};

// Writes what `number_at` reads. Larger numbers must be refused, since only 16 bits are kept:
// 65537 would come back as 1.
void add_number(std::string& out, std::size_t number) {
    if (number > 0xffff)
        throw WorldError("A plan's file has no room for a number as large as " + std::to_string(number));
    out += static_cast<char>(number >> 8);
    out += static_cast<char>(number);
}

// A fixed rotation is already a number of quarter turns and draws nothing from `random`, so the
// draws that follow depend on whether the rotation is random.
int quarters_of(Rotation rotation, Random& random) {
    return rotation == Rotation::random ? random.between(0, 3) : static_cast<int>(rotation);
}

void place_stamp(VoxelBuffer& buffer, const Registry& content, Random& random, Pos corner, const Stamp& stamp,
                 const PlaceOptions& options) {
    // Without `force`, a plan fills only empty or unmade places, and liquids if the options allow
    // it. Everything else stays as it is.
    const auto free = [&](NodeId id) {
        return id == AIR || id == IGNORE || (options.into_liquid && content.traits(id).liquid != LiquidType::none);
    };
    stamp.place(random, [&](Pos offset, Node node) {
        if (const Pos p = corner + offset; options.force || free(buffer.get(p).id)) buffer.set(p, node);
    });
}

// Returns the nodes in a box of the world. Stored blocks are loaded first, since they would otherwise look like land
// that isn't made yet.
VoxelBuffer load_box(Map& map, Box box) {
    for_each_block(box, [&](BlockPos pos) { map.load(pos); });
    return {map, box};
}

}  // namespace

// ---- Files

Schematic Schematic::parse(std::string_view data, const std::string& source) {
    PlanReader in(data, source);
    if (!data.starts_with(MARK)) throw in.error("doesn't begin with " + std::string(MARK));
    in.bytes(MARK.size());
    const int version = in.number();

    Schematic plan;
    plan.size.x = in.number();
    plan.size.y = in.number();
    plan.size.z = in.number();
    const std::size_t count = Box{{0, 0, 0}, plan.size - Pos{1, 1, 1}}.volume();
    // The size comes from the file, so it is checked before any memory is reserved for layers or
    // cells.
    if (count > MOST_CELLS) throw in.error("claims to be larger than any plan may be");
    plan.layer_probability.assign(static_cast<std::size_t>(plan.size.y), ALWAYS);
    if (version >= 3)
        for (int& probability : plan.layer_probability) probability = static_cast<unsigned char>(in.bytes(1)[0]);
    plan.names.resize(static_cast<std::size_t>(in.number()));
    for (std::string& name : plan.names) name = in.bytes(static_cast<std::size_t>(in.number()));

    // The buffer has room for one byte more than the cells need, to notice data that holds more of them.
    std::string cells(4 * count + 1, '\0');
    // zlib takes the room in the buffer from `length` and leaves the number of unpacked bytes in
    // it. Only exactly four bytes per cell pass the check below.
    uLongf length = cells.size();
    const int result = uncompress(reinterpret_cast<Bytef*>(cells.data()), &length,
                                  reinterpret_cast<const Bytef*>(in.rest().data()), in.rest().size());
    if (result != Z_OK || length != 4 * count) throw in.error("has damaged cells");
    plan.cells.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        Cell& cell = plan.cells[i];
        // The cells are stored as three lists, not one after another. With 10 cells, bytes 0 to 19
        // hold the names' indices, 20 to 29 the probabilities and 30 to 39 `param2`.
        cell.name = static_cast<std::uint16_t>(PlanReader::number_at(cells, 2 * i));
        // Before version 2, this byte had another meaning, and all nodes were always placed.
        if (version >= 2) cell.probability = static_cast<std::uint8_t>(cells[2 * count + i]);
        cell.param2 = static_cast<std::uint8_t>(cells[3 * count + i]);
    }
    return plan;
}

std::string Schematic::to_bytes() const {
    std::string out(MARK);
    add_number(out, VERSION);
    for (const int length : {size.x, size.y, size.z}) add_number(out, static_cast<std::size_t>(length));
    for (const int probability : layer_probability) out += static_cast<char>(probability);
    add_number(out, names.size());
    for (const std::string& name : names) {
        add_number(out, name.size());
        out += name;
    }

    std::string data;
    data.reserve(4 * cells.size());
    // The three loops keep the lists apart in the order that `parse` expects, so they can't be
    // merged into one.
    for (const Cell& cell : cells) add_number(data, cell.name);
    for (const Cell& cell : cells) data += static_cast<char>(cell.probability);
    for (const Cell& cell : cells) data += static_cast<char>(cell.param2);
    const std::size_t header = out.size();
    uLongf length = compressBound(data.size());
    // The packed size isn't known beforehand, so room is made for the worst case behind the header
    // and cut to the true length afterwards.
    out.resize(header + length);
    if (compress(reinterpret_cast<Bytef*>(out.data() + header), &length, reinterpret_cast<const Bytef*>(data.data()),
                 data.size()) != Z_OK)
        throw WorldError("No memory is left to pack a plan");
    out.resize(header + length);
    return out;
}

Schematic Schematic::read(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw WorldError("Can't read the plan " + file.string());
    return parse(std::string(std::istreambuf_iterator<char>(in), {}), file.string());
}

void Schematic::write(const std::filesystem::path& file) const {
    // The new plan replaces an older one only when it is complete.
    const std::filesystem::path beside = file.string() + ".new";
    std::ofstream out(beside, std::ios::binary);
    out << to_bytes();
    // Closing writes out what is still buffered, so `out` shows a full disk only after this. If
    // anything failed, the rename is skipped and the older plan stays.
    out.close();
    std::error_code error;
    if (out) std::filesystem::rename(beside, file, error);
    if (!out || error) throw WorldError("Can't write the plan " + file.string());
}

Schematic Schematic::of(Map& map, const Registry& content, Box box) {
    if (box.volume() > MOST_CELLS) throw WorldError("No plan can hold so large a piece of the world");
    const VoxelBuffer buffer = load_box(map, box);
    Schematic plan;
    plan.size = box.size();
    plan.layer_probability.assign(static_cast<std::size_t>(plan.size.y), ALWAYS);
    std::unordered_map<NodeId, std::uint16_t> places;  // indices into `names`
    plan.cells.resize(buffer.ids.size());
    for (std::size_t i = 0; i < plan.cells.size(); ++i) {
        // A new node gets the next free index, and a known one keeps its own. Stone, air, stone
        // gives the names stone and air and the indices 0, 1, 0.
        const auto [place, added] = places.try_emplace(buffer.ids[i], static_cast<std::uint16_t>(plan.names.size()));
        if (added) plan.names.push_back(content.name(buffer.ids[i]));
        plan.cells[i] = {.name = place->second, .param2 = buffer.param2[i]};
    }
    return plan;
}

// ---- Placing

void place_schematic(VoxelBuffer& buffer, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options) {
    // A random rotation is drawn before the stamp draws anything. Both forms keep this order, so
    // equal seeds use their random numbers alike.
    const Stamp stamp(plan, content, quarters_of(options.rotation, random), options.replacements);
    place_stamp(buffer, content, random, corner, stamp, options);
}

void place_schematic(Map& map, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options) {
    const Stamp stamp(plan, content, quarters_of(options.rotation, random), options.replacements);
    // Only the part of the stamp within the world's limits is loaded and written. If none is left,
    // the map isn't touched.
    const Box box = Box{corner, corner + stamp.size() - Pos{1, 1, 1}}.intersection(Box::around({0, 0, 0}, WORLD_LIMIT));
    if (box.empty()) return;
    VoxelBuffer buffer = load_box(map, box);
    place_stamp(buffer, content, random, corner, stamp, options);
    map.write(buffer);
}

// `size` is the size before turning, and `quarters` must lie within 0 to 3, since other values
// leave the cell in place. In a plan of 3 x 1 x 2, one quarter moves {0, 0, 1} to {1, 0, 2},
// within a turned box of 2 x 1 x 3.
Pos turn_cell(Pos p, Pos size, int quarters) {
    switch (quarters) {
        case 1: return {p.z, p.y, size.x - 1 - p.x};
        case 2: return {size.x - 1 - p.x, p.y, size.z - 1 - p.z};
        case 3: return {size.z - 1 - p.z, p.y, p.x};
        default: return p;
    }
}

int turn_param2(ParamType2 kind, int param2, int quarters) {
    // Each entry is the direction after one quarter turn, and four steps lead back to the start,
    // as in 4, 13, 10, 19, 4. In the table for walls, 0 and 1 stay as they are.
    constexpr std::array facing{1, 2, 3, 0, 13, 14, 15, 12, 17, 18, 19, 16, 9, 10, 11, 8, 5, 6, 7, 4, 23, 20, 21, 22};
    constexpr std::array wall{0, 1, 5, 4, 2, 3};
    // The bits above the direction hold a colour, which stays the same.
    const auto turn = [&](const auto& next, int mask) {
        auto direction = static_cast<std::size_t>(param2 & mask);
        // The mask lets through values that the tables don't have, 24 to 31 or 6 and 7, and these
        // stay unchanged. For facedir, 37 is 32 + 5: one quarter turns 5 into 14 and gives 46.
        if (direction >= next.size()) return param2;
        for (int i = 0; i < (quarters & 3); ++i) direction = static_cast<std::size_t>(next[direction]);
        return (param2 & ~mask) | static_cast<int>(direction);
    };
    switch (kind) {
        case ParamType2::facedir:
        case ParamType2::colorfacedir: return turn(facing, 31);
        case ParamType2::wallmounted:
        case ParamType2::colorwallmounted: return turn(wall, 7);
        default: return param2;
    }
}

}  // namespace hearthvale
