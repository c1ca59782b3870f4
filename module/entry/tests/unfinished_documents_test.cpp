// A document of each kind that its user has not finished, and every program that somebody else may open meanwhile. No
// answer of the server names one of them, but for what must know of them.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/entry/main_data_module.h"
#include "module/entry/tests/presser.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/open_work.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

static constexpr TAltFat kKinds[] = {afSFat, afAFat, afSIrs, afAIrs, afLokalDepo, afAmbarG, afAmbarC, afSSip, afASip,
    afAlTalep, afAlTeklif, afSatTalep, afSatTeklif};

// Who rightly reads them, by a part of the statement.
static constexpr std::pair<const char*, const char*> kKnowing[] = {
    {"update_kodu = 'Y'", "the list of what is to be finished"},
    {"belgenorehber", "numbers that are taken"},
    {"siparisnorehber", "numbers that are taken"},
    {"teklifnorehber", "numbers that are taken"},
    {"tblstokph", "goods that are held"},
    {"tblfatuno", "the last number of a series"},
    {"korvanlog", "the log of what users did"},
};

static QString NumberOf(TAltFat kind) { return QString("YARIM%1").arg(int(kind), 10, 10, QChar('0')); }

static void TypeOne(TAltFat kind)
{
    TSampleDocument typed(kind);
    typed.Head(NumberOf(kind).toUtf8(), GoesOut(kind) || kind == afAlTalep ? "120001" : "320001");
    typed.Line("STK-001", 3, 70);
    if (IsSlip(kind) || IsTransfer(kind))
        typed.fat.Ust.Cari.Kod = typed.fat.FGnlKalemler.IlkKalem()->Ekalan = "NUMUNE";
    if (IsTransfer(kind)) {
        typed.fat.Ust.Cari.Kod = "000000000000000";
        typed.fat.FGnlKalemler.IlkKalem()->Gir_Depo_Kodu = 2;
    }
    CHECK(typed.Save() || typed.Tell());
}

// As it stands in the tables while it is typed: nothing is posted yet.
static void LeaveUnfinished()
{
    for (const char* headers : {"tblfatuirs", "tblsipamas", "tblteklifmas"})
        Database().run(std::string("update ") + headers + " set update_kodu = 'Y' where fatirs_no like 'YARIM%'");
    for (const char* posting : {"tblcahar where belge_no", "tblkasa where fisno", "tblmuhagec where belge_no"})
        Database().run(std::string("delete from ") + posting + " like 'YARIM%'");
}

// The main window names each of them, with what its lines are worth: 3 pieces at 70, and 20 % VAT.
static void NamedToTheirUser()
{
    QStringList missing;
    for (const TAltFat kind : kKinds)
        missing += NumberOf(kind);
    for (const TOpenWork& work : OpenWorkOfUser())
        if (work.Amount == "252,00" && !work.Program.isEmpty() && work.Link.Controls.at(0).CtrlValue == work.Number)
            missing.removeOne(work.Number);
    CHECK(missing.isEmpty());
}

// What sums and prices of the goods are made of, which name no document.
static QString Worth()
{
    return QString::number(SonAlisFiyati("STK-001", Today().date().addDays(1)))
        + Value(
            "select string_agg(concat_ws(' ', son_gir_net_fiat, (select sum(sthar_nf * sthar_gcmik) from stharekmaliyet"
            " where stok_kodu = 'STK-001'), (select sum(sthar_gcmik) from sipatratamam), (select sum(sthar_gcmik)"
            " from tekliftratamam)), ';' order by sube_kodu) from tblsongiris where stok_kodu = 'STK-001' and "
            "son_gir_net_fiat > 0");
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    {
        const ProgramScope invoices(1, 1);
        Database().run("insert into tblmasraf (mkod, muhkod, aciklama) values ('NUMUNE', '760-01-001', 'Numune')");
        const QString worth = Worth();
        for (const TAltFat kind : kKinds)
            TypeOne(kind);
        CHECK(Worth() != worth);
        LeaveUnfinished();
        CHECK(Worth() == worth);
        NamedToTheirUser();
        for (int kind = afSFat; kind <= afAKProforma; kind++)  // the entry form reads earlier lines of each
            Database().run(std::string("select from ") + KalemTablosu(TAltFat(kind)) + "tamam limit 0");
    }

    QSet<QString> found;
    QString program;
    const db::AnswersOfAll look([&](std::string_view sql, const db::Result& answer) {
        const QString text = QString::fromUtf8(sql.data(), qsizetype(sql.size()));
        if (std::ranges::any_of(kKnowing,
                [&](const auto& who) { return text.contains(QLatin1StringView(who.first), Qt::CaseInsensitive); }))
            return;
        for (size_t row = 0; row < answer.rows(); row++)
            for (size_t column = 0; column < answer.columns().size(); column++)
                if (const auto cell = answer.text(row, column); cell && cell->find("YARIM") != cell->npos) {
                    found += program + ": " + text.left(400).simplified();
                    return;
                }
    });

    int depth = 0;
    std::optional<TPresser> presser;  // each program anew: they share forms
    const TPreparedAnswers answers(
        {.Form =
                [&](TForm& form) {
                    const TRef<TForm> alive(&form);
                    depth++;
                    for (int i = 0; depth < 3 && alive && form.Visible() && !form.ModalResult && i < 10; i++)
                        if (!presser->PressNext(form))
                            break;
                    depth--;
                    if (alive && !form.ModalResult)
                        form.Close();
                    return true;
                },
            .Question = [](const QString&, int kind) { return IsQuestion(kind) ? int(mrNo) : int(mrOk); },
            .Dialog = [](TCommonDialog&) { return int(mrCancel); }});
    auto& module = TFaturaMainForm::Of(*session);
    const auto tryOut = [&](const TProgramRow& row) {
        program = QString("%1/%2").arg(row.module).arg(row.program);
        presser.emplace();
        for (bool more = true, opens = true; more && opens;) {  // what was pressed last may have closed it
            const qsizetype before = presser->Pressed();
            try {
                module.Run(row.module, row.program);
            } catch (const EAbort&) {  // a question was answered with no
            }
            ProcessMessages();
            const TRef<TForm> form = Screen().ActiveForm();
            while (form && form->Visible() && more)
                more = presser->PressNext(*form);
            opens = presser->Pressed() > before;
            CloseAll();
        }
    };
    for (const TProgramRow& row : ProgramTable())
        tryOut(row);
    for (const QString& one : found)
        std::printf("%s\n", qPrintable(one)), failures++;

    // Once they are finished, these lists show them: the look above would have seen them.
    Database().run("update tblfatuirs set update_kodu = null; update tblsipamas set update_kodu = null");
    for (const int list : {25, 28, 33}) {
        found.clear();
        tryOut(*std::ranges::find_if(
            ProgramTable(), [&](const TProgramRow& row) { return row.module == 1 && row.program == list; }));
        CHECK(!found.isEmpty());
    }
    module.Free();
    return failures;
}
