// The library of the scripts, through scripts.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/scripting/query_objects.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// "!" stands for an error.
static const std::pair<const char*, const char*> Cases[] = {
    {"r = w.TamSayi(-1.25, 1) & w.KarekterDoldur(42, 5, \"0\") & w.KorFloatToStr(12.5) & db.DBFloatStr(12.5)",
        "-1,30004212,512.5"},
    {"r = w.KrediKartNoDogrula(\"4111111111111111\") & w.KrediKartNoDogrula(\"4111111111111112\")", "TrueFalse"},
    {"Set d = KorvanCore.KorLibDate : r = d.MaliBaslangicTarihi(4) & \" \" & d.MaliBitisTarihi(4) & \" \" & "
     "d.MaliBitisTarihi(13)",
        "01.04.2023 31.03.2024 31.12.2024"},
    {"Set s = KorvanCore.KorLibSession : r = s.KorvanUserName & "
     "s.GetBasisStackGlobalInterface.InvoiceIntegration.VATRatio(8)",
        "!"},
    {"KorvanCore.KorLibSession.GetBasisStackGlobalInterface.AdminKullanici = True", "!"},
    {"r = w.OzelParamVarMi(\"SMS\", \"SIFRE\") & w.OzelParamDegerOku(\"SMS\", \"SIFRE\")", "True"},
    {"w.WinSendMessage 1, 12, 0, 4096", "!"},
    {"With KorvanCore.KorLibRegistry : .Open \" key \", True : .WriteBool \"a\", True : .WriteString \"b\", \"x\" : "
     ".WriteString \"B\", \"y\"\n"
     "r = .ReadInteger(\"A\") & .ReadString(\"b\") : .Open \"key\", False : r = r & .ReadBool(\"a\") : End With",
        "-1yFalse"},
    {"With KorvanCore.KorLibRegistry : .Open \"key\", True : r = .ReadFloat(\"never\") : End With", "!"},
    {"q.TableName = \"STSABIT\" : q.MasterFields.Add \"STOK_KODU\" : q.RecSQL \"select * from stsabit where stok_kodu "
     "= 'STK-001'\"\n"
     "q.FieldByName(\"STOK_ADI\").AsString = \"O'Neil\" : q.Post : Set c = q.Clone\n"
     "c.SQL.Text = \"select stok_adi, null from stsabit where stok_kodu = $0\" : c.Params(0) = \"STK-001\" : c.Open\n"
     "r = c.Fields(0) & IsNull(c.Fields(1).AsVariant) & c.TableName",
        "O'NeilTrueSTSABIT"},
    {"q.RecSQL \"select 1 a\" : Set f = q.Fields(0) : q.RecSQL \"select 2 b, 3 a\" : Set q = Nothing : r = f.AsInteger",
        "3"},
    {"q.RecSQL \"select 1 a\" : Set f = q.Fields(0) : q.RecSQL \"select 2 b\" : r = f.AsInteger", "!"},
    {"Set s = KorvanCore.KorLibScript : s.AddCode \"Function F : F = 7 : End Function\" : On Error Resume Next\n"
     "s.ExecuteStatement vbLf & \"x = 1 / 0\" : r = s.CodeObject.F & \" \" & s.Error.Number & \" \" & s.Error.Line",
        "7 11 2"}};

// Each case gets a host of its own, so a variable set by one is not there for the next. The
// session and the database are shared by them all. A case leaves its outcome in the variable r,
// which is compared as text.
static void Library()
{
    // The case with fiscal dates depends on this day: with a year that starts in month 4, 10
    // February 2024 belongs to the year from 01.04.2023 to 31.03.2024.
    NeededSession().SetWorkDate(QDate(2024, 2, 10).startOfDay());
    // The parameter must exist, yet its value must not reach the script: the case expects "True"
    // followed by empty text, and would give "Truesecret" if the value came through.
    WriteSetting("SMS", "SIFRE", "secret");
    for (const auto& [text, expected] : Cases) {
        KorvanCoreScript host;
        // The cases use w, db and q without setting them up, so this has to run in the same host
        // before them.
        host.ExecuteStatement("Set w = KorvanCore.KorLibWin32 : Set db = KorvanCore.KorLibDB : Set q = db.GetNewQuery");
        // Compiled outside the try block, so an error thrown here is not taken for the "!" that
        // some cases expect.
        const TCompiledScript script = CompiledScript(text);
        // The mark for an error stays in place unless both the script and the reading of r
        // succeed. A case that expects "!" therefore accepts any EScriptFailed, whatever its
        // message.
        QString found = "!", why;
        try {
            host.Execute(script);
            found = host.Eval("r").ToText();
        } catch (const EScriptFailed& error) {
            why = error.what();
        }
        // A mismatch is printed and counted, and the loop goes on, so one run shows every case
        // that differs.
        if (found != expected)
            std::printf("%s\n    gives %s instead of %s\n%s\n", text, qPrintable(found), expected, qPrintable(why)),
                failures++;
    }
}

