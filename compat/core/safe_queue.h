#pragma once
#include "ui/safe_queue.h"
