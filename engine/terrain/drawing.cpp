/*
 * Turns the text of a drawing into plans, one for each plan name. Reader takes the text line by
 * line and sorts each line into a plan heading, a sign, a line of heights or a row of pictures.
 * Nothing is built until finish(), so signs may stand before or after the pictures that use them.
 * For each name, finish() then hands the shared layers and the signs of that plan to a Builder,
 * which fills the cells and works out param2. With a legend, the legend's text goes through a
 * Reader of its own first, and its signs are the starting point for the drawing.
 */
#include "engine/terrain/drawing.h"

#include <sstream>

#include "engine/base/errors.h"
#include "engine/base/facing.h"
#include "engine/base/text.h"

namespace hearthvale {

namespace {

// How the direction of a node's back is found: it is given in the drawing, or follows from the walls or the other half
// of a bed beside the node.
enum class Turn : std::uint8_t { given, wall, across, foot, head };
// Turn::given has no word here, since it is what a sign has when none of these words is written.
constexpr std::pair<const char*, Turn> TURNS[] = {
    {"wall", Turn::wall}, {"across", Turn::across}, {"foot", Turn::foot}, {"head", Turn::head}};

// The index of an arrow is its facing: '^' is 0 and points to +z, the far side of the picture, '>'
// is 1, 'v' is 2 and '<' is 3.
constexpr std::string_view ARROWS = "^>v<";
constexpr Pos ABOVE{0, 1, 0}, BELOW{0, -1, 0};

// The defaults matter: air with probability 0 is what "nothing", the sign '.' and all cells
// outside the drawing stand for.
struct Sign {
    std::string name = "air";
    int probability = 0;
    int param2 = 0;
    Turn turn = Turn::given;
    std::optional<Pos> back;  // the direction of the node's back, if an arrow gives it
    bool upturned = false;
};
using Signs = std::map<char, Sign>;

struct Layer {
    int probability = Schematic::ALWAYS;
    std::vector<std::string> rows;  // from +z to -z
    // The line number of each entry of `rows`, in the same order.
    std::vector<int> lines;
};

// Splits at any run of whitespace, so pictures side by side may be spaced freely, but a row can't
// contain a blank.
std::vector<std::string> words_of(const std::string& line) {
    std::istringstream in(line);
    return {std::istream_iterator<std::string>(in), {}};
}

// The heights of one picture, which stand above it: "3", "3?" for a layer that may be left out, or "3-5" for equal
// layers.
struct Heights {
    int first = 0, last = 0;
    bool maybe = false;
};
// Returns nothing if the text isn't a height, which is also how read() tells a line of heights
// from a row of pictures. A row whose first picture consists of digits alone is therefore taken
// for heights.
std::optional<Heights> parse_heights(std::string text) {
    const bool maybe = text.ends_with('?');
    if (maybe) text.pop_back();
    // The search begins at the second character, so that a leading minus belongs to the number:
    // "-1-0" is split at index 2 into -1 and 0.
    const std::size_t dash = text.find('-', 1);
    const auto first = parse_int(text.substr(0, dash));
    const auto last = dash == std::string::npos ? first : parse_int(text.substr(dash + 1));
    if (!first || !last || *last < *first) return {};
    return Heights{*first, *last, maybe};
}

// Builds a plan from the layers of a drawing, and finds the directions of its nodes.
class Builder {
public:
    Builder(const std::vector<Layer>& layers, const Signs& signs, const Registry* content, const std::string& source,
            int lowest)
        : layers_(layers), signs_(signs), content_(content) {
        const auto& first = layers.front().rows;
        plan_.size = {static_cast<int>(first.front().size()), static_cast<int>(layers.size()),
                      static_cast<int>(first.size())};
        plan_.source = source;
        plan_.lowest = lowest;
        for (const Layer& layer : layers) {
            plan_.layer_probability.push_back(layer.probability);
            // Rows are drawn from far to near, but `lines` is indexed by z, which grows from near
            // to far, so the order is reversed.
            plan_.lines.emplace_back(layer.lines.rbegin(), layer.lines.rend());
        }
    }

    // Stores the cells with x running fastest, then y, then z. The plan is moved out, so a Builder
    // can build just once.
    DrawnPlan build() {
        for (int z = 0; z < plan_.size.z; ++z)
            for (int y = 0; y < plan_.size.y; ++y)
                for (int x = 0; x < plan_.size.x; ++x) add({x, y, z});
        return std::move(plan_);
    }

private:
    [[noreturn]] void fail(Pos p, const std::string& why) const {
        throw LoadError(fmt::format("{}: {} {}", plan_.where(p), at(p).name, why));
    }

