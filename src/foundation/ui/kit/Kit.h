#pragma once

// Includes the parts of the UI kit that most screens need.
#include "Buttons.h"
#include "Panels.h"
#include "Pieces.h"
#include "Words.h"
