#pragma once

namespace hearthvale {

class Engine;
class FolkMind;
class Settlement;

// Chat commands that take furniture, or whole houses, away from villagers, so that others can have them.
void register_restore_area(FolkMind& folkmind);
void register_restore_plotmarkers(Engine& engine, Settlement& settlement);

}  // namespace hearthvale
