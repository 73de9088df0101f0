#include "engine/base/later.h"

void detail::LogThrown(const std::type_info& whose, const std::exception& e) {
    LogBook::Error(ClassName(whose) + ": " + e.what());
}
