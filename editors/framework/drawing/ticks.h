// Where the ticks of rulers and the lines of grids fall.
//
// Never walk ticks by adding a step to a value: far from 0 the step can be less than the value's precision, and the
// walk stands still. `ticksIn` counts them instead.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <vector>

/** A round step that divides a range into 1 to 25 parts. */
double computeStepSize(double range);
/** The same for a range in milliseconds, with steps that are round in the given unit. */
double computeStepSizeForUnit(double range, DomainUnit);
/** The automatic unit grows with the stretch that is shown, and once more when its labels would be long. */
DomainUnit effectiveUnit(DomainUnit unit, ValueRange shown);
/** How many steps lie between two labels, so that each label has room: 1, 2, 4 or 6. */
int stepsPerLabel(double labelSize, double pixelsPerStep, double gap = 0);

/** The values phase + k * step within a range, ends included. Thinned out where they would be more than `most`. */
std::vector<double> ticksIn(ValueRange, double phase, double step, int most);
