// Tests who may change what in a village, and how players buy plots.
#include "engine/base/settings.h"
#include "engine/objects/dropped_item.h"
#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"
#include "mods/townweave/townweave_test.h"

namespace hearthvale {
namespace {

// A village on level stone with four plots, a few steps apart: two houses, a field and a common.
struct ProtectionTest : testing::Test {
    // Plot numbers count from 1, in the order in which the constructor adds the plots, so these
    // names and its list of plans must stay in step.
    enum Plots { HOUSE = 1, NEXT_DOOR, FIELD, COMMON };

    // The village is stored before the engine starts and the land around the origin emerges. Only
    // after that does alice join and is the setting turned on.
    ProtectionTest() {
        Village village;
        village.vs = 20;
        village.vh = GROUND;
        village.name = "Ham";
        village.village_type = "medieval";
        for (const auto& [plan, typ] : {std::pair{"medieval_hut", "hut"},
                                        {"medieval_cottage", "house"},
                                        {"medieval_garden", "field"},
                                        {"pasture", "allmende"}})
            for (auto& [number, building] : land.buildplan.buildings) {
                // Each plan is looked up by its name, since the number under which it is
                // registered may differ. Its type is then overwritten, so that the tests don't
                // depend on the type given in the building's own data.
                if (building.entry.scm != plan) continue;
                building.entry.typ = typ;
                VillagePlot plot;
                // The number of plots added so far spaces them out: z begins at -20, -8, 4 and 16.
                // With a size of 8, that leaves 4 free nodes between neighbours.
                plot.pos = {-20, GROUND, 12 * static_cast<int>(village.to_add_data.bpos.size()) - 20};
                plot.btype = number;
                plot.bsizex = plot.bsizez = 8;
                plot.o = 2;
                village.to_add_data.bpos.push_back(plot);
            }
        id = townweave.villages.add(village).id();
        land.engine.start();
        land.emerge(0, 0);
        alice = join("alice");
        protect(true);
        // The answers are thrown away, as only the side effect of asking counts. The tests open
        // forms at the markers, so these have to stand before a test begins.
        for (int nr = HOUSE; nr <= COMMON; ++nr) may_change("", middle(nr));  // places the markers
    }

    void protect(bool enabled) { land.engine.settings.set("enable_village_protection", enabled ? "true" : "false"); }
    Player* join(const std::string& name) {
        Player* player = land.engine.players.join(name);
        player->set_position({0, GROUND + 0.5, 0});
        return player;
    }
    // Looks the plot up anew at each call, so a test sees what the last form has stored.
    const VillagePlot& plot(int nr) const { return *townweave.villages.find(id)->plot(nr); }
    // For HOUSE this is (-16, 9, -16): half of the 8 nodes in from the corner, and one above the
    // ground.
    Pos middle(int nr) const { return plot(nr).pos + Pos{4, 1, 4}; }
    Pos marker(int nr) const { return get_pos_in_front_of_house(plot(nr)).pos; }
    bool may_change(const std::string& player, Pos pos) const { return !land.engine.rules.is_protected(pos, player); }
    // Sends fields from the form of a plot's marker. Returns the text of the form that is open then.
    std::string send(Player& player, int nr, const Fields& fields) {
        // The form has to be shown first, as the fields answer the form that is open. A press of a
        // button therefore starts from the marker's form each time, never from a page that an
        // earlier call left open.
        townweave.plot_marker.plotmarker_formspec(marker(nr), {}, player);
        land.engine.forms.submit(player, fields);
        // No form may be open after the answer. The text is then empty, and a check for some words
        // in it fails instead of reading through a null pointer.
        const Forms::Open* form = land.engine.forms.open(player.name());
        return form == nullptr ? "" : form->text;
    }
    bool says(const std::string& form, const char* text) const { return form.find(text) != std::string::npos; }

