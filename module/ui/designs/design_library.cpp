/*
 * Forwards printing to exports that are looked up by name at the call, so the program starts
 * without the libraries and a missing one raises a warning when something is printed. Template
 * arguments give the signatures, and these must match the exports.
 */
#include "module/ui/designs/design_library.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

template <class Signature> static Signature& DesignExport(const char* name)
{
    Signature* found = GetModuleDLLProc<Signature>(kDesignLibrary, name);
    if (!found)
        RaiseWarning(Msg(2848, "The library could not be loaded:") + ' ' + kDesignLibrary);
    return *found;
}

TBulkPrint::TBulkPrint() { DesignExport<void()>("TopluBasimYapiliyor")(); }
TBulkPrint::~TBulkPrint() { DesignExport<void()>("TopluBasimIptal")(); }

void TBulkPrint::Pause(const std::function<void()>& work)
{
    DesignExport<void(const std::function<void()>&)>("TopluBasimArasi")(work);
}

bool TBulkPrint::Finish(const QString& pdfFile)
{
    // The two exports differ in signature, so each is looked up with its own.
    return pdfFile.isEmpty() ? DesignExport<bool()>("TopluBasimBitti")()
                             : DesignExport<bool(const QString&)>("TopluBasimBittiPDF")(pdfFile);
}

bool PrintWithDesign(int module, const TDesignData& data, int design)
{
    // Must come first: the number holds for this thread's next document, which the following line
    // prints.
    DesignExport<void(int)>("GlobalDizaynNumarasiAktar")(design);
    return DesignExport<TDizaynBasim>("DizaynBasim")(NeededSession(), module, data);
}

bool DepoBasimCagir(const TDesignData& label)
{
    TDepoBasim* print = GetModuleDLLProc<TDepoBasim>(kDepotPrintLibrary, "DepoBasim");
    if (!print)
        RaiseWarning(kDepotPrintLibrary + " dosyası okunamadı");
    return print(NeededSession(), label);
}
