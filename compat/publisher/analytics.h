#pragma once
#include "core/analytics.h"
