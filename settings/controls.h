// All kinds of settings, for the headers in settings/areas/ that name them and the source files that define them.
#pragma once

#include "settings/action_control.h"
#include "settings/enumerated_control.h"
#include "settings/numeric_control.h"
#include "settings/text_control.h"
