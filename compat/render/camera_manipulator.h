#pragma once
#include "board/camera_manipulator.h"
