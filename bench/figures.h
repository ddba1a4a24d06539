// What a measuring program declares for the main function that all of them share (figures.cpp).
#pragma once

#include <benchmark/benchmark.h>

#include <initializer_list>

/** Tells with which baselines the program's figures are compared. A program has one such object. The first
    rule that fits a figure counts. */
struct Baselines
{
    struct Rule
    {
        const char* figures;  // a regular expression for the whole name, with its arguments
        const char* baseline; // a name, in which $1 stands for the expression's first group
    };

    Baselines(std::initializer_list<Rule> rules);
};

/** Tells the allocator to keep what is freed. Otherwise a large case gets new pages from the system in every
    iteration and a small one doesn't, which can cost more than the work. For the initialiser of a static. */
bool keepFreedMemory();

/** Has a function called before main ends, while everything static still exists. */
void callAfterMeasuring(void (*function)());
