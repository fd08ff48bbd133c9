#include "engine/terrain/drawing.h"

#include <sstream>

#include "engine/base/errors.h"
#include "engine/base/text.h"

namespace hearthvale {

namespace {

struct Sign {
    std::string name = "air";
    int probability = 0;
    int param2 = 0;
};
using Signs = std::map<char, Sign>;

struct Layer {
    int probability = Schematic::ALWAYS;
    std::vector<std::string> rows;  // from +z to -z
};

std::vector<std::string> words_of(const std::string& line) {
    std::istringstream in(line);
    return {std::istream_iterator<std::string>(in), {}};
}

Schematic build(const std::vector<Layer>& layers, const Signs& signs) {
    Schematic plan;
    const auto& first = layers.front().rows;
    plan.size = {static_cast<int>(first.front().size()), static_cast<int>(layers.size()),
                 static_cast<int>(first.size())};
    for (const Layer& layer : layers) plan.layer_probability.push_back(layer.probability);
    for (std::size_t row = first.size(); row-- > 0;)
        for (const Layer& layer : layers)
            for (const char c : layer.rows[row]) {
                const Sign& sign = signs.at(c);
                const auto name = std::find(plan.names.begin(), plan.names.end(), sign.name);
                plan.cells.push_back({static_cast<std::uint16_t>(name - plan.names.begin()),
                                      static_cast<std::uint8_t>(sign.probability),
                                      static_cast<std::uint8_t>(sign.param2)});
                if (name == plan.names.end()) plan.names.push_back(sign.name);
            }
    return plan;
}

class Reader {
public:
    explicit Reader(const std::string& source) : source_(source) {}

    void read(const std::string& line) {
        ++line_;
        const auto words = words_of(line.substr(0, line.find('#')));
        if (words.empty()) return;
        if (words[0] == "plan") {
            if (words.size() == 1) fail("a plan needs a name");
            plans_.push_back({{words.begin() + 1, words.end()}, {}});
        } else if (words.size() > 1 && words[1] == "=")
            add_sign(words);
        else if (parse_int(words[0].substr(0, words[0].find('?'))))
            start_layers(words);
        else
            add_row(words);
    }

    std::map<std::string, Schematic> finish() {
        if (plans_.empty() || layers_.empty()) fail("a drawing names a plan and shows its layers");
        for (const Layer& layer : layers_)
            if (layer.rows.size() != layers_.front().rows.size()) fail("the layers differ in size");
        std::map<std::string, Schematic> built;
        for (const auto& [names, own] : plans_) {
            Signs signs = own;
            signs.insert(signs_.begin(), signs_.end());
            for (const Layer& layer : layers_)
                for (const std::string& row : layer.rows)
                    for (const char c : row)
                        if (!signs.contains(c)) fail(fmt::format("{} has no meaning for {}", names.front(), c));
            for (const std::string& name : names) built[name] = build(layers_, signs);
        }
        return built;
    }

private:
    [[noreturn]] void fail(const std::string& why) const {
        throw LoadError(fmt::format("{}:{}: {}", source_, line_, why));
    }

    // SIGN = NODE [CHANCE%] [PARAM2]
    void add_sign(const std::vector<std::string>& words) {
        Sign sign;
        if (words[0].size() != 1 || words.size() < 3) fail("a sign is one character and stands for a node");
        if (words[2] != "nothing") sign = {.name = words[2], .probability = Schematic::ALWAYS};
        for (std::size_t i = 3; i < words.size(); ++i) {
            const bool percent = words[i].ends_with('%');
            const auto number = parse_int(words[i].substr(0, words[i].size() - percent));
            if (!number || *number < 0 || *number > (percent ? 100 : 255)) fail("what is " + words[i] + "?");
            (percent ? sign.probability : sign.param2) = percent ? *number * Schematic::ALWAYS / 100 : *number;
        }
        (plans_.empty() ? signs_ : plans_.back().second)[words[0][0]] = sign;
    }

    // The heights of the layers that are drawn below, side by side.
    void start_layers(const std::vector<std::string>& heights) {
        first_ = layers_.size();
        for (const std::string& text : heights) {
            const bool maybe = text.ends_with('?');
            const auto height = parse_int(text.substr(0, text.size() - maybe));
            if (!height || (!layers_.empty() && *height != height_ + 1)) fail("a layer is missing before " + text);
            height_ = *height;
            layers_.push_back({.probability = maybe ? Schematic::ALWAYS / 2 : Schematic::ALWAYS});
        }
    }

    void add_row(const std::vector<std::string>& rows) {
        if (rows.size() != layers_.size() - first_) fail("not one row for each layer");
        for (std::size_t i = 0; i < rows.size(); ++i) {
            const auto& first = layers_.front().rows;
            if (!first.empty() && rows[i].size() != first.front().size()) fail("the rows differ in length");
            layers_[first_ + i].rows.push_back(rows[i]);
        }
    }

    const std::string& source_;
    int line_ = 0;
    Signs signs_{{'.', {}}};
    std::vector<std::pair<std::vector<std::string>, Signs>> plans_;  // names, and signs of their own
    std::vector<Layer> layers_;
    std::size_t first_ = 0;  // of the layers that are being drawn
    int height_ = 0;
};

}  // namespace

std::map<std::string, Schematic> read_drawing(std::string_view text, const std::string& source) {
    Reader reader(source);
    for (const std::string& line : split(text, '\n')) reader.read(line);
    return reader.finish();
}

}  // namespace hearthvale
