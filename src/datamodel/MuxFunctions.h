#pragma once

#include "core/IIterator.h"
#include "core/IValue.h"

namespace Nexel::DataModel::Objects {

/// Makes one number of a group of values, of which there is at least one. The iterator has not been started yet.
using MuxValues = Containers::IConstIterator<Core::TIConstValue<double>>;
using MuxFunction = double (*)(MuxValues& values);

double MuxMax(MuxValues& values);
double MuxMin(MuxValues& values);
double MuxMean(MuxValues& values);
double MuxNegMax(MuxValues& values);
double MuxNegMin(MuxValues& values);
double MuxNegMean(MuxValues& values);

/// 1 when each value stands in that relation to the next one, otherwise 0.
double MuxAllLess(MuxValues& values);
double MuxAllLessOrEqual(MuxValues& values);
double MuxAllGreater(MuxValues& values);
double MuxAllGreaterOrEqual(MuxValues& values);
double MuxAllEqual(MuxValues& values);

}
