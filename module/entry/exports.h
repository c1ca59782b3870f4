// What the shell calls. Texts are UTF-8. An error leaves as an exception: both sides are built together.
// Each call puts its session in force; a session belongs to the thread that opened it.
#pragma once
#include "module/core/session/login.h"
#include <QDateTime>
class TForm;
class TMenuItem;
struct TDemoExchange;

struct TProgramInfo {
    int module = 0, program = 0;
    QString group, caption;
    const char* icon = nullptr;
};

struct TLeftWork {  // what somebody left half done, or what waits for him
    QString program, number, customer, amount;
    std::function<void()> open;  // while the session lasts
};

struct TYeniTalep {                    // a machine that needs maintenance, as a terminal of the workshop reports it
    int owner = 0, status = 0;         // the user who reports it; 0: nobody has seen to it
    int machine = 0, machineType = 0;  // its key; 0: a machine, 1: a resource
    int worker = 0;                    // key of the worker who reports it
    int category = 0, priority = 0, spareNumber = 0;
    QString description, spareText;
    QDateTime date;
};

struct TModuleExports {
    // logs in; null: the database of the machine settings
    TBasisClass* (*OpenSession)(const TLoginRequest& request, const db::Login* database);
    void (*InitDll)(TBasisClass& session);  // makes the module's data module; the first call of any other does it too
    void (*AddDemoDocuments)(TBasisClass& session);  // two months of trade, into a demo company that has none
    void (*ExchangeDemoInvoice)(const TDemoExchange& exchange);  // an e-invoice to the second demo company
    void (*ModulCalistir)(TBasisClass& session, int module);     // the module becomes the one in use
    void (*ModulKapat)(TBasisClass* session);                    // closes its forms and ends the session

    std::vector<TProgramInfo> (*Programs)();                        // the menu, in its order; needs no session
    std::vector<TProgramInfo> (*ProgramsOf)(TBasisClass& session);  // those that its user may open
    std::vector<TLeftWork> (*LeftWork)(TBasisClass& session);       // of its user, as far as he may see it
    // tools, record, user reports where there are some, windows, help: the host takes them into its own menu
    std::vector<TMenuItem*> (*Menus)(TBasisClass& session);
    QString (*GetProgramList)();                                             // the same as "name=caption" lines
    QString (*GetActiveProgramList)(TBasisClass& session);                   // those that this user may open
    void (*ProgramCalistir)(TBasisClass& session, int module, int program);  // opens its form, or tells why not
    // the same; false when there is no such program
    bool (*OpenModulProgram)(TBasisClass& session, int module, int program);
    // a report with a saved draft, into a file; kind: 0 Excel, 1 PDF, 2 the data of a web report
    void (*RaporCalistir)(TBasisClass& session, int module, int program, int draft, int kind, const QString& file);
    bool (*CloseActiveModulForm)(TBasisClass& session);  // false: there is none, or it refused
    bool (*CloseForms)(TBasisClass& session);            // each may ask the user; false: one stays open

    // what the shell keeps for this user; empty: nothing yet
    QString (*DesktopSetting)(TBasisClass& session, const QString& name);
    void (*SaveDesktopSetting)(TBasisClass& session, const QString& name, const QString& value);

    // opens a document; false: not possible
    bool (*FatFormAc)(TBasisClass& session, int kind, const QString& number, const QString& customer, bool print);
    // shows one
    void (*FaturaDetayGoster)(
        TBasisClass& session, QChar kind, const QString& number, const QString& customer, bool print, int branch);
    // PDF of the document behind an approval; empty when none was made
    QString (*PDFPath)(TBasisClass& session, int approvalRow, int design);
    // extra charges of a sales condition on a price
    double (*KosulEkHesapla)(TBasisClass& session, const QString& condition, double price);
    // a new failure request: "AA-" and its number, or the reason why there is none. Nothing leaves as an exception
    QString (*YeniTalepAc)(TBasisClass& session, const TYeniTalep& request);

    void (*KorvanIncRefCount)();                         // one more library uses the module
    bool (*KorvanDLLCanUnLoad)();                        // one less; true when it was the last
    void (*SetCurrentGenelDLL)(const QString& library);  // name of this library in errors that leave it; empty: none
    bool (*IsKorvanAppRTL)(TBasisClass& session);        // the culture writes from right to left
    // true: the user was told, and could ask for the right he lacks
    bool (*TellError)(TBasisClass& session, const std::exception& error);
    QString (*Version)();                                  // of the suite, for error reports
    QString (*GetCallerIndetifier)(TBasisClass& session);  // "user@machine", for the logs of others
    QString (*CompanyAndBranch)(TBasisClass& session);     // by their titles, for the host's main window
    // what he has to know before he begins: that the clock is wrong, or that the server lacks something
    QStringList (*ToldAtLogin)(TBasisClass& session);
    uint32_t (*GetMainformHandle)();       // window handle of the host's main form, 0 without one
    void (*DoNotShowMainForm)(bool hide);  // programs run without the host's main window
};
extern "C" const TModuleExports* InvoiceModule();
