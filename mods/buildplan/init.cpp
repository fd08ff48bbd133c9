#include "engine/play/chat.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

BuildPlan::BuildPlan(Engine& engine, const Farming& farming)
    : save_restore(engine.files, engine.log),
      replacements(engine.content, engine.random),
      substitutes(engine.content, replacements),
      mirrored_nodes(engine.content),
      warn([&engine](const std::string& text) { engine.log.warning(text); }),
      engine_(engine),
      farming_(farming) {
    if (!engine.privileges.known("creative"))
        engine.privileges.add("creative", {.description = "Can place schematics directly without scaffolding",
                                           .give_to_singleplayer = false});
    register_nodes();
    engine.content.on_packages_loaded.add([this] { cid = replacements.get_cid_table(); });
}

}  // namespace hearthvale
