// One run over a list of e-documents: each becomes a page, and the page goes to a printer or into a PDF file. A
// document is marked as printed, and the print logged, as soon as the user has it. So whoever is cut short prints only
// the rest.
//
// Buttons of lists do not begin here but with module/edoc/dialogs/printing/print_buttons.h, which asks what is to be
// asked.
#pragma once
#include "module/invoice/document/links/edocument_records.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/dialogs.h"

struct TEDocToPrint {
    int Key = 0;          // of TBLEFATURA, or of TBLEARSIV
    QString Number;       // names it in messages and files
    QString OwnNumber{};  // names it among those that were left out; none: the same
};

class TEDocPrintRun {
public:
    TEDocPrintRun(TEBelge kind, std::vector<TEDocToPrint> documents);
    ~TEDocPrintRun();
    std::function<void(size_t)> OnPrinted;  // by its place in the list, once it is marked

    // Both end with the first document that fails: a warning names it, and the print log has the reason.
    enum TAtFirst { UsualPrinter, ChoosePrinter, SetUpPage };  // asked once, at the first print
    struct TOnPaper {
        TAtFirst atFirst = UsualPrinter;
        int copies = 1;         // of each; with a page that was set up only when they are collated
        bool collated = false;  // the whole list, and then the list again
    };
    void Print(const TOnPaper& wish);                           // silent end when the user gives the dialog up
    void SaveAsPdf(const QString& folder, bool namedByNumber);  // one file each. They count as printed ...
    void HandedOver();                                          // ... when the user has them

    size_t Count() const { return documents.size(); }
    size_t PrintedCount() const { return size_t(std::ranges::count(printed, true)); }
    bool HasFiles() const { return !saved.empty(); }
    QStringList NotPrinted() const;  // their numbers

private:
    void Each(const std::function<bool(const TEDocToPrint&)>& output);
    void LoadPage(const TEDocToPrint& document);
    void Mark(size_t place);
    void Log(const TEDocToPrint& document, const QString& error) const;
    const TEBelge kind;
    const std::vector<TEDocToPrint> documents;
    std::vector<bool> printed;
    std::vector<size_t> saved;
    TUnseenPrinter engine;  // one for all pages
    TKorWebBrowser* const page;
    TPrintDialog* const printer;
};
