// A document of each kind, typed from its number to the confirmation.
#include "module/entry/exports.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/screen.h"

// Enters a document with the same two stocks once for each case in kKinds by sending keys to the
// real entry form, then reads header and rows back with SQL. main opens a session on a test
// database, prepares answers for windows and questions, and calls Type with a new number for each
// case. A mismatch, an unexpected message or a question is printed and added to failures, which
// becomes the exit code, so one bad case does not hide the next.
static QString Value(const QString& sql)
{
    TXQuery q;
    // "none" equals no expected total, so a header that was not written fails the comparison.
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

struct TKind {
    TAltFat kind;
    const char *name, *headers, *rows, *total;
    // Looked up by the name of the field that has the cursor, so the order of the pairs does not
    // matter.
    QList<std::pair<QString, const char*>> typed;        // into fields on the way; the others keep what they have
    // One entry per stored row, sorted. A transfer stores each line twice, out of warehouse 1 and
    // into 2, hence "C1 C1 G2 G2" for two lines.
    const char* goods;                                   // direction and warehouse of each line
};
static const std::pair<QString, const char*> kCustomer = {"CariKod", "120001"}, kTarget = {"GDKod", "2"}, kPlace = {"CikisYeri", "F"};
// Two lines of 10 at 50 make 1000; where 1200 is expected, the document adds 200 to that.
static const TKind kKinds[] = {
    {afSFat, "sales invoice", "fatuirs", "sthar", "1200", {kCustomer}, "C1 C1"},
    {afAFat, "purchase invoice", "fatuirs", "sthar", "1200", {kCustomer}, "G1 G1"},
    {afSIrs, "sales waybill", "fatuirs", "sthar", "1200", {kCustomer}, "C1 C1"},
    {afAIrs, "purchase waybill", "fatuirs", "sthar", "1200", {kCustomer}, "G1 G1"},
    {afLokalDepo, "transfer", "fatuirs", "sthar", "1000", {kTarget}, "C1 C1 G2 G2"},
    {afASip, "order to a supplier", "sipamas", "sipatra", "1200", {kCustomer}, "G1 G1"},
    {afSSip, "order of a customer", "sipamas", "sipatra", "1200", {kCustomer}, "C1 C1"},
    {afAmbarG, "receipt slip", "fatuirs", "sthar", "1000", {kPlace, kCustomer}, "G1 G1"},
    {afAmbarC, "issue slip", "fatuirs", "sthar", "1000", {kPlace, kCustomer}, "C1 C1"},
    {afAlTalep, "purchase request", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "G1 G1"},
    {afAlTeklif, "offer of a supplier", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "G1 G1"},
    {afSatTalep, "sales request", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "C1 C1"},
    {afSatTeklif, "offer to a customer", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "C1 C1"}};

static void Type(const TKind& kind, int number)
{
    // The form is given 901, but the queries look for the stored number, 000000000000901.
    const QString no = QString::number(number).rightJustified(15, '0');
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, kind.kind);
    // The message queue is emptied before the focus is read, as handlers that run from it may
    // still move the cursor.
    const auto press = [&](const QString& keys) {
        form->Type(keys.toUtf8().constData());
        while (ProcessMessages()) {}
        return form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    };
    const auto typed = [&](const QString& field) {
        const auto text = std::ranges::find(kind.typed, field, &std::pair<QString, const char*>::first);
        return text == kind.typed.end() ? QString() : QString(text->second);
    };
    QString at = press(QString::number(number) + '\n');
    // The limit ends the walk if the cursor never reaches Kod; the comparison at the end then
    // reports the case.
    for (int i = 0; i < 30 && at != "Kod"; i++)
        at = press(typed(at) + '\n');
    for (const char* stock : {"STK-001", "STK-002"}) {
        at = press(QString(stock) + '\n');
        // The cursor is back in Kod when the line is done and the next stock can be typed.
        for (int i = 0; i < 12 && at != "Kod"; i++)
            at = press((at == "Miktar" ? "10" : at == "Fiyat" ? "50" : typed(at)) + '\n');
    }
    form->Key(VK_F5);
    while (ProcessMessages()) {}
    const bool there = TypeInto("ToplamOKBtn", "\n");
    while (ProcessMessages()) {}
    // concat_ws leaves out nulls, so a plain "1200" also shows that update_kodu is null.
    const QString header = Value(QString("select concat_ws(' ',trim_scale(geneltoplam),update_kodu) from %1 where fatirs_no='%2'").arg(kind.headers, no)),
                  goods = Value(QString("select string_agg(sthar_gckod||depo_kodu,' ' order by sthar_gckod,depo_kodu) from %1 where fisno='%2'").arg(kind.rows, no));
    if (!there || header != kind.total || goods != kind.goods)
        std::printf("%s: %s, total %s, lines %s\n", kind.name, there ? "confirmed" : "stopped", qPrintable(header), qPrintable(goods)), failures++;
}

int main()
{
    // Without a buffer, what was printed is still there if a case crashes.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        // The block ends the scope and the prepared answers before the session is closed.
        const SessionScope inForce(session);
        // The transfer types 2 as its target, so that warehouse has to exist.
        session->Connection().run("insert into tblstokdp (sube_kodu,depo_kodu,depo_ismi,depo_kilitle,eksibakiye) values (0,2,'Mağaza','H','E')");
        // Both answers let the run go on after a failure: a window is closed with OK, and counts
        // as a failure if it has a memAciklama field; a question counts each time.
        const TPreparedAnswers answers({.Form = [](TForm& box) {
                                            for (TWinControl* field : box.TabOrderList())
                                                if (field->Name() == "memAciklama")
                                                    std::printf("told: %s\n", qPrintable(field->Text())), failures++;
                                            box.ModalResult = mrOk;
                                            return true;
                                        },
                                        .Question = [](const QString& text, int kind) {
                                            std::printf("asked: %s\n", qPrintable(text));
                                            failures++;
                                            return IsQuestion(kind) ? int(mrYes) : int(mrOk);
                                        }});
        // The cases get 901 to 913. Kinds share tables and the queries select by number alone, so
        // no number may come twice.
        int number = 900;
        for (const TKind& kind : kKinds)
            Type(kind, ++number);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