// The unknown member stands on the second line after two spaces, so the message must give the
// place as "2 3", counting lines and columns from 1. Error 438 is VBScript's number for a member
// the object doesn't have.
static void MistakeInSixLines()
{
    try {
        KorvanCoreScript().ExecuteStatement("x = 1\n  KorvanCore.KorLibWin32.Unknown");
        CHECK(false);
    } catch (const EScriptFailed& error) {
        const QStringList lines = QString(error.what()).split("\r\n");
        // The number of lines is tested first, because reading the third and fourth of a shorter
        // list would be out of range.
        CHECK(lines.size() == 6 && lines[2].endsWith(" : 438") && lines[3].endsWith(" : 2 3") && error.Place.Line == 2);
    }
}

// The host is declared outside the inner block so that its variables f and s, and the object Rows,
// are still there when the query is destroyed.
static void WrapperOutlivesItsQuery()
{
    KorvanCoreScript host;
    {
        TXQuery query;
        host.AddObject("Rows", new TKorComQuery(query));
        host.ExecuteStatement(
            "Rows.RecSQL \"select 1\" : Set f = Rows.Fields(0) : Set s = Rows.SQL : Rows.CustomMdlNo = 5001");
    }
    // The wrapper itself, a field and the SQL list taken from it must each notice by themselves
    // that the query is gone.
    for (const char* use : {"Rows.EOF", "f.AsString", "s.Count"})
        CHECK_RAISES(EScriptFailed, host.Eval(use));
}

static void DeclarationForm()
{
    QString written;
    // This window plays the declaration form. A read is answered inside the sender's cell, which
    // stays the sender's; a written cell belongs to the handler, which deletes it through the
    // unique_ptr.
    const THandle form = AllocateHWnd([&](TMessage& message) {
        auto* cell = reinterpret_cast<TBynScriptCell*>(message.LParam);
        if (message.Msg == WM_BynGridDegerOku)
            cell->Value = cell->Grid + QString::number(cell->Row);
        else if (message.Msg == WM_BynGridDegerYaz)
            written = std::unique_ptr<TBynScriptCell>(cell)->Value;
    });
    KorvanCoreScript host;
    host.SetKorvanCoreBeyannameFormHandle(form);
    host.ExecuteStatement("With KorvanCore.KorLibBeyanname : .GridDegerYaz \"G\", 0, 0, .GridDegerOku(\"G\", 1, 2) & "
                          "Space(300) : End With");
    // A write that is posted reaches the handler only when messages are processed, so this must
    // come before the check.
    ProcessMessages();
    // Row 2 of "G" is read as "G2"; with 300 spaces added that makes 302 characters, of which 255
    // arrive.
    CHECK(written.size() == 255 && written.trimmed() == "G2");
    DeallocateHWnd(form);
}

// The script ignores its own errors and loops for ever, so an ordinary script error raised by
// cancelling would not be enough to end it.
struct TEndlessJob : TKorBackgroundWorker {
    TEndlessJob() : TKorBackgroundWorker(nullptr) { OnWork = Method(this, &TEndlessJob::Work); }
    void Work(TKorBackgroundWorker&) { KorvanCoreScript().ExecuteStatement("On Error Resume Next : Do : Loop"); }
};

static void CancelledJobStopsItsScript()
{
    auto* job = new TEndlessJob;
    job->Execute();
    job->Cancel();
    // If the script didn't stop, the test would hang here rather than fail a check.
    job->WaitFor();
    CHECK(job->IsCancelled());
    job->Free();
}

int main()
{
    // The order matters: the session logs in to this database, and the scopes rest on the session.
    // They are destroyed in the opposite order.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    const ProgramScope invoices(1, 1);
    Library();
    MistakeInSixLines();
    WrapperOutlivesItsQuery();
    DeclarationForm();
    CancelledJobStopsItsScript();
    return failures;
}
