#pragma once
#include "board/area_access_controller.h"
