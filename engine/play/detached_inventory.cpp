#include "engine/play/forms.h"
