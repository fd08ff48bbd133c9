// The hammer and the shears, with which players arrange furniture.
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/map.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

constexpr int USES = 200;

using Work = std::function<void(Pos, Node, Actor)>;

// Returns a use of a tool on the clicked node. It wears the tool, even when the work has no effect. It does nothing to
// nodes that the player may not change.
ItemDef::Use working(Engine& engine, const Work& work) {
    return [&engine, work](ItemStack tool, Actor user, const Pointed& pointed) -> std::optional<ItemStack> {
        if (!pointed.is_node() || engine.rules.refuses(pointed.under, user.name())) return {};
        if (work) work(pointed.under, engine.map.get(pointed.under), user);
        engine.building.wear(tool, ItemStack::wear_of_use(USES), user, pointed.under);
        return tool;
    };
}

}  // namespace

void register_tools(Homewares& homewares) {
    Engine& engine = homewares.engine;
    const Work turn = [&engine](Pos pos, Node node, Actor user) {
        const ItemDef& def = engine.content.node(node.id);
        if (def.paramtype2 != ParamType2::facedir) return;
        const int turned = node.param2 < 3 ? node.param2 + 1 : 0;
        // Doors refuse to be turned, and beds turn both their halves themselves.
        const auto answer = def.on_rotate ? def.on_rotate(pos, node, user, ROTATE_FACE, turned) : std::nullopt;
        if (!answer) engine.map.swap(pos, Node(node.id, turned));
    };
    const Work reshape = [&homewares](Pos pos, Node node, Actor) {
        if (const std::string& other = homewares.hammered[node.id]; !other.empty()) homewares.become(pos, other);
    };

    const auto add = [&](const char* name, const char* description, const char* image, const Work& on_use) {
        ItemDef tool;
        tool.description = description;
        tool.inventory_image = image;
        tool.on_use = working(engine, on_use);
        tool.on_place = working(engine, turn);
        engine.content.register_tool(name, tool);
    };
    add("homewares:hammer", "Hammer", "hwr_hammer.png", reshape);
    add("homewares:shears", "Shears", "hwr_shears.png", {});  // hedges are trimmed by digging the one on top of them
}

}  // namespace hearthvale
