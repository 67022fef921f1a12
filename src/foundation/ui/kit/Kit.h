#pragma once

// What all screens are made of.
#include "Buttons.h"
#include "Panels.h"
#include "Pieces.h"
#include "Words.h"
