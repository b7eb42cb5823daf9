#pragma once

#include <memory>

#include "SkinEngine/model/Forward.h"

namespace Nexel::Containers {
class INamedAttributes;
}

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AppEngine {

/// Reads one file, whose root element is MODEL, into a skin model. Problems go to the log that it was made with.
class IModelFileReader {
public:
    /// What the file may call by name, to be set before anything is read.
    virtual Containers::INamedAttributes& GetVariables() = 0;

    /// Only adds the names that the file uses to the model's used names, so that their objects can be registered in between.
    virtual bool PreParse(const char* path) = 0;
    /// Builds the objects, and switches the model on.
    virtual bool Parse(const char* path) = 0;

    virtual ~IModelFileReader() = default;
};

class IModelFileReaderFactory {
public:
    /// Model and log must outlive the reader.
    virtual std::unique_ptr<IModelFileReader> Create(ISkinModel& model, Core::IMessageLog& log) = 0;
    virtual ~IModelFileReaderFactory() = default;
};

/// The skin engine registers its reader while the module loads. Without it there are no model files. Not owned.
void SetModelFileReaderFactory(IModelFileReaderFactory* factory);
IModelFileReaderFactory* GetModelFileReaderFactory();

}
