#pragma once

#include "SkinEngine/model/Forward.h"

namespace Nexel::AppEngine {

// How models see each other's objects. The target knows an object by the source model's name, a dot and the object's name;
// by the latter alone when the source has no name. Names that the filter does not hold are passed over; without a filter
// all are taken. False when a name was taken; the other objects are there all the same.

/// For two models of one thread: both share the objects, which must go from the target before the source deletes them.
bool MergeModel(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* filter);

/// For models of two threads: the target gets proxies of the source's public parameters, texts, curves, surfaces and custom
/// properties. Called on the target's thread. The source must outlive the target's objects, and its thread go on running.
bool ExposeModelObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* filter);

/// Takes the source's objects, under their own names, out of the target.
void RemoveModelObjects(ISkinModel& target, const ISkinModel& source);

}