    void add(Pos p) {
        const Sign& sign = at(p);
        const auto name = std::find(plan_.names.begin(), plan_.names.end(), sign.name);
        // For a name that isn't in the list yet, the difference equals the size of the list, which
        // is the index it gets when it is appended below. The append has to come last, because it
        // may invalidate the iterator `name`.
        plan_.cells.push_back({static_cast<std::uint16_t>(name - plan_.names.begin()),
                               static_cast<std::uint8_t>(sign.probability), static_cast<std::uint8_t>(param2(p))});
        if (name == plan_.names.end()) plan_.names.push_back(sign.name);
    }

    // Positions outside the drawing count as air, so the search for walls may look past the edges.
    // Within it, z = 0 is the last row drawn: of 4 rows, z = 1 reads rows[2].
    const Sign& at(Pos p) const {
        static const Sign OUTSIDE;
        if (!Box{{0, 0, 0}, plan_.size - Pos{1, 1, 1}}.contains(p)) return OUTSIDE;
        const auto& rows = layers_[static_cast<std::size_t>(p.y)].rows;
        return signs_.at(rows[rows.size() - 1 - static_cast<std::size_t>(p.z)][static_cast<std::size_t>(p.x)]);
    }
    // Needs content_, which is null without a legend. param2() checks that itself; find_back() and
    // its helpers are reached only for signs with a turn, and those need a legend.
    const ItemDef* def(Pos p) const { return content_->find(at(p).name); }

    int param2(Pos p) const {
        const Sign& sign = at(p);
        // Without an arrow or a turn the number from the sign is used as it is, and "upturned" has
        // no effect. An arrow takes precedence over a turn.
        if (sign.turn == Turn::given && !sign.back) return sign.param2;
        const Pos back = sign.back ? *sign.back : find_back(p, sign.turn);
        const ItemDef* node = content_ ? def(p) : nullptr;
        if (node != nullptr && node->paramtype2 == ParamType2::wallmounted) return dir_to_wall(Vec(back));
        const int facing = dir_to_facing(Vec(back));
        // Upside down, the order of the directions runs the other way round: facings 0, 1, 2 and 3
        // become 20, 23, 22 and 21.
        return sign.upturned ? 20 + (4 - facing) % 4 : facing;
    }

    // Furniture stands against walls, but isn't a wall itself.
    bool is_wall(Pos p) const {
        // A node that looks for its own direction is no wall, so two chests side by side don't
        // lean on each other. Node boxes are left out too, although is_closed() accepts them.
        const ItemDef* node = def(p);
        return node != nullptr && node->walkable && node->drawtype != DrawType::nodebox && at(p).turn == Turn::given;
    }
    bool is_closed(Pos p) const {
        const ItemDef* node = def(p);
        return node != nullptr && node->walkable;
    }

    // Returns the direction of the back, or fails if the surroundings don't settle it. Candidates
    // are collected in the order of their facings, which decides between equal ones.
    Pos find_back(Pos p, Turn turn) const {
        std::vector<Pos> found;
        for (int facing = 0; facing < 4; ++facing) {
            const Pos way = facing_to_dir(facing);
            if (turn == Turn::wall && is_wall(p + way)) found.push_back(way);
            if (turn == Turn::foot && at(p + way).turn == Turn::head) found.push_back(way);
            // The back of a head points away from its foot, while the back of a foot points
            // towards its head, so both halves of a bed get the same direction.
            if (turn == Turn::head && at(p - way).turn == Turn::foot) found.push_back(way);
        }
        if (turn == Turn::wall) {
            // A wall with open space opposite is preferred. At the end of a passage one node wide,
            // this picks the end wall and not one of the side walls, which face each other.
            for (const Pos& way : found)
                if (!is_wall(p - way)) return way;
            if (found.empty()) fail(p, "has no wall beside it: give it an arrow");
            return found.front();
        }
        if (turn != Turn::across) {
            if (found.size() != 1) fail(p, "has not one other half beside it: give it an arrow");
            return found.front();
        }
        // is_closed() and not is_wall() is asked here, so that a fence or the other half of a
        // double door also holds a door.
        const auto stands_between = [&](Pos side) { return is_closed(p + side) && is_closed(p - side); };
        const bool along_x = stands_between({1, 0, 0}), along_z = stands_between({0, 0, 1});
        // Equal values mean that the node is held along both axes or along neither, and then its
        // direction is ambiguous.
        if (along_x == along_z) fail(p, "stands in no wall or fence: give it an arrow");
        // The back points to the middle of the plan, that is, indoors. With a depth of 4, z = 0
        // and 1 give +z, and z = 2 and 3 give -z.
        if (along_x) return {0, 0, 2 * p.z < plan_.size.z ? 1 : -1};
        return {2 * p.x < plan_.size.x ? 1 : -1, 0, 0};
    }

