// The sibling libraries of the suite: each registers its exports at start, and callers find them by library and name.
#pragma once
#include <QString>
#include <typeindex>

using TAnyFunction = void (*)();
void RegisterExport(const QString& library, const QString& name, TAnyFunction function, std::type_index signature);
// raises when the signature is another one
TAnyFunction FindExport(const QString& library, const QString& name, std::type_index signature);
bool HasSuiteLibrary(const QString& library);

template <class Signature> void RegisterExport(const QString& library, const QString& name, Signature* function)
{
    RegisterExport(library, name, reinterpret_cast<TAnyFunction>(function), typeid(Signature));
}
// Null when the library or the export is missing. Names ignore case: GetModuleDLLProc<int(int)>("MiretDB.DLL",
// "OzelRehberCagir").
template <class Signature> Signature* GetModuleDLLProc(const QString& library, const QString& name)
{
    return reinterpret_cast<Signature*>(FindExport(library, name, typeid(Signature)));
}
