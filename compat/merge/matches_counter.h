#pragma once
#include "profile/matches_counter.h"
