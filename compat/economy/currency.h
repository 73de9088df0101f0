#pragma once
#include "core/currency.h"
