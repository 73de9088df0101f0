#pragma once
#include "merge/drops.h"
