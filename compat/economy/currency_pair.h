#pragma once
#include "core/currency_pair.h"
