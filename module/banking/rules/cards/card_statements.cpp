// Each instalment of a card of the company waits on the statement that it will come with.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/ui/services/after_commit.h"
#include "platform/ui/questions.h"

namespace {
struct TStatementRow {
    const TBnkHesTraRec& instalment;
    QString card, holder, project;
    QDateTime statement;
    double amount;
    int movement, payment;  // keys of BNKHESTRA and ODEME
};

// A payment that is still the same stays on its statements, whatever days the card has by now: the rows only learn
// their new movements. What the bank has on a statement, or a refund has paid, must be the same. False: they are made
// anew.
bool KeepStatements(const QString& key, const QDateTime& day, const std::vector<TStatementRow>& rows)
{
    const CachedRows known = ReadRows(
        "select *, max(case when 'E' in (hesapozetalindi,odendi,c_yedek1) then 1 else 0 end) over () islendi"
        " from kartodemetra where entegrefkey=$1 order by inckeyno",
        {TextCell(key)});
    bool same = known.RowCount() == int(rows.size());
    std::vector<std::string> links;
    for (int i = 0; same && i < known.RowCount(); i++) {
        const TStatementRow& row = rows[size_t(i)];
        same = known.Text("KARTKODU", i) == row.card && known.Float("TUTAR", i) == row.amount
            && known.Date("HESTRATARIH", i).date() == day.date()
            && known.Date("HESTRAVADETARIH", i).date() == row.instalment.VADETARIH.date()
            && known.Text("KORHESKODU", i) == row.instalment.KORHESKODU;
        links.push_back(Sql("update tblkartodemetra set i_yedek1=%1, i_yedek2=%2, doviztutari=%3, kur=%4,"
                            " proje_kodu=nullif(%5, '') where inckeyno=%6",
            row.movement, row.payment, row.instalment.DOVIZTUTAR, row.instalment.KUR, row.project,
            known.Integer("INCKEYNO", i))
                            .toStdString());
    }
    if (!same && known.Integer("ISLENDI"))
        RaiseWarning(Msg(9119, "The card payment is on a statement of"));
    if (same && !links.empty())
        Database().runMany(links);
    return same;
}
}

void TKKObject::WriteStatements(const std::vector<int>& movements)
{
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    std::vector<TStatementRow> rows;
    for (size_t i = 0; i < movements.size(); i++) {
        const TBnkHesTraRec& row = bank.at(i);  // cards of the company have no deductions
        const TFirmaKarti& card = companyCards.at(row.Satir);
        if (!Line(row.Satir).PuanKullan)
            rows.push_back({row, card.Kod, card.Personel, projects ? row.PROJEKODU : QString(),
                KartOzetTarihi(FInputRec.BelgeTarih, card.KesimGunu, row.Taksit),
                row.BA == 'A' ? row.TUTAR : -row.TUTAR, movements[i], Line(row.Satir).IncKeyNo});
    }
    if (KeepStatements(FInputRec.Entegrefkey, FInputRec.BelgeTarih, rows))
        return;
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    Database().run("delete from kartodemetra where entegrefkey=$1", {key});
    if (rows.empty())
        return;
    static const std::string kColumns[] = {"sube_kodu", "hesozettarih", "sonodetarih", "hestratarih", "hestravadetarih",
        "kartkodu", "korheskodu", "tutar", "doviztipi", "doviztutari", "kur", "odenentutar", "hesapozetalindi",
        "odendi", "verilenpersonel", "entegrefkey", "proje_kodu", "i_yedek1", "i_yedek2", "c_yedek1"};
    std::vector<std::vector<db::Cell>> cells;
    for (const TStatementRow& row : rows) {
        const TBnkHesTraRec& paid = row.instalment;
        cells.push_back({WholeCell(NeededSession().Branch()), DayCell(row.statement), DayCell(paid.VADETARIH),
            DayCell(FInputRec.BelgeTarih), DayCell(paid.VADETARIH), TextCell(row.card), TextCell(paid.KORHESKODU),
            NumberCell(row.amount), WholeCell(paid.DOVIZTIPI), NumberCell(paid.DOVIZTUTAR), NumberCell(paid.KUR), "0",
            "H", "H", TextCell(row.holder), key, TextCell(row.project), WholeCell(row.movement), WholeCell(row.payment),
            "H"});
    }
    CardStep("KARTODEMETRA kayıtları oluşturulamadı!...",
        [&] { Database().insertMany("tblkartodemetra", kColumns, cells); });
    CheckCardLimits();
}

// The limit holds for all that is unpaid up to the last statement of this payment. Two who pay with one card wait for
// each other at the card, so the second sees the instalments of the first.
void TKKObject::CheckCardLimits() const
{
    std::map<QString, double> limits;
    for (const auto& [index, card] : companyCards)
        if (card.LimitKontrol && !Line(index).PuanKullan)
            limits.try_emplace(card.Kod, card.Limit);
    const db::Cell branch = WholeCell(NeededSession().Branch());
    for (const auto& [card, limit] : limits) {
        Database().run("select 1 from tblkrtmasfirma where sube_kodu=$1 and krtkodu=$2 for no key update",
            {branch, TextCell(card)});
        const CachedRows unpaid = ReadRows(
            "select sum(tutar) tutar from kartodemetra where kartkodu=$1 and odendi<>'E' and hesozettarih <="
            " (select max(hesozettarih) from kartodemetra where entegrefkey=$2 and kartkodu=$1)",
            {TextCell(card), TextCell(FInputRec.Entegrefkey)});
        if (unpaid.Float("TUTAR") <= limit)
            continue;
        if (CardParameters()->Integer("YEDEK6") == 1)
            RaiseWarning("Kart Limiti Aşıldı.");
        return AfterCommit([] { ShowMessageDialog("Kart limiti aşıldı.", mkNotice); });
    }
}
