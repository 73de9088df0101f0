#include "engine/base/object.h"

void detail::ThrowGone(const std::type_info& what) {
    throw std::logic_error("used after it was destroyed, or never set: " + ClassName(what) + '\n' + LogBook::Stack());
}
