#pragma once
#include "profile/field_names.h"