    static constexpr int GROUND = 8;
    // The plots cover x from -20 to -13, so x 0 lies in the village but on none of them.
    static constexpr Pos BETWEEN{0, GROUND + 1, 0};
    // Must stay above `land`: members are built in this order and destroyed in reverse, so the
    // folder outlives the land that uses its path.
    const TemporaryFolder folder;
    Land land{folder.path, 1, "bare"};
    TownWeave& townweave = land.townweave;
    std::string id;
    Player* alice;
};

}  // namespace

// Follows one plot from its sale to its abandonment. After each step the same five places are
// compared, because a change on one plot also decides who may build between the plots.
TEST_F(ProtectionTest, BelongsToWhoLivesThere) {
    Inventory& items = *alice->inventory();
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"buy", "Buy plot"}}), "not able to pay"));
    items.set("main", 3, "default:copper_ingot 1");
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"buy", "Buy plot"}}), "You have bought this plot"));
    EXPECT_TRUE(items.empty("main"));
    // She has no ingot left by now, so this answer also shows that owning a plot is checked before
    // the price.
    EXPECT_TRUE(says(send(*alice, NEXT_DOOR, {{"buy", "Buy plot"}}), "already have a plot"));
    Player* bob = join("bob");
    EXPECT_TRUE(says(send(*bob, HOUSE, {{"buy", "Buy plot"}}), "alice owns this plot."));
    EXPECT_EQ(land.engine.map.meta(marker(HOUSE)).text("infotext"), "Plot No. 1 with medieval_hut (owned by alice)");

    // The values stand for the places in the order of the list below: house, next door, field,
    // common, and between the plots. There may be at most five.
    const auto expect = [&](const std::string& player, const std::vector<bool>& may) {
        const Pos places[] = {middle(HOUSE), middle(NEXT_DOOR), middle(FIELD), middle(COMMON), BETWEEN};
        for (std::size_t i = 0; i < may.size(); ++i)
            EXPECT_EQ(may_change(player, places[i]), may[i]) << player << " at " << position_text(places[i]);
    };
    // Alice may build between the plots only because she owns a house. The common is open to bob
    // as well.
    expect("alice", {true, false, false, true, true});
    expect("bob", {false, false, false, true, false});
    expect("", {false, false, false, true, false});

    // The text holds one name per line. Carriage returns, the blank line and the spaces around bob
    // are dropped, and carl is accepted though he never joined.
    send(*alice, HOUSE, {{"savetrustees", "Save"}, {"ownerplayers", "carl\r\n\n bob \n"}});
    EXPECT_EQ(plot(HOUSE).can_edit, (std::vector<std::string>{"carl", "bob"}));
    expect("bob", {true, false, false, true, true});
    // Saving replaces the whole list, so leaving bob out takes away both the house and the land
    // between.
    send(*alice, HOUSE, {{"savetrustees", "Save"}, {"ownerplayers", "carl"}});
    expect("bob", {false, false, false, true, false});

    // Alice gets back what the plot costs at that time. Her inventory is full, so the items are dropped at her feet.
    items.set_list("main", Inventory::List(32, "default:dirt 99"));
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"abandon", "Abandon plot"}, {"quit", "true"}}), "You have abandoned"));
    const auto around = land.engine.objects.all();
    EXPECT_TRUE(std::any_of(around.begin(), around.end(), [](const Object* object) {
        // The list holds objects of other kinds too, for which the cast gives null.
        const auto* item = dynamic_cast<const DroppedItem*>(object);
        return item != nullptr && item->item() == ItemStack("default:copper_ingot");
    }));
    expect("alice", {false, false, false, true, false});
    EXPECT_TRUE(plot(HOUSE).owner.empty() && plot(HOUSE).can_edit.empty());
    // Carl was still trusted when the plot was given up. His right must end with alice's, or he
    // could build on the next owner's plot.
    expect("carl", {false, false, false, true, false});

    land.engine.privileges.grant("bob", "protection_bypass");
    expect("bob", {true, true, true, true, true});
    protect(false);
    expect("alice", {true, true, true, true, true});

    // Without protection, plots aren't for sale, but the form still tells about them.
    items.set_list("main", {ItemStack("default:gold_ingot 99"), ItemStack("default:copper_ingot 99")});
    // She carries plenty of both ingots here, so the refusal can't come from the price.
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"buy", "Buy plot"}}), "enable_village_protection"));
    EXPECT_TRUE(plot(HOUSE).owner.empty());
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"info", "Info"}}), "- the village community -"));
    EXPECT_TRUE(says(send(*alice, HOUSE, {{"inhabitants", "Who lives here"}}), "Back to plotlist"));
    // Submitted directly, because `send` would open the marker's form again and leave the page
    // whose button is tested.
    land.engine.forms.submit(*alice, {{"back_to_plotlist", "Back"}});
    EXPECT_TRUE(says(land.engine.forms.open("alice")->text, "Type of building"));

    protect(true);
    EXPECT_TRUE(says(send(*alice, NEXT_DOOR, {{"buy", "Buy plot"}}), "You have bought")) << "she has no other any more";
}

