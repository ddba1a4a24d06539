// Runs JUCE inside the application: one instance for all boxes, on the main thread, without an event loop or
// a window of its own.
#pragma once

/** Starts JUCE unless it runs already. It is shut down when the application quits. */
void itavo_startJuce();

/** Delivers the messages that JUCE's components have posted to each other. Returns false if there were
    none. */
bool itavo_deliverJuceMessages();
