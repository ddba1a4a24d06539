// The main function of every measuring program: runs the measurements, and prints each figure beside its
// baseline and their ratio.
//
// Both figures come from the same run of the same program, so their ratio depends less on the machine than
// the figures do. Times are the processor's, unless a measurement asks for real ones. Where both count items
// or bytes, the times are those of one item or byte, so a large case can be held against a small one.

#include "bench/figures.h"

#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <regex>
#include <string>
#include <vector>

namespace {

using Run = benchmark::BenchmarkReporter::Run;

std::vector<Baselines::Rule>& allRules()
{
    static std::vector<Baselines::Rule> rules;
    return rules;
}

std::vector<void (*)()> lastCalls;

std::string nameOf(const Run& run)
{
    const benchmark::BenchmarkName& name = run.run_name;
    return name.function_name + (name.args.empty() ? "" : "/" + name.args);
}

/** The name of a figure's baseline; empty for a measurement that is only a baseline itself. */
std::string baselineOf(const std::string& figure)
{
    std::smatch groups;
    for (const Baselines::Rule& rule : allRules())
        if (std::regex_match(figure, groups, std::regex(rule.figures))) {
            const std::string baseline = groups.format(rule.baseline);
            return baseline == figure ? "" : baseline;
        }
    return "";
}

/** The rate that both runs report, or null. */
const char* sharedRate(const Run& a, const Run& b)
{
    for (const char* rate : {"items_per_second", "bytes_per_second"})
        if (a.counters.contains(rate) && b.counters.contains(rate)) return rate;
    return nullptr;
}

double secondsOf(const Run& run, const char* rate)
{
    if (rate) return 1 / run.counters.at(rate).value;
    const bool isReal = run.run_name.time_type == "real_time";
    return (isReal ? run.real_accumulated_time : run.cpu_accumulated_time) / double(run.iterations);
}

void printTime(double seconds)
{
    constexpr const char* units[] = {"s", "ms", "us", "ns", "ps"};
    size_t unit = 0;
    for (; seconds < 1 && unit + 1 < std::size(units); ++unit) seconds *= 1000;
    std::printf(" %7.2f %-2s", seconds, units[unit]);
}

/** Keeps all runs to the end: a baseline may be measured after its figure. */
class RatioReporter : public benchmark::BenchmarkReporter
{
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& some) override
    {
        for (const Run& run : some) {
            if (run.error_occurred) {
                std::printf("%s failed: %s\n", nameOf(run).c_str(), run.error_message.c_str());
                failed = true;
            } else if (run.run_type == Run::RT_Iteration)
                runs.push_back(run);
        }
    }

    void Finalize() override
    {
        for (const Run& run : runs) print(run);
    }

    bool failed = false;

private:
    void print(const Run& run) const
    {
        const std::string name = nameOf(run), baselineName = baselineOf(name);
        const auto comparesWithIt = [&](const Run& other) { return baselineOf(nameOf(other)) == name; };
        if (baselineName.empty() && std::ranges::any_of(runs, comparesWithIt)) return;

        const auto baseline = std::ranges::find(runs, baselineName, nameOf);
        const char* rate = baseline == runs.end() ? nullptr : sharedRate(run, *baseline);
        const double seconds = secondsOf(run, rate);
        std::printf("%-42s", name.c_str());
        printTime(seconds);
        if (baseline == runs.end()) {
            std::puts("  (no baseline)");
            return;
        }
        std::printf(" = %6.2f x", seconds / secondsOf(*baseline, rate));
        printTime(secondsOf(*baseline, rate));
        std::printf("  %s%s\n", baselineName.c_str(),
                    !rate          ? ""
                    : *rate == 'i' ? ", per item"
                                   : ", per byte");
    }

    std::vector<Run> runs;
};

}

Baselines::Baselines(std::initializer_list<Rule> rules)
{
    allRules().insert(allRules().end(), rules);
}

bool keepFreedMemory()
{
    return mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);
}

void callAfterMeasuring(void (*function)())
{
    lastCalls.push_back(function);
}

int main(int count, char** arguments)
{
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 1;
    RatioReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    for (const auto call : lastCalls) call();
    benchmark::Shutdown();
    return reporter.failed;
}
