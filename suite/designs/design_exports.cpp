// What the library offers, and where its pages go.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/print_preview.h"
#include "module/ui/reports/result/print_log.h"
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/printer.h"
#include "suite/designs/design.h"
#include "suite/designs/design_store.h"
#include <QScopeGuard>

namespace {
// A value of -1 means that nothing was wished. The exported setters fill it before a print, and
// the next document takes it.
struct Wishes {  // for one document
    int design = -1, printer = -1;
    QString plate;
};

struct ChosenDesign {
    TStoredDesign stored;
    std::optional<TDesign> read{};  // apart from the choice: a broken design is not asked for again
};

struct PrintRun {  // one document, or those of a bulk print
    QString title;
    TPages pages;
    std::vector<TPrintLogEntry> log;
    int printer = -1;
    std::map<int, std::optional<ChosenDesign>> designs;  // by module; none: the user gave up
};

// Both are kept per thread, so the setters, the print and the end of a bulk print must be called
// on the same thread.
thread_local Wishes nextWishes;
// While it holds a run, DizaynBasim only collects pages; without one, each document is delivered
// at once.
thread_local std::optional<PrintRun> bulkRun;

// A wished number is read directly; otherwise ChooseDesign picks or asks. None means that the user
// gave up.
std::optional<ChosenDesign> DesignFor(int module, int wished)
{
    const auto stored = wished > 0 ? DesignByNumber(wished) : ChooseDesign(module);
    return stored ? std::optional(ChosenDesign{*stored}) : std::nullopt;
}

bool AddToRun(PrintRun& run, int module, const TDesignData& data)
{
    // Taken and emptied before anything can raise, so that a wish never reaches a second document.
    const Wishes wishes = std::exchange(nextWishes, {});
    auto known = run.designs.find(module);
    // The choice holds for the whole run. With design 7 known, a wish for 9 replaces it, and later
    // documents without a wish use 9 too. If the user gave up, the module is not asked about again
    // unless a design is wished.
    if (known == run.designs.end()
        || (wishes.design > 0 && (!known->second || known->second->stored.Number != wishes.design)))
        known = run.designs.insert_or_assign(module, DesignFor(module, wishes.design)).first;
    if (!known->second)
        return false;
    auto& [stored, design] = *known->second;
    // Read once for the run. If the text has a fault this stays empty, and the next document
    // raises it again without a new question.
    if (!design)
        design = ReadDesign(stored.Name, stored.Text);
    TPages pages = LayOut(*design, data, {{"Plaka", wishes.plate}});
    // A document without a key is printed but leaves no entry in the log.
    if (!data.LogKey.isEmpty())
        run.log.push_back(
            {.key = data.LogKey, .designType = module, .designNo = stored.Number, .pages = int(pages.size())});
    // A run with one document bears its title; once there are pages from an earlier one, the
    // general title takes over.
    run.title = run.pages.empty() ? data.Title : Msg(26003, "Bulk print");
    // A missing wish is -1 and so never wins over a printer already wished: 2 and then -1 stays 2.
    // Of several wishes the highest index counts.
    run.printer = std::max(run.printer, wishes.printer);
    std::ranges::move(pages, std::back_inserter(run.pages));
    return true;
}

void LogAsPrinted(const std::vector<TPrintLogEntry>& log, const QString& printer)
{
    // All entries of a run are written together or, if one fails, not at all.
    db::Transaction transaction(Database());
    for (TPrintLogEntry entry : log) {
        entry.printer = printer;
        WriteDznBasimLog(entry);
    }
    transaction.commit();
}

// False: the user has only looked.
bool Deliver(PrintRun run, const QString& file = {})
{
    if (run.pages.empty())
        return false;
    // The preview opens only when neither a file nor a printer was wished and a preview can be
    // shown; otherwise the pages are printed without a question.
    if (file.isEmpty() && run.printer < 0 && CanShowPrintPreview()) {
        bool printed = false;
        ShowPrintPreview({.Caption = run.title,
            .Pages = std::move(run.pages),
            .FileName = ReplaceFileNameChars(run.title),
            .OnPrinted = [&](const QString& printer) {
                // Runs when the preview reports a print, so that looking alone writes no log. Only
                // the pages were moved out of the run; its log is still here.
                printed = true;
                LogAsPrinted(run.log, printer);
            }});
        return printed;
    }
    TPrintDialog wish(nullptr);
    wish.FileName = file;
    // An index beyond the known printers is passed on as its number in text.
    if (run.printer >= 0)
        wish.Printer = PrinterNames().value(run.printer, QString::number(run.printer));
    PrintPages(run.pages, wish, run.title);
    // Logged after printing: if PrintPages raises, the documents do not count as printed.
    LogAsPrinted(run.log, file.isEmpty() ? wish.Printer : "PDF");
    return true;
}

// The answer tells whether there was a design, not whether paper came out: it is true even if the
// user closed the preview without printing.
bool DizaynBasim(TBasisClass&, int module, const TDesignData& data)
{
    if (bulkRun)
        return AddToRun(*bulkRun, module, data);
    PrintRun run;
    const bool chosen = AddToRun(run, module, data);
    Deliver(std::move(run));
    return chosen;
}

bool TopluBasimBittiPDF(const QString& file)
{
    // The run is taken out first, so that the bulk print is over even if its delivery raises.
    // Without an open run the answer is false.
    std::optional<PrintRun> run = std::exchange(bulkRun, {});
    return run && Deliver(std::move(*run), file);
}

void TopluBasimArasi(const std::function<void()>& work)
{
    // Sets the open run aside so that documents printed by the work are delivered at once. The
    // guard puts it back also after an exception, and replaces any run that the work left open.
    std::optional<PrintRun> waiting = std::exchange(bulkRun, {});
    const auto resumed = qScopeGuard([&] { bulkRun = std::move(waiting); });
    work();
}

// Streams and mails are no prints: they are not logged, so that they lock no document.
QString DizaynBasimWithStream(TBasisClass&, int module, const TDesignData& data)
{
    // A run of its own, so that the pages do not get into an open bulk print.
    PrintRun run;
    AddToRun(run, module, data);
    QStringList texts;
    for (const TPage& page : run.pages)
        texts += page.PlainText();
    return texts.join('\f');
}

QString DizaynBasimWithStreamPDF(TBasisClass&, int module, const TDesignData& data, const QString& file)
{
    PrintRun run;
    // The user gave up the choice: no file is written, and the empty name says so.
    if (!AddToRun(run, module, data))
        return {};
    WritePdf(run.pages, file, data.Title);
    return file;
}

QString EPostaBasimWithPDF(TBasisClass& session, int module, const TDesignData& data, int design, const QString& folder)
{
    // The design travels as a wish, which AddToRun takes up; a number that is not above 0 lets it
    // choose. The new GUID keeps files of several mails in one folder apart.
    nextWishes.design = design;
    return DizaynBasimWithStreamPDF(session, module, data, AddTrailingBackslash(folder) + NewGuidText() + ".pdf");
}

QString EPostaBasim(TBasisClass&, int, const TDesignData& data, int design)
{
    // This way does not pass through AddToRun, so wishes left from before are dropped here, or the
    // next document would get them.
    nextWishes = {};
    const TStoredDesign stored = DesignByNumber(design);
    return FillHtmlDesign(stored.Name, stored.Text, data);
}

// E-documents are made in bulk: nobody is asked.
void GetDizaynSahaValues(
    TBasisClass&, int module, const TDesignData& data, bool customerDesign, const QString& name, QString& values)
{
    const int wished = std::exchange(nextWishes, {}).design;
    // The customer's named design comes first, then the wished number, then the usual one. A name
    // or number that is not found raises; a missing usual design just gives empty values.
    const auto stored = customerDesign && !name.isEmpty() ? DesignByName(module, name)
        : wished > 0                                      ? DesignByNumber(wished)
                                                          : UsualDesign(module);
    values = stored ? EDocumentValues(ReadDesign(stored->Name, stored->Text), data) : QString();
}

void GetDizaynSahaValuesApi(TBasisClass& session, int module, const TDesignData& data, QString& values)
{
    GetDizaynSahaValues(session, module, data, false, {}, values);
}

TDesignData RiskLabel(const QString& stock)
{
    // The left joins keep the row of a stock that has no further record or no risk group.
    const CachedRows card(
        Database().run("Select STOK_ADI, UYARI_MESAJI From STSABIT S Left Join STSABITEK E On E.STOK_KODU = S.STOK_KODU"
                       " Left Join RISKLIMALZEMEGRUBU R On R.GRUP_KODU = E.RISKLIMALKODU Where S.STOK_KODU = $1",
            {stock.toStdString()}));
    TDesignData data{.Title = stock,
        .Values = {{"Kod", stock}, {"Ad", card.Text("STOK_ADI")}, {"Uyari", card.Text("UYARI_MESAJI")}}};
    AddCompanyFields(data.Values, NeededSession().Branch());
    return data;
}

void RiskliMalzemeBasim(TBasisClass& session, int module, const QString& stock, const QString& design, QString& result)
{
    // Read before the wish is set, so that a failure here leaves no wish behind for the next
    // document.
    const TDesignData data = RiskLabel(stock);
    nextWishes.design = design.isEmpty() ? -1 : DesignByName(module, design).Number;
    // The stock code comes back as the sign of success, an empty text if no design was chosen.
    result = DizaynBasim(session, module, data) ? stock : QString();
}

std::optional<TDesignData> RiskLabelOfSomeStock(int)
{
    // Min gives a row even for an empty table, so it is the empty code that shows that there is no
    // stock.
    const CachedRows card(Database().run("Select Min(STOK_KODU) KOD From STSABIT"));
    return card.Text("KOD").isEmpty() ? std::nullopt : std::optional(RiskLabel(card.Text("KOD")));
}
const TDesignKinds riskDesignKinds{{109, 26084, RiskLabelOfSomeStock}};

bool DepoBasim(TBasisClass& session, const TDesignData& label)
{
    // Drops a design wished earlier, which may not be a label; a wished printer stays.
    nextWishes.design = -1;
    return DizaynBasim(session, kLabelDesigns, label);
}

// With the signature named by the caller, a function that does not match it fails to compile. It
// also lets a lambda without captures turn into a function pointer.
template <class Signature> void Offer(const char* name, Signature* function)
{
    RegisterExport(kDesignLibrary, name, function);
}

// Runs when the library is loaded, as the initial value of a constant that nobody reads.
[[maybe_unused]] const bool designsRegistered = [] {
    Offer<TDizaynBasim>("DizaynBasim", DizaynBasim);
    Offer<TDizaynBasimWithStream>("DizaynBasimWithStream", DizaynBasimWithStream);
    Offer<TDizaynBasimWithStreamPDF>("DizaynBasimWithStreamPDF", DizaynBasimWithStreamPDF);
    Offer<TEPostaBasim>("EPostaBasim", EPostaBasim);
    Offer<TEPostaBasimWithPDF>("EPostaBasimWithPDF", EPostaBasimWithPDF);
    // Opens a bulk print and drops one still open. DizaynBasim then collects, until
    // TopluBasimBitti or TopluBasimBittiPDF delivers the run or TopluBasimIptal throws it away.
    Offer<void()>("TopluBasimYapiliyor", [] { bulkRun.emplace(); });
    Offer("TopluBasimArasi", TopluBasimArasi);
    Offer<bool()>("TopluBasimBitti", [] { return TopluBasimBittiPDF({}); });
    Offer<void()>("TopluBasimIptal", [] { bulkRun.reset(); });
    Offer("TopluBasimBittiPDF", TopluBasimBittiPDF);
    Offer<void(int)>("GlobalDizaynNumarasiAktar", [](int design) { nextWishes.design = design; });
    Offer<void(int)>("GlobalPrinterIndexAktar", [](int printer) { nextWishes.printer = printer; });
    Offer<void(int, const QString&)>("KantarAyarla", [](int, const QString& plate) { nextWishes.plate = plate; });
    Offer("RiskliMalzemeBasim", RiskliMalzemeBasim);
    RegisterExport(kDepotPrintLibrary, "DepoBasim", DepoBasim);
    for (const char* name :
        {"GetDizaynSahaValuesEFatraXML", "GetDizaynSahaValuesEIrsaliyeXML", "GetDizaynSahaValuesEArsivXML",
            "GetDizaynSahaValuesEArsivInternetXML", "GetDizaynSahaValuesEMustahsilXML"})
        Offer<TGetDizaynSahaValues>(name, GetDizaynSahaValues);
    for (const char* name : {"GetDizaynSahaValuesEFatraApiXML", "GetDizaynSahaValuesEIrsApiXML"})
        Offer<TGetDizaynSahaValuesApi>(name, GetDizaynSahaValuesApi);
    return true;
}();
}
