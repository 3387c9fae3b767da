// All kinds of settings, for the headers in settings/ that name them and the source files that define them.
#pragma once

#include "controls/action_control.h"
#include "controls/enumerated_control.h"
#include "controls/numeric_control.h"
#include "controls/text_control.h"
