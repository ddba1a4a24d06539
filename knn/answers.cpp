// Queries about the object, which it answers through its right outlet: target, weights, buffers and
// statistics.
//
// The answer to "getX" begins with "X". Each query is a row of one table. Answers are built while the mutex
// is held and sent after its release.

#include "knn/object.h"

#include <algorithm>
#include <functional>
#include <string_view>

namespace {

struct Answer
{
    std::vector<t_atom> atoms;
    bool lacksData = false; // there is no answer without data; reportError tells the reason
    bool isSent = true;

    void add(int number) { atom_setlong(&atoms.emplace_back(), number); }
    void add(float value) { atom_setfloat(&atoms.emplace_back(), value); }
};

template <Scaling Units>
float targetIn(const TavoKnn& x, int column)
{
    if (column < 0 || column >= x.data.dimension) return 0;
    return knnStatistics_fromDataUnits(x.data.columns[column], Units, x.target[column]);
}

template <Scaling Units>
void target(const TavoKnn& x, Answer& answer)
{
    for (int c = 0; c < x.data.dimension; c++) answer.add(targetIn<Units>(x, c));
}

template <Scaling Units>
void targetColumns(const TavoKnn& x, Answer& answer)
{
    for (const ChosenColumn& column : x.chosenColumns) answer.add(targetIn<Units>(x, column.place));
}

void weights(const TavoKnn& x, Answer& answer)
{
    const KnnVector weights = weightsOf(x);
    for (int c = 0; c < x.data.dimension; c++) answer.add(weights[size_t(c)]);
}

void counts(const TavoKnn& x, Answer& answer)
{
    answer.add(x.data.frameCount);
    answer.add(int(x.data.buffers.size()));
}

/** Adds the included buffers to an answer, counted from 1; 0 means all buffers. */
void included(const TavoKnn& x, Answer& answer)
{
    answer.lacksData = !x.container || x.data.buffers.empty();
    if (answer.lacksData) return;
    if (int(x.data.buffers.size()) == tavo_getNumBuffers(x.container)) return answer.add(0);
    for (const KnnDataSet::Buffer& buffer : x.data.buffers) answer.add(buffer.index + 1);
}

void excluded(const TavoKnn& x, Answer& answer)
{
    answer.lacksData = !x.container;
    if (answer.lacksData) return;
    if (x.data.buffers.empty()) return answer.add(0);
    const int numBuffers = tavo_getNumBuffers(x.container);
    for (int b = 0; b < numBuffers; b++)
        if (!std::ranges::binary_search(x.data.buffers, b, {}, &KnnDataSet::Buffer::index)) answer.add(b + 1);
}

float rangeOf(const ColumnStatistics& column)
{
    return column.max - column.min;
}

template <auto Figure>
void statistic(const TavoKnn& x, Answer& answer)
{
    answer.lacksData = x.data.frameCount < 1;
    answer.isSent = !answer.lacksData;
    for (const ColumnStatistics& column : x.data.columns) answer.add(std::invoke(Figure, column));
}

struct Question
{
    const char* message;
    void (*answer)(const TavoKnn& x, Answer& answer);
};

constexpr Question questions[] = {
    {"getweights", weights},
    {"gettarget", target<Scaling::Off>},
    {"gettargetmeanstd", target<Scaling::MeanDeviation>},
    {"gettargetminmax", target<Scaling::MinMax>},
    {"gettargetcolumns", targetColumns<Scaling::Off>},
    {"gettargetcolumnsmeanstd", targetColumns<Scaling::MeanDeviation>},
    {"gettargetcolumnsminmax", targetColumns<Scaling::MinMax>},
    {"getincluded", included},
    {"getexcluded", excluded},
    {"getnum", counts},
    {"getmin", statistic<&ColumnStatistics::min>},
    {"getmax", statistic<&ColumnStatistics::max>},
    {"getrange", statistic<rangeOf>},
    {"getmean", statistic<&ColumnStatistics::mean>},
    {"getmedian", statistic<&ColumnStatistics::median>},
    {"getstddev", statistic<&ColumnStatistics::deviation>},
};

void answerMethod(TavoKnn* x, t_symbol* selector, long, const t_atom*)
{
    const std::string_view message = selector->s_name;
    Answer answer;
    {
        std::lock_guard guard(x->mutex);
        std::ranges::find(questions, message, &Question::message)->answer(*x, answer);
    }
    if (answer.lacksData) reportError(x);
    if (!answer.isSent) return;
    const long count = std::min<long>(std::ssize(answer.atoms), MAX_LIST_ATOMS);
    outlet_anything(x->infoOutlet, gensym(message.substr(3).data()), count, answer.atoms.data());
}

}

void addAnswerMethods(t_class* c)
{
    for (const Question& question : questions)
        class_addmethod(c, asMethod(answerMethod), question.message, A_GIMME, 0);
}
