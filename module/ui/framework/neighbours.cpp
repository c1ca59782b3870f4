/*
 * Reaches functions of other libraries by name, looked up anew at each call, and passes them the
 * session first. Call and Open tell the user when the function is missing; Chosen then gives an
 * empty text, and the due dates fall back to plain arithmetic. The signature written at each
 * lookup must be that of the exported function, as the compiler cannot compare the two.
 */
#include "module/ui/framework/neighbours.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/form_services.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

static const QString General = "GenelServis";

// Names library and function, for instance "GenelServis.ShowCariKart".
static void TellMissing(const QString& library, const char* name)
{
    ShowMessageDialog(Msg(30016, "The program %1 is not installed.").arg(library + '.' + name), mkNotice);
}

// Given is part of the signature that is looked up. Callers therefore name it, as in
// Call<TComponent&>; left to deduction it would be a plain value type and ask for a different
// function.
template <class... Given> static void Call(const char* name, Given... given)  // as the other side takes them
{
    if (const auto call = GetModuleDLLProc<void(TBasisClass&, Given...)>(General, name))
        call(NeededSession(), given...);
    else
        TellMissing(General, name);
}
// Passes everything as a const reference, so the other side must declare its parameters that way,
// even a pointer: "price" arrives as double* const&.
template <class... Given> static void Open(const char* name, const Given&... given)
{
    Call<const Given&...>(name, given...);
}

// A missing function and a picker closed without a choice look the same to the caller: empty. The
// answer is trimmed, so padded codes come back without their blanks.
template <class... Given> static QString Chosen(const QString& library, const char* name, const Given&... given)
{
    const auto call = GetModuleDLLProc<QString(TBasisClass&, const Given&...)>(library, name);
    return call ? call(NeededSession(), given...).trimmed() : QString();
}

// An empty code opens nothing and gives no message; the same holds for the other cards below that
// check their code.
void ShowCariKart(const QString& customer)
{
    if (!customer.isEmpty())
        Open("ShowCariKart", customer);
}
void ShowCariKart2(const QString& customer)
{
    if (!customer.isEmpty())
        Open("ShowCariKart2", customer);
}
void ShowCariHareket(const QString& customer)
{
    if (!customer.isEmpty())
        Open("ShowCariHareket", customer);
}
void ShowRiskBilgi(const QString& customer)
{
    if (!customer.isEmpty())
        Open("ShowRiskBilgi", customer);
}
void ShowStokKart(const QString& stock)
{
    if (!stock.isEmpty())
        Open("ShowStokKart", stock);
}
// The stock is passed on even when it is empty. The other side gets the pointer itself and can
// write the price through it; it may be null.
void ShowStokHareket(const QString& stock, const QString& customer, double* price)
{
    Open("ShowStokHareket", stock, customer, price);
}
void ShowSeriInfo(const QString& stock, const QString& serial)
{
    if (!stock.isEmpty())
        Open("ShowSeriInfo", stock, serial);
}

void ShowYapilandirmaInfo(const QString& variant)
{
    if (!variant.isEmpty())
        Open("ShowYapilandirmaInfo", variant);
}
void ShowSmartGrid(TComponent& grid) { Call<TComponent&>("ShowSmartGrid", grid); }
void ShowKarekodBarkodReader(TComponent& form) { Call<TComponent&>("ShowKarekodBarkod", form); }
QString EsnekYapilandirmaRehberiAc() { return Chosen(General, "EsnekYapilandirmaRehberiAc"); }

bool OpenSabitKartForText(const QString& text)
{
    // A text of blanks counts as empty too, and the text of the active control takes its place.
    const QString code = text.trimmed().isEmpty() ? GetActiveControlText() : text.trimmed();
    const auto call = GetModuleDLLProc<bool(TBasisClass&, const QString&)>(General, "SabitKartAc");
    // False can mean that there was no code, that the function is missing or that it opened
    // nothing; the user is not told which.
    return !code.isEmpty() && call && call(NeededSession(), code);
}

QString ShowF2Rehber() { return Chosen(General, "ShowF2_Rehber"); }
QString ShowAltCodePicker(const QString& code) { return Chosen(General, "ShowCAltkodRehber", code); }
QString OzelRehber(int digit) { return Chosen(OwnLibrary, "OzelRehberCagir", digit); }

QString SessionKeyText()
{
    const TSessionState& state = NeededSession().State();
    // The company is the user of the database if DBType is set, else the name of the database:
    // "FIRMA" with branch 2 gives "FIRMA\2".
    return QString("%1\\%2").arg(state.DBType ? state.DBUser : state.DatabaseName).arg(NeededSession().Branch());
}

bool IsUserSessionActive()
{
    const TBasisClass& session = NeededSession();
    const TSessionState& state = session.State();
    const auto call = GetModuleDLLProc<bool(const QString& server, const QString& place, int user, int product)>(
        "KorvanClient", "CheckUserSession");
    // Without the client library the session counts as active, so its absence locks nobody out.
    return !call || call(state.KorvanSunucuAdi, SessionKeyText(), session.User(), state.KorvanUrunNumarasi);
}

QDateTime VadeBul(const QString& customer, int days, const QDateTime& date)
{
    const auto call = GetModuleDLLProc<QDateTime(TBasisClass&, const QString&, int, const QDateTime&)>(
        OwnLibrary, "VadeBul");
    // Without a rule of the installation's own the days are simply added: 30 days from 1 March
    // give 31 March.
    return call ? call(NeededSession(), customer, days, date) : date.addDays(days);
}

void VadePenceresiniGoster(bool show)
{
    if (const auto call = GetModuleDLLProc<void(TBasisClass&, bool)>(OwnLibrary, "VadePenceresiniGoster"))
        call(NeededSession(), show);
}

QDateTime BankaVadeBul(const QString& customer, int days, bool flag, const QDateTime& date)
{
    const auto call = GetModuleDLLProc<QDateTime(TBasisClass&, const QString&, int, bool, const QDateTime&)>(
        OwnLibrary, "BankaVadeBul");
    // The same fallback as in VadeBul; the flag then has no effect.
    return call ? call(NeededSession(), customer, days, flag, date) : date.addDays(days);
}

QDateTime GenelVadeBul(const QString& customer, const QDateTime& date)
{
    const auto call =
        GetModuleDLLProc<QDateTime(TBasisClass&, int, const QString&, const QDateTime&, int, int, int, int)>(
            OwnLibrary, "GenelVadeBul");
    // No days are given here, so without the hook the date comes back unchanged.
    return call ? call(NeededSession(), 0, customer, date, 0, 0, 1, 0) : date;
}

void ShowPrintList(int designKind, const QString& key)
{
    if (const auto show = GetModuleDLLProc<void(TBasisClass&, int, const QString&)>(OwnLibrary, "BasimListesiGoster"))
        show(NeededSession(), designKind, key);
}

bool OpenSmartCode(TForm& form)
{
    const auto open = GetModuleDLLProc<void(TBasisClass&, TForm&)>("AkilliKod", "OpenRuntime");
    if (open)
        open(NeededSession(), form);
    else
        TellMissing("AkilliKod", "OpenRuntime");
    // Tells whether the function was there, not whether a code came of it, since the call itself
    // returns nothing.
    return open != nullptr;
}

// Silent when the function is missing; its menu item is offered only where the library is
// installed.
void LoadChartFunction(TStringGrid& grid)
{
    if (const auto draw = GetModuleDLLProc<void(TBasisClass&, TStringGrid&)>("Grafik", "ShowGridChart"))
        draw(NeededSession(), grid);
}
