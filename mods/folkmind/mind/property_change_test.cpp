/*
 * Sends changes to a villager as a program and checks his record afterwards. The steps share one
 * villager and build on each other, so their order counts: 3 apples are put, 1 is taken, and 2
 * remain. The status that is set to casual is also what the later, incomplete request must leave
 * alone.
 */
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/home_test.h"

namespace hearthvale {
namespace {

using PropertyChangeTest = HomeTest;

TEST_F(PropertyChangeTest, ChangesWhatHeIsTold) {
    const auto change = [&](const char* text) {
        folkmind.npc(creature).interrupt(
            {.program_name = InternalPropertyChange::NAME, .arguments = *Value::parse(std::string("return ") + text)});
        // Returned by value, so `traded` keeps this state whatever happens to the record later.
        return *FolkMind::villager(creature);
    };
    EXPECT_EQ(change(R"({property = "put_item", args = {itemstring = "default:apple 3"}})").inventory[0].count, 3);
    EXPECT_EQ(change(R"({{property = "take_item", args = {itemstring = "default:apple"}},
                         {property = "trader_status", args = {status = "casual"}}})")
                  .trader_data.trader_status,
              TraderStatus::casual);
    EXPECT_EQ(FolkMind::villager(creature)->inventory[0].count, 2);
    // Without `args` the request is read as a list, and as that has no entries, nothing changes.
    EXPECT_EQ(change(R"({property = "trader_status"})").trader_data.trader_status, TraderStatus::casual);
    change(R"({property = "flag", args = {action = "set", flag_name = "tired", flag_value = 5}})");
    change(R"({property = "flag", args = {action = "set", flag_name = "name", flag_value = "x"}})");
    EXPECT_EQ(change(R"({property = "flag", args = {action = "reset", flag_name = "tired"}})").flags.at("tired"),
              Value(0));
    EXPECT_EQ(change(R"({property = "flag", args = {action = "reset", flag_name = "name"}})").flags.at("name"),
              Value("x"));
    const Villager traded = change(R"({property = "set_trade_list", args = {items = {{name = "a:b", buy = 2}}}})");
    EXPECT_EQ(traded.trader_data.trade_list.at("a:b").max_item_buy_count, 2);
}

}  // namespace
}  // namespace hearthvale
