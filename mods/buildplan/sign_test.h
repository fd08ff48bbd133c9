#pragma once

#include "engine/base/describe.h"
#include "engine/base/settings.h"
#include "engine/world/node_meta.h"

namespace hearthvale {

inline const Choices WITH_SIGN{{"enable_construction_sign", "true"}};

// Returns the box of a sign's project, with the layer above the building that has room for markers.
inline Box project_box(const NodeMeta& sign) {
    Box box;
    from_value(*Value::parse(sign.text("start_pos")), box.min);
    from_value(*Value::parse(sign.text("end_pos")), box.max);
    return box;
}

}  // namespace hearthvale
