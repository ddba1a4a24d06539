// JUCE inside the application: one for all boxes, on the main thread, without a loop or a window of its own.
#pragma once

/** Starts it unless it runs. It is shut down when the application quits. */
void itavo_startJuce();

/** Delivers what components have posted to each other; false when there was nothing. */
bool itavo_deliverJuceMessages();
