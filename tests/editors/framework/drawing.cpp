// Ticks, labels and pixels where numbers are extreme.

#include "editors/framework/drawing/axes.h"
#include "editors/framework/drawing/columns.h"
#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/ticks.h"
#include "editors/framework/drawing/visibleRange.h"

#include <gtest/gtest.h>

TEST(Ticks, StepsAreRound)
{
    const std::pair<double, double> cases[] = {{30, 2}, {70, 10}, {100, 10}, {1.5, 0.2},   {0.5, 0.1f},
                                               {0, 1},  {-3, 1},  {NAN, 1},  {INFINITY, 1}};
    for (const auto& [range, step] : cases) EXPECT_EQ(computeStepSize(range), step) << range;
    EXPECT_EQ(computeStepSizeForUnit(90000, DomainUnit::minutes), 12000);
}

TEST(Ticks, KeepTheirPhaseAndNeverOutnumberThePixels)
{
    EXPECT_EQ(ticksIn({-1, 7}, 0.5, 3, 100), (std::vector{0.5, 3.5, 6.5}));
    EXPECT_EQ(ticksIn({1e12, 1e12 + 1}, 0, 0.5, 100), (std::vector{1e12, 1e12 + 0.5, 1e12 + 1}));
    EXPECT_LE(ticksIn({1e18, 1e18 + 4096}, 0, 1e-3, 200).size(),
              200u); // adding the step changes nothing here
    EXPECT_LE(ticksIn({0, 1e300}, 0, 1, 200).size(), 200u);
    EXPECT_TRUE(ticksIn({0, INFINITY}, 0, 1, 200).empty());
    EXPECT_TRUE(ticksIn({0, 1}, 0, 0, 200).empty());
}

TEST(Labels, HaveNoExponentToBeCutOff)
{
    EXPECT_EQ(valueLabel(1234567, 0), "1234567");
    EXPECT_EQ(valueLabel(-1234567.25, 3), "-1234567.25");
    EXPECT_EQ(valueLabel(999999.75, 0), "999999");
    EXPECT_EQ(valueLabel(1.5e-5, 6), "0.000015");
    EXPECT_EQ(valueLabel(1.23456, 3), "1.234");
    EXPECT_EQ(formatDomainValue(3600000, DomainUnit::milliseconds), "3600000");
    EXPECT_EQ(formatDomainValue(2125, DomainUnit::seconds), "2.125");
    EXPECT_EQ(formatDomainValue(65005, DomainUnit::minutes), "1:05:005");
    EXPECT_EQ(formatDomainValue(60005, DomainUnit::minutes), "1:005");
    EXPECT_EQ(formatDomainValue(-12000, DomainUnit::minutes), "-0:12");
    EXPECT_EQ(shortestText(1234567.891).getDoubleValue(), 1234567.891);
}

TEST(Labels, TellNeighboursApart)
{
    EXPECT_EQ(valueLabel(-0.04, 0), "0");
    EXPECT_EQ(valueLabel(-0.04, 0, 0.01), "-0.04");
    EXPECT_EQ(valueLabel(100000.2, 0, 0.2), "100000.2");
    EXPECT_EQ(valueLabel(0.00042, 3, 0.0004), "0.0004");
    EXPECT_EQ(exponentLabel(-0.0004, 0.0001), "-4e-4");
    EXPECT_EQ(exponentLabel(12345678, 1e6), "1.2e7");
}

TEST(Axes, SegmentsFromFarAwayKeepTheirDirection)
{
    const Axes axes{false, 100, 100};
    AxisPoint from{50, 50}, to{1e30, 0.5e30};
    ASSERT_TRUE(axes.clip(from, to));
    EXPECT_LT(to.along, 1000);
    EXPECT_NEAR(to.across - 50, (to.along - 50) / 2, 1e-6);

    for (AxisPoint outside : {AxisPoint{-1e9, 50}, AxisPoint{NAN, 50}, AxisPoint{50, INFINITY}}) {
        from = {-500, 50};
        EXPECT_FALSE(axes.clip(from, outside));
    }
    EXPECT_GT(saturatedInt(1e300), 1000000);
    EXPECT_LT(saturatedInt(-INFINITY), -1000000);
}

TEST(ColumnBands, TheFarEdgeBelongsToTheLastBand)
{
    const ColumnBands vertical{{true, 10, 300}, 3};
    EXPECT_EQ(vertical.positionAt({0, 5}), 2);
    EXPECT_EQ(vertical.positionAt({299, 5}), 0);
    EXPECT_EQ(vertical.band(2).start, 0);
}

TEST(VisibleRange, ReachesOverBothEdges)
{
    const auto range = [](int count, ValueRange shown) {
        return getVisibleRange(count, shown, [](int i) { return 10.0 * i; });
    };
    EXPECT_EQ(range(100, {205, 245}), (FrameRange{20, 7}));
    EXPECT_EQ(range(100, {5000, 6000}), (FrameRange{99, 1}));
    EXPECT_EQ(range(1, {-5, 5}), (FrameRange{0, 1}));
    EXPECT_EQ(range(0, {0, 1}).count, 0);
}
