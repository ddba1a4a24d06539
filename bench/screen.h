// `itavo` boxes, for the measurements that paint.
#pragma once

#include "bench/patch.h"
#include "gui/box/itavoClass.h"
#include "host/src/screen.h"

inline t_object* makeItavo(const std::string& arguments)
{
    [[maybe_unused]] static const bool isSetUp = (patch(), itavo_initClass(), true);
    return makeBox("v", ("itavo " + arguments).c_str());
}
