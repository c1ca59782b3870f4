/*
 * Gives a host program one table of functions through which it uses this module: sessions, menus,
 * programs, documents, approvals, maintenance requests and settings. OpenSession hands out a
 * session that the host passes to the other calls, until ModulKapat closes its forms and deletes
 * it. Many of the calls run through For, which puts that session in force while they work and sees
 * to the errors that leave them. Some functions are also registered by name, while the program is
 * loaded, for callers that do not use the table.
 */
#include "module/entry/exports.h"
#include "module/banking/dialogs/cheques/slip_output.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/server_time.h"
#include "module/core/session/session.h"
#include "module/core/settings/desktop_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/entry/demo_documents.h"
#include "module/entry/demo_edocuments.h"
#include "module/entry/demo_exchange.h"
#include "module/entry/main_data_module.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/entry_form.h"
#include "module/maintenance/engine/requests.h"
#include "module/maintenance/rules/numbers.h"
#include "module/ui/approval/document_exports.h"
#include "module/ui/framework/menu_images.h"
#include "module/ui/framework/open_work.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "platform/base/errors.h"
#include "platform/database/roles.h"
#include "platform/system/error_log.h"
#include "platform/system/registry.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"
#include <QSysInfo>
#include <atomic>
#include "module/ui/services/mobile_check.h"

