/*
 * Keeps a table of functions by library and name, both in lower case, each with the type it was
 * registered under. Registration and lookup share one mutex, so they may come from different
 * threads.
 */
#include "platform/system/suite_libraries.h"
#include <mutex>

namespace {
struct Export {
    TAnyFunction function;
    std::type_index signature;
};
std::mutex mutex;
std::map<QString, std::map<QString, Export>>& Libraries()  // libraries register while the program still starts
{
    // Built at the first call, so a registration from another file's static initialiser does not
    // meet an unbuilt map.
    static std::map<QString, std::map<QString, Export>> libraries;
    return libraries;
}
}

void RegisterExport(const QString& library, const QString& name, TAnyFunction function, std::type_index signature)
{
    const std::lock_guard lock(mutex);
    // A second registration under the same name replaces the first.
    Libraries()[library.toLower()].insert_or_assign(name.toLower(), Export{function, signature});
}

TAnyFunction FindExport(const QString& library, const QString& name, std::type_index signature)
{
    const std::lock_guard lock(mutex);
    const auto exports = Libraries().find(library.toLower());
    if (exports == Libraries().end())
        return nullptr;
    const auto found = exports->second.find(name.toLower());
    if (found == exports->second.end())
        return nullptr;
    // Calling a function through a wrong type is undefined, so a mismatch throws instead of
    // passing for a missing export.
    if (found->second.signature != signature)
        throw std::logic_error((library + ": " + name + " takes other arguments").toStdString());
    return found->second.function;
}

bool HasSuiteLibrary(const QString& library)
{
    const std::lock_guard lock(mutex);
    return Libraries().contains(library.toLower());
}