// A building isn't reset or removed while players would lose something by that.
TEST_F(ProtectionTest, BuildingsStayWhilePlayersKeepSomethingThere) {
    // The privilege lets her through the protection, even where the plot is bob's, so the answers
    // below depend on what stands on the plot.
    land.engine.privileges.grant("alice", "protection_bypass");
    VillagePlot& house = *townweave.villages.change(id)->plot(HOUSE);
    // The plot takes the size of its plan in place of the 8 by 8 from the constructor. The place
    // of the marker is worked out from the plot, so the marker is asked for again below.
    const Pos size = land.buildplan.buildings.at(house.btype).plan.size;
    house.bsizex = size.x;
    house.bsizez = size.z;
    const Pos pos = house.pos + Pos{1, 2, 1};
    may_change("", pos);  // places the marker
    // `node` is put into the building with `owner` and the item `kept` in it, on a plot of
    // `owner_of_plot`. `refusal` is a piece of the expected answer, or NONE when the button works.
    struct Case {
        const char *node, *owner, *kept, *owner_of_plot, *refusal;
    };
    // The loop compares `node` with WELL and `refusal` with NONE as pointers, not as text. A case
    // has to use these constants, since an equal literal needn't have the same address.
    constexpr const char *CHEST = "default:chest", *LOCKED = "default:chest_locked", *WELL = "cottages:water_gen",
                         *OTHERS = "belongs to bob.", *FILLED = "Take it out first.", *NONE = "has been";
    // Another player's locked chest blocks even when empty, and alice's own only while filled. The
    // content of an open chest counts only on a plot that has an owner. An owner noted at a
    // support doesn't count.
    for (const auto& [node, owner, kept, owner_of_plot, refusal] : {Case{LOCKED, "bob", "", "", OTHERS},
                                                                    {LOCKED, "alice", "default:dirt", "", FILLED},
                                                                    {LOCKED, "alice", "", "", NONE},
                                                                    {WELL, "alice", "bucket:bucket_empty", "", FILLED},
                                                                    {CHEST, "", "default:dirt", "", NONE},
                                                                    {CHEST, "", "default:dirt", "bob", FILLED},
                                                                    {CHEST, "", "default:dirt", "alice", FILLED},
                                                                    {CHEST, "", "", "bob", NONE},
                                                                    {"buildplan:support_setup", "bob", "", "", NONE}})
        for (const char* button : {"remove_building", "reset_building"}) {
            SCOPED_TRACE(std::string(button) + " with " + node + " of " + owner + " on a plot of " + owner_of_plot);
            house.owner = owner_of_plot;
            // Set anew in each round, because a button that worked in the round before has removed
            // the node.
            land.engine.map.set(pos, land.engine.content.id(node));
            NodeMeta& meta = land.engine.map.meta(pos);
            meta.set("owner", owner);
            // The well keeps its bucket as a text field of the node, the chests keep their item in
            // an inventory.
            if (node == WELL)
                meta.set("bucket", kept);
            else
                meta.inventory().set("main", 1, kept);
            const std::string page = send(*alice, HOUSE, {{button, "x"}});
            EXPECT_TRUE(says(page, refusal)) << page;
            // A refusal must leave the node standing, and both buttons must clear it away when
            // they work.
            EXPECT_EQ(land.engine.map.name(pos) == node, refusal != NONE);
        }
}

TEST_F(ProtectionTest, ReachesSoFar) {
    Map& map = land.engine.map;
    const auto at = [&](int height) { return Pos{0, GROUND + height, 0}; };
    // With the ground at 8, the protection covers y from -1 to 47, and -2 and 48 are free again.
    for (const auto& [height, free] : {std::pair{39, false}, {40, true}, {-9, false}, {-10, true}})
        EXPECT_EQ(may_change("alice", at(height)), free) << height;
    EXPECT_TRUE(may_change("alice", {60, GROUND + 1, 0}));
    // Everybody may dig leaves and snow, but nobody may build in their place.
    for (const auto& [node, free] :
         {std::pair{"default:leaves", true}, {"default:snow", true}, {"default:tree", false}}) {
        map.set(BETWEEN, land.engine.content.id(node));
        EXPECT_FALSE(may_change("alice", BETWEEN)) << node;
        // Digging is decided apart from `is_protected`, which has just refused the same place.
        EXPECT_EQ(land.engine.building.dig(BETWEEN), free) << node;
    }
}

TEST_F(ProtectionTest, MarkersComeBackWhereNothingElseStands) {
    Map& map = land.engine.map;
    const Pos pos = marker(HOUSE);
    EXPECT_EQ(map.name(pos), "townweave:plotmarker");
    EXPECT_EQ(map.meta(pos).integer("plot_nr"), HOUSE);
    // The second name is the node expected afterwards. Air and grass give way to the marker, and
    // the empty entry means that the chest has to stay.
    for (const auto& [node, then] : {std::pair{"air", "townweave:plotmarker"},
                                     {"default:grass_1", "townweave:plotmarker"},
                                     {"default:chest", ""}}) {
        map.set(pos, land.engine.content.id(node));
        // Asks about the middle of the plot, not about the marker's place. Alice isn't allowed to
        // build there, yet the marker comes back.
        may_change("alice", middle(HOUSE));
        EXPECT_EQ(map.name(pos), *then == '\0' ? node : then);
    }
}

TEST_F(ProtectionTest, NobodyBuysARoad) {
    VillagePlot road;
    road.btype = Plot::ROAD;
    // The road becomes the fifth plot, hence COMMON + 1 below.
    townweave.villages.change(id)->to_add_data.bpos.push_back(road);
    land.engine.map.set(BETWEEN, land.engine.content.id("townweave:plotmarker"));
    NodeMeta& meta = land.engine.map.meta(BETWEEN);
    meta.set("village_id", id);
    meta.set("plot_nr", COMMON + 1);
    // Clears away earlier events, so that the last one below comes from the form.
    land.engine.feed.take();
    townweave.plot_marker.plotmarker_formspec(BETWEEN, {}, *alice);
    EXPECT_EQ(std::get<ChatEvent>(land.engine.feed.take().back()).text, "Error. Unknown building. btype: road");
}

}  // namespace hearthvale
