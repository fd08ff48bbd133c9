// Traders and their shops.
#include <fmt/format.h>

#include "engine/base/facing.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/default/default.h"
#include "mods/mobs_npc/person.h"
#include "mods/screwdriver/screwdriver.h"

namespace hearthvale {
namespace {

// Limits both the draws for a stock and the wares in the form, where ten of them fill two columns
// of five.
constexpr std::size_t STOCK = 10;

}  // namespace

// clang-format off
const MobsNpc::Race MobsNpc::human{
    .names = std::vector<std::string>(9),
    .items = {
        {{"furrowkin:seed_pumpkin 1",    "default:gold_ingot 5"},  20},
        {{"furrowkin:seed_carrot 1",     "default:gold_ingot 5"},  20},
        {{"furrowkin:seed_melon 1",      "default:gold_ingot 5"},  20},
        {{"furrowkin:seed_potato 1",     "default:gold_ingot 5"},  20},
        {{"furrowkin:seed_strawberry 1", "default:gold_ingot 5"},  20},
        {{"farming:bread 5",             "default:gold_ingot 1"},  20},
        {{"farming:seed_wheat 1",        "default:gold_ingot 5"},  20},
        {{"farming:seed_cotton 1",       "default:gold_ingot 5"},  20},
        {{"default:clay 20",             "default:gold_ingot 1"},  90},
        {{"skyrig:rocket 10",            "default:gold_ingot 1"},  90},
        {{"archery:arrow 15",            "default:gold_ingot 1"},  90},
        {{"default:pick_steel 1",        "default:gold_ingot 2"},  10},
        {{"default:sword_steel 1",       "default:gold_ingot 2"},  10},
        {{"default:shovel_steel 1",      "default:gold_ingot 2"},  10},
        {{"default:pick_bronze 1",       "default:gold_ingot 2"},  10},
        {{"default:sword_bronze 1",      "default:gold_ingot 2"},  10},
        {{"default:shovel_bronze 1",     "default:gold_ingot 1"},  10},
        {{"default:pick_mese 1",         "default:gold_ingot 10"}, 10},
        {{"default:sword_mese 1",        "default:gold_ingot 10"}, 10},
        {{"default:shovel_mese 1",       "default:gold_ingot 5"},  10},
        {{"default:pick_diamond 1",      "default:gold_ingot 15"}, 10},
        {{"default:sword_diamond 1",     "default:gold_ingot 15"}, 10},
        {{"default:shovel_diamond 1",    "default:gold_ingot 10"}, 10},
        {{"default:gold_ingot 1", "kegworks:apple_juice 5"},       90},
        {{"default:gold_ingot 1", "kegworks:melon_juice 5"},       90},
        {{"default:gold_ingot 1", "kegworks:strawberry_juice 5"},  90},
        {{"default:gold_ingot 5", "furrowkin:vegetables_soup 1"},  90},
        {{"default:obsidian 5",   "default:gold_ingot 1"},         20},
    },
};
// clang-format on

void MobsNpc::register_trader() {
    Species trader{
        .name = "mobs_npc:trader",
        .description = "Trader",
        .image = "trader_egg.png",
        .addegg = true,
        .def = {.traits = {.kind = MobKind::npc,
                           .order = "stand",
                           .collisionbox = {-0.35, -1, -0.35, 0.35, 0.8, 0.35},
                           .hp_min = 20,
                           .hp_max = 20,
                           .walk_velocity = 2,
                           .run_velocity = 3,
                           .jump = false,
                           .fear_height = 3,
                           .view_range = 15,
                           .pathfinding = 1,
                           .attack_type = AttackType::dogfight,
                           .damage = 3,
                           .attack_monsters = true,
                           .attack_npcs = false},
                .mesh = "trader.b3d",
                .textures = {{"trader.png"}},
                .nametag = translate("Trader"),
                .makes_footstep_sound = true,
                .animation = {{"stand", {0, 70}}, {"walk", {170, 189}}, {"run", {170, 189}}, {"punch", {200, 219}}},
                .speed_normal = 30,
                .armor = 80,
                .follow = {"default:gold_ingot"}},
        .former_name = "mobs:trader"};
    // A click ends his fight before the shop opens. `human` matters only to a trader who still
    // lacks a name or a stock, so one who came with a trader list keeps his own.
    trader.def.on_rightclick = [this](Creature& mob, Actor player) {
        mob.attack = {};
        shop_trade(mob, player, human);
    };
    register_species(mobs_, trader);
    // A trader who is called onto a tin block becomes Tobrin with these four wares, and nothing is
    // drawn for him. Whether the goods exist is checked when the form is built and again at the
    // sale.
    add_trader_list({.block = "default:tinblock",
                     .nametag = "Tobrin",
                     .textures = {"trader.png"},
                     .item_list = {{"default:gold_lump 2", "default:gold_ingot 3"},
                                   {"default:iron_lump 2", "default:steel_ingot 2"},
                                   {"default:copper_lump 2", "default:copper_ingot 3"},
                                   {"default:tin_lump 2", "default:tin_ingot 3"}}});
}

// ---- The trader's shop

bool MobsNpc::is_for_sale(const Trade& trade) const {
    // The text may carry a count, so it is parsed first: "default:clay 20" is looked up as
    // "default:clay". Only the goods are checked, not the price.
    return engine_.content.find(ItemStack(trade.goods).name) != nullptr;
}

// Draws up to `STOCK` different wares and then lets each pass or fail by its rarity. A failed ware
// isn't replaced, so the stock may be shorter than ten and even empty.
std::vector<Trade> MobsNpc::draw_stock(const Race& race) const {
    Random& random = engine_.random;
    std::vector<Race::Ware> wares = race.items;
    // Unknown goods go before the drawing starts, so that they don't use up any of the draws.
    std::erase_if(wares, [&](const Race::Ware& ware) { return !is_for_sale(ware.trade); });
    // When there are no more wares than draws, they are taken in the order of the list. This is
    // settled before the loop, because the loop shrinks `wares`: twelve would be down to ten after
    // two draws, and the rest would no longer be picked at random.
    const bool all = wares.size() <= STOCK;
    std::vector<Trade> stock;
    for (std::size_t drawn = 0; drawn < STOCK && !wares.empty(); ++drawn) {
        const auto ware = wares.begin() + (all ? 0 : random.between(0, static_cast<int>(wares.size()) - 1));
        // The roll goes from 0 to 100 and must exceed the rarity. With 20, the rolls 21 to 100
        // pass; with 90, only 91 to 100 do.
        if (random.between(0, 100) > ware->rarity) stock.push_back(ware->trade);
        // The ware goes whether it passed or not, so it can't be drawn twice. The iterator is
        // invalid afterwards, so the trade has to be copied before this.
        wares.erase(ware);
    }
    return stock;
}

// Opens the shop for the player. Name and stock are made at the first visit and kept in the
// creature's `Person`, so later visits show the same trader. Each is tested separately, and one
// that is already set is left alone.
void MobsNpc::shop_trade(Creature& trader, Actor player, const Race& race) const {
    // The id is stored in `Person` too and may be made by this call, so it comes before the
    // reference to that data is taken.
    const std::string id = set_npc_id(trader);
    Person& person = trader.change_data<Person>();
    if (!person.game_name) {
        person.game_name = engine_.random.pick(race.names);
        trader.nametag = translate("Trader @1", {*person.game_name});
        trader.update_tag();
    }
    // A stock that came out empty counts as drawn and isn't drawn again.
    if (!person.trades) person.trades = draw_stock(race);
    engine_.chat.send(player.name(), translate("[NPC] <Trader @1> Hello, @2, have a look at my wares.",
                                               {*person.game_name, player.name()}));
    // The handler keeps the two ids instead of a reference to the creature, which may be gone or
    // have become another object when the button is pressed. `partner` looks it up again and also
    // refuses a buyer who isn't close.
    engine_.forms.show(player.name(), "mobs_npc:trade", shop_form(id, *person.game_name, *person.trades),
                       [this, who = trader.id(), id](Player& buyer, const Fields& fields) {
                           // The buttons of the second ware are named "goods#2#" and "prices#2#", followed
                           // by the trader's id.
                           const std::vector<std::string> button =
                               split(fields.empty() ? "" : fields.begin()->first, '#');
                           // "goods#2#" with the id behind it gives three parts. Other fields give
                           // a different number of parts, or another trader's id, and are ignored.
                           // The first part isn't looked at, so the price button buys just as the
                           // goods button does.
                           if (button.size() != 3 || button[2] != id) return;
                           Creature* seller = partner(who, id, buyer);
                           // Text that isn't a number becomes 0, which is refused below along with
                           // negative numbers.
                           const int number = parse_int(button[1]).value_or(0);
                           if (seller == nullptr || number < 1) return;
                           // The ware comes from the stock that the trader has now, so nothing
                           // about goods or price is taken from the submitted field but the ware's
                           // number.
                           const std::optional<std::vector<Trade>>& trades = seller->data<Person>()->trades;
                           // Numbers in the form start at 1 and the vector at 0. With four wares,
                           // 4 is the last number accepted.
                           if (trades && static_cast<std::size_t>(number) <= trades->size())
                               buy(buyer, (*trades)[static_cast<std::size_t>(number) - 1]);
                       });
}

std::string MobsNpc::shop_form(const std::string& id, const std::string& name, const std::vector<Trade>& trades) const {
    std::string form = "size[8,10]label[0.2,0;" + escape_form(translate("Trader @1's stock:", {name})) + "]";
    for (std::size_t i = 0; i < std::min(trades.size(), STOCK); ++i) {
        // A ware that can't be sold leaves its place empty. The others keep their numbers, which
        // must match their places in the stored stock.
        if (!is_for_sale(trades[i])) continue;
        // The wares run down a column of five, and the next column starts four units to the right.
        // For i = 7 the price is at x = 4, the arrow at 5 and the goods at 6, all at y = 2.7, and
        // the buttons carry the number 8.
        form += fmt::format(
            "item_image_button[{0},{1};1,1;{2};prices#{4}#{5};]image[{6},{1};1,1;gui_arrow_blank.png]"
            "item_image_button[{7},{1};1,1;{3};goods#{4}#{5};]",
            i / 5 * 4, i % 5 + 0.7, trades[i].price, trades[i].goods, i + 1, id, i / 5 * 4 + 1, i / 5 * 4 + 2);
    }
    return form + default_.player_slots(5.85, 3);
}

void MobsNpc::buy(Player& player, const Trade& trade) const {
    Inventory& inventory = *player.inventory();
    const ItemStack price = trade.price;
    // Everything is checked before anything is taken, so a refused purchase leaves the inventory
    // as it was. A ware without a price isn't given away.
    if (!is_for_sale(trade) || price.empty() || !inventory.contains("main", price)) return;
    // The price goes first, so the slot that it may free is there for the goods.
    inventory.remove("main", price);
    const Vec look = player.look();
    // Adding the goods returns what didn't fit, and that is dropped in front of the player. The
    // height of his look is left out, so looking up or down doesn't move the drop.
    engine_.objects.drop(player.position() + Vec{look.x, 0, look.z}, inventory.add("main", trade.goods));
}

// ---- The trader block

void MobsNpc::register_trader_block() {
    ItemDef block;
    block.description = translate("Place this and punch to spawn Trader");
    block.tiles = std::vector<Tile>(5, "default_stone.png");
    // The sixth face has the icon. At facing 0 it is also the side where the trader is tried
    // first.
    block.tiles.emplace_back("default_stone.png^mobs_npc_shop_icon.png");
    block.groups = {{"cracky", 3}};
    block.paramtype = ParamType::light;
    // The facing is kept in `param2`, from which `call_trader` learns the side.
    block.paramtype2 = ParamType2::facedir;
    block.on_punch = [this](Pos pos, Node node, Actor, const Pointed&) { call_trader(pos, node.param2); };
    block.on_rotate = Screwdriver::rotate_simple;
    block.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    engine_.content.register_node("mobs:trader_block", block);
}

void MobsNpc::call_trader(Pos block, int facing) const {
    // Higher values mean that the block is tipped over, so its front is no longer one of the four
    // upright sides. The remainder below would otherwise take 4 for 0.
    if (facing > 3) return;
    // The trader appears in front of the block, or on the next side where he has room.
    const auto side = [&](int turns) { return block - facing_to_dir((facing + turns) % 4); };
    const auto has_room = [&](int turns) { return mobs_.can_spawn(side(turns), "mobs_npc:trader").has_value(); };
    // With facing 3, the sides are tried in the order 3, 0, 1, 2. Reaching 4 means that none has
    // room.
    int turns = 0;
    while (turns < 4 && !has_room(turns)) ++turns;
    const Pos front = side(turns);
    // Somebody standing close to the chosen side stops the call, and no further side is tried.
    // Repeated punches therefore don't pile up traders in one place.
    if (turns == 4 || !engine_.objects.within(front, 1).empty()) return;
    // His collision box reaches 1 below his position, so half a node above the centre puts his
    // feet on the bottom of the node.
    Creature* trader = Mobs::creature(engine_.objects.add("mobs_npc:trader", Vec(front) + Vec{0, 0.5, 0}));
    if (trader == nullptr) return;
    const std::string& ground = engine_.map.name(front.below());
    // If several lists name the same block, the one added first applies.
    const auto list = std::find_if(trader_lists_.begin(), trader_lists_.end(),
                                   [&](const TraderList& candidate) { return candidate.block == ground; });
    if (list != trader_lists_.end()) {
        // With both fields set before the first click, `shop_trade` neither draws nor renames.
        // Without a matching list he stays a plain trader until somebody clicks him.
        Person& person = trader->change_data<Person>();
        person.trades = list->item_list;
        person.game_name = trader->nametag = list->nametag;
        trader->base_texture = list->textures;
        // Comes last, since it has to show the texture and the name tag set above.
        trader->update_look();
    }
    engine_.feed.play({"default_place_node_hard"}, {.at = block, .distance = 5, .pitch = 2});
}

}  // namespace hearthvale
