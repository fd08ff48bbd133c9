/*
 * Connects the parts of `BuildPlan` with the engine and with each other, registers the privilege
 * for placing without scaffolding, and sets up construction signs if the settings ask for them.
 */
#include "engine/base/settings.h"
#include "engine/play/chat.h"
#include "mods/buildplan/buildplan.h"
#include "mods/buildplan/construction_sign.h"

namespace hearthvale {

BuildPlan::BuildPlan(Engine& engine, const Farming& farming)
    : save_restore(engine.files, engine.log),
      replacements(engine.content, engine.random),
      substitutes(engine.content, replacements),
      mirrored_nodes(engine.content),
      build_chest(engine, *this),
      material_table(engine, *this),
      scaffolding(engine, *this, farming),
      warn([&engine](const std::string& text) { engine.log.warning(text); }),
      engine_(engine),
      farming_(farming),
      rest_(engine.content, "rest") {
    if (!engine.privileges.known("creative"))
        engine.privileges.add("creative", {.description = "Can place schematics directly without scaffolding",
                                           .give_to_singleplayer = false});
    if (engine.settings.at_start("enable_construction_sign", false,
                                 "Players put up buildings with construction signs.")) {
        sign_ = std::make_unique<ConstructionSign>(engine, *this);
        build_chest.add_all_files();
    }
    // Waits until packages are loaded, so that the table covers the nodes they register. The
    // callback keeps `this`, so the object has to exist when the event comes.
    engine.content.on_packages_loaded.add([this] { cid = replacements.get_cid_table(); });
}
// Defaulted here, where `ConstructionSign` is a complete type, as deleting `sign_` needs.
BuildPlan::~BuildPlan() = default;

}  // namespace hearthvale