    const std::vector<Layer>& layers_;
    const Signs& signs_;
    const Registry* content_;
    DrawnPlan plan_;
};

class Reader {
public:
    Reader(const std::string& source, const Legend* legend) : source_(source), legend_(legend) {}

    // The order of the tests matters: a line whose second word is "=" defines signs even if it
    // could be a row. Everything after '#' is cut off first, so '#' can't be a sign.
    void read(const std::string& line) {
        ++line_;
        const auto words = words_of(line.substr(0, line.find('#')));
        if (words.empty()) return;
        if (words[0] == "plan") {
            if (words.size() == 1) fail("a plan needs a name");
            plans_.push_back({{words.begin() + 1, words.end()}, {}});
        } else if (words.size() > 1 && words[1] == "=")
            add_signs(words);
        else if (parse_heights(words[0]))
            start_layers(words);
        else
            add_row(words);
    }

    std::map<std::string, DrawnPlan> finish() {
        // Errors found here carry the number of the last line read, except for a sign without
        // meaning, which is traced back to its row.
        if (plans_.empty() || layers_.empty()) fail("a drawing names a plan and shows its layers");
        for (const Layer& layer : layers_)
            if (layer.rows.size() != layers_.front().rows.size()) fail("the layers differ in size");
        std::map<std::string, DrawnPlan> built;
        for (const auto& [names, own] : plans_) {
            Signs signs = own;
            // insert() keeps entries that exist, so a plan's own signs win over the shared ones.
            signs.insert(signs_.begin(), signs_.end());
            for (const Layer& layer : layers_)
                for (std::size_t row = 0; row < layer.rows.size(); ++row)
                    for (const char c : layer.rows[row])
                        if (!signs.contains(c)) {
                            line_ = layer.lines[row];
                            fail(fmt::format("{} has no meaning for {}", names.front(), c));
                        }
            const Registry* content = legend_ ? &legend_->content : nullptr;
            for (const std::string& name : names)
                built[name] = Builder(layers_, signs, content, source_, lowest_).build();
        }
        return built;
    }

    const Signs& signs() const { return signs_; }
    // Replaces all shared signs, so it has to be called before the first line is read. '.'
    // survives, because the Reader of the legend starts with it too.
    void know(const Signs& signs) { signs_ = signs; }

private:
    [[noreturn]] void fail(const std::string& why) const {
        throw LoadError(fmt::format("{}:{}: {}", source_, line_, why));
    }

    // Reads a line of the form SIGN = NODE [CHANCE%] [PARAM2 or DIRECTION] [upturned].
    void add_signs(const std::vector<std::string>& words) {
        if (words.size() < 3) fail("a sign stands for a node");
        Sign sign;
        if (words[2] != "nothing") sign = {.name = words[2], .probability = Schematic::ALWAYS};
        const std::string& signs = words[0];
        std::string arrows;
        for (std::size_t i = 3; i < words.size(); ++i)
            if (words[i].find_first_not_of(ARROWS) == std::string::npos)
                arrows = words[i];
            else
                add_word(sign, words[i]);
        // "^>v< = stair ^>v<" pairs four signs with four arrows. Without arrows, exactly one sign
        // is allowed.
        if (signs.size() != std::max<std::size_t>(1, arrows.size()))
            fail("a sign is one character, or there is an arrow for each");
        for (std::size_t i = 0; i < signs.size(); ++i) {
            if (!arrows.empty()) sign.back = facing_to_dir(static_cast<int>(ARROWS.find(arrows[i])));
            (plans_.empty() ? signs_ : plans_.back().second)[signs[i]] = sign;
        }
        if (legend_ && words[2] != "tw:ignore" && !words[2].starts_with("townweave:") &&
            legend_->content.find(words[2]) == nullptr)
            fail("there is no node " + words[2]);
    }

