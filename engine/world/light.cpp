#include "engine/world/light.h"

namespace hearthvale {

struct Light::Work {};

Light::Light(Map& map, const Registry& content) : map_(map), content_(content) {}
Light::~Light() = default;
void Light::node_changed(Pos) {}
void Light::box_changed(Box) {}
void Light::block_loaded(const Block&) {}
void Light::settle() {}

}  // namespace hearthvale
