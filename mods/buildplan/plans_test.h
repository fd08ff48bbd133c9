/*
 * Gives the plan tests a started game with the packages that `BuildPlan` builds on, and helpers to
 * read a plan and its cells.
 */
#pragma once

#include "engine/base/files.h"
#include "mods/beds/beds.h"
#include "mods/bucket/bucket.h"
#include "mods/buildplan/buildplan.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"
#include "mods/farming/farming.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {

class PlansTest : public GameTest {
protected:
    // `start()` runs in the body, so all members below exist by then.
    explicit PlansTest(const Choices& settings = {}) : GameTest(settings) { start(); }

    std::optional<BuildingRecord> read(const std::string& name) {
        return buildplan.analyze_file({.scm = name, .vxp_path = "schems/"});
    }
    // Gives name and param2, such as "default:wood 3".
    static std::string cell(const BuildingRecord& record, Pos pos) {
        const Schematic::Cell& cell = record.plan.at(pos);
        return record.plan.names[cell.name] + " " + std::to_string(cell.param2);
    }

    // Members are built in this order, and later ones take references to earlier ones, so a
    // package must stay below those it uses.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Doors doors{engine, default_};
    Bucket bucket{engine};
    Farming farming{engine, stairs};
    Beds beds{engine, player_api};
    BuildPlan buildplan{engine, farming};
};

}  // namespace hearthvale
