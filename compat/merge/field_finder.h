#pragma once
#include "pieces/field_finder.h"
