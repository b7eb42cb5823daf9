#include "datamodel/MuxFunctions.h"

#include <algorithm>
#include <functional>

namespace Nexel::DataModel::Objects {

namespace {

template <class Fold>
double FoldValues(MuxValues& values, Fold fold) {
    values.First();
    if (values.IsEnd())
        return 0.0;
    double result = values.Get()->GetValue();
    for (values.Next(); !values.IsEnd(); values.Next())
        result = fold(result, values.Get()->GetValue());
    return result;
}

template <class Relation>
double AllInOrder(MuxValues& values, Relation relation) {
    values.First();
    if (values.IsEnd())
        return 1.0;
    double previous = values.Get()->GetValue();
    for (values.Next(); !values.IsEnd(); values.Next()) {
        const double value = values.Get()->GetValue();
        if (!relation(previous, value))
            return 0.0;
        previous = value;
    }
    return 1.0;
}

}

double MuxMax(MuxValues& values) {
    return FoldValues(values, [](double a, double b) { return std::max(a, b); });
}

double MuxMin(MuxValues& values) {
    return FoldValues(values, [](double a, double b) { return std::min(a, b); });
}

double MuxMean(MuxValues& values) {
    int count = 0;
    const double sum = FoldValues(values, [&](double a, double b) { return ++count, a + b; });
    return sum / (count + 1);
}

double MuxNegMax(MuxValues& values) {
    return -MuxMax(values);
}
double MuxNegMin(MuxValues& values) {
    return -MuxMin(values);
}
double MuxNegMean(MuxValues& values) {
    return -MuxMean(values);
}

double MuxAllLess(MuxValues& values) {
    return AllInOrder(values, std::less<>());
}
double MuxAllLessOrEqual(MuxValues& values) {
    return AllInOrder(values, std::less_equal<>());
}
double MuxAllGreater(MuxValues& values) {
    return AllInOrder(values, std::greater<>());
}
double MuxAllGreaterOrEqual(MuxValues& values) {
    return AllInOrder(values, std::greater_equal<>());
}
double MuxAllEqual(MuxValues& values) {
    return AllInOrder(values, std::equal_to<>());
}

}
