// What the shell calls. Texts are UTF-8. An error leaves as an exception: both sides are built together.
// Each call puts its session in force; a session belongs to the thread that opened it.
#pragma once
#include "module/core/session/login.h"
#include <QDateTime>
class TForm; class TMenuItem;

struct TProgramInfo { int module = 0, program = 0; QString group, caption; const char* icon = nullptr; };

struct TModuleExports {
    TBasisClass* (*OpenSession)(const TLoginRequest& request, const db::Login* database);  // logs in; null: the database of the machine settings
    void (*InitDll)(TBasisClass& session);                              // makes the module's data module; the first call of any other does it too
    void (*ModulCalistir)(TBasisClass& session, int module);            // the module becomes the one in use
    void (*ModulKapat)(TBasisClass* session);                           // closes its forms and ends the session

    std::vector<TProgramInfo> (*Programs)();                            // the menu, in its order; needs no session
    std::vector<TMenuItem*> (*Menus)(TBasisClass& session);             // tools, record, windows: the host takes them into its own menu
    QString (*GetProgramList)();                                        // the same as "name=caption" lines
    QString (*GetActiveProgramList)(TBasisClass& session);              // those that this user may open
    void (*ProgramCalistir)(TBasisClass& session, int module, int program);         // opens its form, or tells why not
    bool (*OpenModulProgram)(TBasisClass& session, int module, int program);        // the same; false when there is no such program
    void (*RaporCalistir)(TBasisClass& session, int module, int program, int draft, int kind, const QString& file);     // a report with a saved draft
    bool (*CloseActiveModulForm)(TBasisClass& session);                 // false: there is none, or it refused

    QString (*DesktopSetting)(TBasisClass& session, const QString& name);                   // what the shell keeps for this user; empty: nothing yet
    void (*SaveDesktopSetting)(TBasisClass& session, const QString& name, const QString& value);

    bool (*FatFormAc)(TBasisClass& session, int kind, const QString& number, const QString& customer, bool print);      // opens a document; false: not possible
    void (*FaturaDetayGoster)(TBasisClass& session, QChar kind, const QString& number, const QString& customer, bool print, int branch);    // shows one
    QString (*PDFPath)(TBasisClass& session, int approval);             // PDF of the document behind an approval; empty when none was made
    double (*KosulEkHesapla)(TBasisClass& session, const QString& condition, double price);     // extra charges of a sales condition on a price

    void (*KorvanIncRefCount)();                                        // one more library uses the module
    bool (*KorvanDLLCanUnLoad)();                                       // one less; true when it was the last
    void (*SetCurrentGenelDLL)(const QString& library);                 // name of this library in errors that leave it; empty: none
    bool (*IsKorvanAppRTL)(TBasisClass& session);                       // the culture writes from right to left
    bool (*TellError)(TBasisClass& session, const std::exception& error);       // true: the user was told, and could ask for the right he lacks
    QString (*Version)();                                               // of the suite, for error reports
    QString (*GetCallerIndetifier)(TBasisClass& session);               // "user@machine", for the logs of others
    uint32_t (*GetMainformHandle)();                                    // window handle of the host's main form, 0 without one
    void (*DoNotShowMainForm)(bool hide);                               // programs run without the host's main window
};
extern "C" const TModuleExports* InvoiceModule();