    void add_word(Sign& sign, const std::string& word) const {
        // Without a legend these words aren't recognised here and end as an error below.
        for (const auto& [name, turn] : TURNS)
            if (word == name && legend_) {
                sign.turn = turn;
                return;
            }
        if (word == "upturned") {
            sign.upturned = true;
            return;
        }
        if (word == "floor" || word == "ceiling") {
            sign.param2 = dir_to_wall(Vec(word == "floor" ? BELOW : ABOVE));
            return;
        }
        const bool percent = word.ends_with('%');
        const auto number = parse_int(word.substr(0, word.size() - percent));
        // Numbers have to fit the byte that a cell has for them. A percentage is scaled to ALWAYS
        // and rounded down: 20% becomes 20 * 255 / 100 = 51.
        if (!number || *number < 0 || *number > (percent ? 100 : 255)) fail("what is " + word + "?");
        if (percent && legend_) fail("buildings know no chances");
        (percent ? sign.probability : sign.param2) = percent ? *number * Schematic::ALWAYS / 100 : *number;
    }

    // Reads the line with the heights of the layers, whose pictures follow side by side.
    void start_layers(const std::vector<std::string>& words) {
        drawn_.clear();
        for (const std::string& text : words) {
            const auto heights = parse_heights(text);
            // Heights must follow each other without gaps, also from one block of pictures to the
            // next; only the very first height is free.
            if (!heights || (!layers_.empty() && heights->first != height_ + 1))
                fail("a layer is missing before " + text);
            if (heights->maybe && legend_) fail("buildings know no chances");
            if (layers_.empty()) lowest_ = heights->first;
            height_ = heights->last;
            const auto count = static_cast<std::size_t>(heights->last - heights->first + 1);
            // Has to come before the insertion, while the size of layers_ is still the index of
            // the first new layer. "-1-0 1" gives {0, 2} and {2, 1}.
            drawn_.push_back({layers_.size(), count});
            layers_.insert(layers_.end(), count,
                           {.probability = heights->maybe ? Schematic::ALWAYS / 2 : Schematic::ALWAYS});
        }
    }

    void add_row(const std::vector<std::string>& rows) {
        // This also refuses rows that come before any heights, as drawn_ is empty then.
        if (rows.size() != drawn_.size()) fail("not one row for each layer");
        for (std::size_t i = 0; i < rows.size(); ++i) {
            // The very first row of the drawing sets the width for all others.
            const auto& first = layers_.front().rows;
            if (!first.empty() && rows[i].size() != first.front().size())
                fail(fmt::format("{} is not as long as the other rows", rows[i]));
            // A range such as "3-5" is drawn once, and each of its layers gets a copy of the row.
            for (std::size_t layer = 0; layer < drawn_[i].count; ++layer) {
                layers_[drawn_[i].first + layer].rows.push_back(rows[i]);
                layers_[drawn_[i].first + layer].lines.push_back(line_);
            }
        }
    }

    const std::string& source_;
    const Legend* legend_;
    int line_ = 0;
    Signs signs_{{'.', {}}};
    // The names of each plan, and the signs that only it has.
    std::vector<std::pair<std::vector<std::string>, Signs>> plans_;
    std::vector<Layer> layers_;
    struct Drawn {
        std::size_t first, count;
    };
    std::vector<Drawn> drawn_;  // for each picture in the current rows: the layers that it shows
    int height_ = 0, lowest_ = 0;
};

}  // namespace

// The cell counts from 0 in all directions; the text gives the height as the drawing numbers it
// and columns from 1.
std::string DrawnPlan::where(Pos cell) const {
    return fmt::format("{}:{}: at height {}, column {}", source,
                       lines[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.z)], lowest + cell.y,
                       cell.x + 1);
}

std::map<std::string, DrawnPlan> read_drawing(std::string_view text, const std::string& source, const Legend* legend) {
    Reader reader(source, legend);
    if (legend) {
        // The legend has a Reader with its own source, so mistakes in it are reported with its
        // name and lines. finish() isn't called on it, since it names no plan.
        Reader common(legend->source, legend);
        for (const std::string& line : split(legend->text, '\n')) common.read(line);
        reader.know(common.signs());
    }
    for (const std::string& line : split(text, '\n')) reader.read(line);
    return reader.finish();
}

}  // namespace hearthvale
