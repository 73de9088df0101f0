#pragma once
#include "fields/save_items.h"
