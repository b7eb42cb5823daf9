#pragma once

// Declares the types of this folder, for headers that only name them.

namespace Nexel::Math {

class IFunction;
class IBinaryFunction;
class IConstant;

class CConstant;
class CConstantFunction;
class CConstantBinaryFunction;
class CAffineFunction;
class CFunctionsComposition;
class CBinaryFunctionComposition;
class CConstantComposition;
class CFunctionsCombination;
class CBinaryFunctionsCombination;
class CConstantsCombination;
class CFunctionProxy;
class CBinaryFunctionProxy;
class CJoinedFunctions;
class CSweptValues;
class CSweptCurvesFunction;

template <class T>
class TIParametrizedFunction;

}

namespace Nexel::DataModel::Objects {

class IParamPositionMapper;
class CLinearPositionMapper;
class CLogPositionMapper;

}