namespace {
QString libraryName;         // set once, before other threads call
std::atomic<int> users = 0;  // libraries that use the module

// Every call that works for somebody: his session is in force, and an error that leaves names the library when it has a
// name.
template <class F> auto For(TBasisClass& session, const F& work)
{
    // Declared outside the try, so that the session is still in force while an error is handled.
    const SessionScope inForce(&session);
    try {
        return work();
    } catch (...) {
        // Without a name there is nothing to add, and the error goes on unchanged.
        if (libraryName.isEmpty())
            throw;
        // This has to leave by an exception: where the work gives a value, there is none to return
        // after it.
        HandleGenelDLLException(libraryName);
    }
}

// ---- Sessions

static const TSpecialParam profilerOn{
    "GENEL", "KORPROFILER", 44504, "The program measures where its time goes. Only to look"};

// Gives the warnings for the user after his login, or an empty list. The clocks may differ by 600
// seconds in either direction: nine minutes are passed over, eleven are told.
QStringList ToldAtLogin(TBasisClass& session)
{
    QStringList told;
    // Only an administrator is told, as the setting is one that is left to him. The question goes
    // to the connection of the program's own login, not to that of the session.
    if (session.State().AdminKullanici && db::IsLeftToAdministrator(*ConnectionFor(db::ProgramsOwn(session.Login()))))
        told += QString("Veritabanı sunucusunun bu şirket için ayarı eksik. ") + db::kLeftToAdministrator;
    GiveBackConnections();
    // New documents bear this computer's date.
    if (const QDateTime there = ServerTime(Database()); std::abs(there.secsTo(QDateTime::currentDateTime())) > 600)
        told += Msg(42407, "The clock of this computer is wrong").arg(DateTimeText(there));
    return told;
}

TBasisClass* OpenSession(const TLoginRequest& request, const db::Login* database)
{
    // Without a database given, LogIn is left to find it from the request.
    auto session = database ? LogIn(request, *database) : LogIn(request);
    // Declared after the session, so that on an error this scope ends first, while the object
    // still exists.
    const SessionScope inForce(session.get());
    GiveBackConnections();  // those of the login
    if (profilerOn.IsOn())
        TKorProfiler::Instance().SetActive(true);
    ShowDebugTrace(session->State().DebugMode);
    ShowMessageNumbers(HasCommandLineSwitch("MESAJNO"));
    // From here the session belongs to the caller, who gives it back through ModulKapat. An error
    // before this line deletes it.
    return session.release();
}

void InitDll(TBasisClass& session)
{
    For(session, [&] {
        TFaturaMainForm::Of(session).SaveDesktopMenu();
        // The module can also run without a host, and then this check is not started.
        if (Host)
            MobileErpSystemCheckThreadBaslat();
    });
}

void ModulCalistir(TBasisClass& session, int module)
{
    For(session, [&] {
        // Called for its effect and not its result: the session has its main form before the host
        // is told.
        TFaturaMainForm::Of(session);
        if (Host)
            Host->ProgramActivated(module, 0);
    });
}

void ModulKapat(TBasisClass* session)
{
    {
        // The inner block ends the scope before the session is deleted, so that no deleted session
        // stays in force. The pointer must not be used after this call.
        const SessionScope inForce(session);  // for what its forms do when they close
        TFaturaMainForm::End(*session);
    }
    delete session;
    // Saved after the forms are closed, so that the time of closing is counted too.
    TKorProfiler::Instance().SaveResults();
}

bool KorvanDLLCanUnLoad()
{
    // With two users the first call leaves one and refuses, the second leaves none and allows.
    // Where nobody was counted the number stays 0 and unloading is allowed at once.
    if (users > 0 && --users > 0)
        return false;
    TKorProfiler::Instance().SaveResults();
    return true;
}

// The refusal of a right comes with the offer to ask for it. What goes wrong on the way leaves the error to the host.
bool TellError(TBasisClass& session, const std::exception& error)
{
    // Any other error gives a null pointer here, and the answer false leaves it to the host to
    // show.
    const auto* refused = dynamic_cast<const ERightRefused*>(&error);
    if (!refused)
        return false;
    // The offer to ask for the right is made in the name of this user, so his session has to be in
    // force.
    const SessionScope inForce(&session);
    try {
        TellRefusal(refused->Program, {false, QString::fromUtf8(error.what())});
        return true;
    } catch (const std::exception& another) {
        LogError("right request", QString::fromUtf8(another.what()));
        return false;
    }
}

// ---- Programs

QString Plain(int message) { return GetModuleMessageText(message).remove('&'); }

std::vector<TProgramInfo> InMenuOrder(const std::vector<const TProgramRow*>& rows)
{
    std::vector<TProgramInfo> programs;
    // The outer loop sets the order of the groups; within a group the rows keep the order in which
    // they came. A row whose group is not among the menu groups is left out.
    for (const TMenuGroup& group : MenuGroups())
        for (const TProgramRow* row : rows)
            if (qstrcmp(row->group, group.name) == 0)
                programs.push_back({row->module, row->program, Plain(group.caption), Plain(row->caption),
                    TKorvanMenuImageManager::IconOf(row->module, row->program)});
    return programs;
}

std::vector<TProgramInfo> Programs()
{
    std::vector<const TProgramRow*> all;
    for (const TProgramRow& row : ProgramTable())
        all.push_back(&row);
    return InMenuOrder(all);
}

std::vector<TProgramInfo> ProgramsOf(TBasisClass& session) { return InMenuOrder(For(session, OfferedProgramRows)); }

std::vector<TLeftWork> LeftWork(TBasisClass& session)
{
    std::vector<TLeftWork> all;
    // The function stored with each entry runs later, when this call of For has long ended, so it
    // goes through For again. It copies the link, as the work itself is gone after the loop, but
    // it only refers to the session, which must still be open then.
    for (const TOpenWork& work : For(session, OpenWorkOfUser))
        all.push_back({work.Program, work.Number, work.Customer, work.Amount,
            [&session, link = work.Link] { For(session, [&] { link.LinkExecute(); }); }});
    return all;
}

QString GetProgramList()
{
    QStringList lines;
    // Each program gives a line of its name, an equals sign and its caption, in the order of the
    // table and not of the menu.
    for (const TProgramRow& row : ProgramTable())
        lines.append(QString(row.name) + '=' + Plain(row.caption));
    return lines.join('\n');
}

QString GetActiveProgramList(TBasisClass& session)
{
    return For(session, [&] { return TFaturaMainForm::Of(session).ProgramList(); });
}

bool OpenModulProgram(TBasisClass& session, int module, int program)
{
    return For(session, [&] { return TFaturaMainForm::Of(session).Run(module, program); });
}

void ProgramCalistir(TBasisClass& session, int module, int program) { OpenModulProgram(session, module, program); }

void RaporCalistir(TBasisClass& session, int module, int program, int draft, int kind, const QString& file)
{
    For(session, [&] {
        // The program is started inside the function that is passed, so that the query form it
        // opens can be caught and the draft run on it. The kind is cast without a check and must
        // be a value of TRaporCiktiTipi.
        TOnSorguForm& form = OpenedPreQueryForm([&] { TFaturaMainForm::Of(session).Run(module, program); });
        RaporTaslagiCalistir(form, draft, TRaporCiktiTipi(kind), file);
    });
}

// The constant is only a means to run the registration while the program is loaded. Its name and
// library are the texts by which it is looked up, so they must stay as callers write them.
const bool reportsForTasks = (RegisterExport("Fatura", "RaporCalistir", RaporCalistir), true);

// The kind behind the letter of a stored document. Waybills have further letters once they are invoiced.
TAltFat KindOf(QChar code)
{
    // A, E and Z are all waybills of sales, as B and F are of purchases.
    if (QString("AEZ").contains(code))
        return afSIrs;
    if (QString("BF").contains(code))
        return afAIrs;
    // A letter that belongs to no kind is taken for a sales invoice.
    return KindOfLetter(code).value_or(afSFat);
}

// Callers name a document; its kind says which program that is.
bool MayView(TAltFat kind)
{
    const TProgramNo program = KindProgram(kind);
    const Verdict right = CheckDateLockForDate(program, poView);
    // The user is told of a refusal here, so callers just stop and need not tell him again.
    if (!right)
        TellRefusal(program, right);
    return right.allowed;
}

bool FatFormAc(TBasisClass& session, int kind, const QString& number, const QString& customer, bool print)
{
    // The kind comes as a plain number from outside, so it is checked before it is cast. Both ends
    // belong to the range.
    if (kind < afSFat || kind > afAKProforma)
        return false;
    return For(session, [&] {
        if (!MayView(TAltFat(kind)))
            return false;
        const TFormAcInfo document{.GnlFatNo = number, .CariKod = customer};
        // An empty number opens the form without a document.
        TGnlFatFrm* form = TGnlFatFrm::FormOlustur(
            &TFaturaMainForm::Of(session), TAltFat(kind), number.isEmpty() ? nullptr : &document);
        // Printing is tried only when the form has opened, and loads the document afresh instead
        // of taking it from the form. The result is true only if both succeed.
        return form && (!print || BelgeYazdir(*LoadForPrinting(TAltFat(kind), {number, customer}), {}, -1, -1));
    });
}

// ---- For approvals

bool ShowDocumentOfApproval(TBasisClass&, int approval)
{
    const auto document = LoadDocumentOfApproval(approval);
    // An approval need not belong to a document; without one OnayBordrosuGoster shows it and gives
    // the answer.
    if (!document)
        return OnayBordrosuGoster(approval);
    const TUstBilgiler& header = document->Ust;
    if (MayView(header.FtIrSip))
        ::FaturaDetayGoster(
            QChar(AltFatKod[header.FtIrSip]), header.FatIrs_No, header.Cari.Kod, false, header.Sube, -1, nullptr);
    // True even when viewing was refused, as MayView has told the user by then and nothing is left
    // for the caller to show.
    return true;
}

// The function is called on the spot, so the registrations happen while the program is loaded; the
// value only gives them a place to run.
const bool documentsOfApprovals = [] {
    namespace exported = approval_documents;
    RegisterExport<exported::PDFPath>(
        exported::Library, "PDFPath", [](TBasisClass&, int row, int design) { return PdfOfApprovalRow(row, design); });
    RegisterExport<exported::SendMailFromWorkFlowObject>(exported::Library, "SendMailFromWorkFlowObject",
        [](TBasisClass&, int approval) { SendMailFromWorkFlowObject(nullptr, approval); });
    RegisterExport(exported::Library, "OnayBelgesiGoster", ShowDocumentOfApproval);
    return true;
}();

// ---- Maintenance

QString YeniTalepAc(TBasisClass& session, const TYeniTalep& request)
{
    // For is not used here, as an error shall not leave this call but come back as text in place
    // of the number.
    const SessionScope inForce(&session);
    try {
        const ProgramScope program(MakBkmModulu, ArizaTalepProgrami);
        TTalep talep;
        talep.CODE = YeniArizaTalepNo();
        talep.OWNER = QString::number(request.owner);
        talep.STATUS = QString::number(request.status);
        talep.MAKINCKEYNO = request.machine;
        talep.MAKTIP = request.machineType;
        talep.KATEGORI = request.category;
        talep.ONCELIK = request.priority;
        talep.IYEDEK1 = request.spareNumber;
        talep.PERINCKEYNO = request.worker;
        talep.DESCRIPTION = request.description;
        talep.CYEDEK1 = request.spareText;
        talep.PREQDATE = request.date;
        TTalepEngine().Kaydet(talep);
        // The prefix belongs to the answer and is not saved with the request. By it a caller can
        // tell a number from the text of an error.
        return "AA-" + talep.CODE;
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    }
}

// ---- Forms

// The head office may bear the company's own title.
QString CompanyAndBranch(TBasisClass& session)
{
    return For(session, [] {
        // The outer join keeps the branch even where its company has no row; the title of the
        // company is then empty.
        const CachedRows row(Database().run("select i.adi, s.unvan from tblsubeler s left join tblisletmeler i"
                                            " on i.isletme_kodu = s.isletme_kodu where s.sube_kodu = k_sube()"));
        QStringList titles{row.Text("ADI"), row.Text("UNVAN")};
        // Empty titles go first, or two of them would count as duplicates below and leave the word
        // for the head office alone.
        titles.removeAll(QString());
        // The call gives the number of titles it took out. A branch with the company's own title X
        // leaves one X and becomes "X / Merkez", while X and Y stay "X / Y".
        if (titles.removeDuplicates())
            titles += "Merkez";
        return titles.join(" / ");
    });
}

bool CloseActiveModulForm(TBasisClass& session)
{
    return For(session, [] {
        const auto& forms = Screen().Forms();  // the one used last comes first
        // The main form is passed over, as are hidden ones, so the first match is the visible form
        // used last.
        const auto last = std::find_if(
            forms.begin(), forms.end(), [](TForm* one) { return one->Visible() && one != Application().MainForm; });
        if (last == forms.end())
            return false;
        // Closing may delete the form, so it is held by a reference that can be tested afterwards.
        const TRef<TForm> form = *last;
        form->Close();
        // A form that is still there and visible has refused to close, and the answer is false.
        return !form || !form->Visible();
    });
}
}

const TModuleExports* InvoiceModule()
{
    // Built at the first call and kept until the program ends, so each caller gets the same
    // address.
    static const TModuleExports exports{
        .OpenSession = OpenSession,
        .InitDll = InitDll,
        .AddDemoDocuments =
            [](TBasisClass& session) {
                For(session, [] {
                    AddDemoDocuments();
                    AddDemoEDocuments();
                });
            },
        .ExchangeDemoInvoice = ExchangeDemoInvoice,
        .ModulCalistir = ModulCalistir,
        .ModulKapat = ModulKapat,
        .Programs = Programs,
        .ProgramsOf = ProgramsOf,
        .LeftWork = LeftWork,
        .Menus =
            [](TBasisClass& session) {
                return For(session, [&] {
                    const TFaturaMainForm& main = TFaturaMainForm::Of(session);
                    const TModulMenuleri& menus = *main.Menuler;
                    // These are the menus of the main form itself and not copies, so the host can
                    // use them only as long as that form lives.
                    std::vector<TMenuItem*> all{
                        menus.Araclar, menus.Veritabani, main.mnUserReports, menus.Pencere, menus.Yardim};
                    // A menu that this main form does not have is null and is taken out, so the
                    // host need not test for it.
                    std::erase(all, nullptr);
                    return all;
                });
            },
        .GetProgramList = GetProgramList,
        .GetActiveProgramList = GetActiveProgramList,
        .ProgramCalistir = ProgramCalistir,
        .OpenModulProgram = OpenModulProgram,
        .RaporCalistir = RaporCalistir,
        .CloseActiveModulForm = CloseActiveModulForm,
        .CloseForms =
            [](TBasisClass& session) {
                return For(session, [&] { return TFaturaMainForm::Of(session).CloseForms(); });
            },
        .DesktopSetting =
            [](TBasisClass& session, const QString& name) {
                return For(session, [&] { return GetDesktopSettingItem(dsUserInfo, name).RegData; });
            },
        .SaveDesktopSetting =
            [](TBasisClass& session, const QString& name, const QString& value) {
                // SaveDesktopSetting takes the value before the name, the reverse of the order in
                // which they arrive here.
                For(session, [&] { SaveDesktopSetting(dsUserInfo, value, name); });
            },
        .FatFormAc = FatFormAc,
        .FaturaDetayGoster =
            [](TBasisClass& session, QChar kind, const QString& number, const QString& customer, bool print,
                int branch) {
                For(session, [&] {
                    // The kind serves only to check the right. The letter itself is handed on, as
                    // KindOf brings several letters to one kind and would lose which it was.
                    if (MayView(KindOf(kind)))
                        ::FaturaDetayGoster(kind, number, customer, print, branch, -1, nullptr);
                });
            },
        .PDFPath = [](TBasisClass& session, int row,
                       int design) { return For(session, [&] { return PdfOfApprovalRow(row, design); }); },
        // The answer of a module without this service; the conditions put theirs here.
        .KosulEkHesapla = [](TBasisClass&, const QString&, double) { return 0.0; },
        .YeniTalepAc = YeniTalepAc,
        .KorvanIncRefCount = [] { users++; },
        .KorvanDLLCanUnLoad = KorvanDLLCanUnLoad,
        .SetCurrentGenelDLL = [](const QString& library) { libraryName = library; },
        .IsKorvanAppRTL =
            [](TBasisClass& session) {
                const int culture = session.State().CalismaKulturNumarasi;
                // Only these two cultures answer true; another one written from right to left
                // would have to be added here.
                return culture == 2 || culture == 6;
            },
        .TellError = TellError,
        .Version = [] { return FormatVersion(); },
        .GetCallerIndetifier =
            [](TBasisClass& session) { return session.State().KorvanUserName + '@' + QSysInfo::machineHostName(); },
        .CompanyAndBranch = CompanyAndBranch,
        .ToldAtLogin = [](TBasisClass& session) { return For(session, [&] { return ToldAtLogin(session); }); },
        .GetMainformHandle =
            [] {
                // Before there is a main form, or after it has gone, the handle is 0.
                TForm* main = Application().MainForm;
                return main ? main->Handle() : 0;
            },
        .DoNotShowMainForm =
            [](bool hide) {
                if (TForm* main = Application().MainForm)
                    main->SetVisible(!hide);
            },
    };
    return &exports;
}
