#include "module/dispatch/engine/dispatch_states.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/source_lines.h"
#include "module/dispatch/rules/quantities.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static SqlPiece DispatchesOfBranch() { return {Sql("SUBE_KODU = %1 And TIP = 1", NeededSession().Branch())}; }

std::vector<std::unique_ptr<TDispatchLineState>> ReadDispatchLineStates(const QString& number)
{
    std::vector<std::unique_ptr<TDispatchLineState>> lines;
    TXQuery q;
    const auto text = [&](const char* name) { return q.FieldByName(name).AsString(); };
    q.RecSQL(Sql("Select * From SEVKOTR Where %1 And BELGENO = %2 Order By SIRA", DispatchesOfBranch(), number));
    for (; !q.Eof(); q.Next()) {
        const bool closed = text("SEVKHARTUR") == "K";
        const double dispatched = q.FieldByName("SEVK_MIKTARI").AsFloat();
        const double loaded = q.FieldByName("YUKLEME_MIKTARI").AsFloat();
        lines.push_back(std::make_unique<TDispatchLineState>(TDispatchLineState{
            .Key = q.FieldByName("INCKEYNO").AsInteger(),
            .Tarih = q.FieldByName("TARIH").AsDateTime(),
            .BelgeNo = number,
            .Closed = closed,
            .Durum = closed ? Msg(538, "Closed") : Msg(539, "Open"),
            .SipKn = q.FieldByName("SIPKN").AsInteger(),
            .SiparisNo = text("SIPARISNO"),
            .StokKodu = text("STOK_KODU"),
            .StokAdi = text("STOK_ADI"),
            .YapKod = text("YAPKOD"),
            .YapAcik = text("YAPACIK"),
            .Sevk = dispatched,
            .Yukleme = loaded,
            .Kalan = dispatched - loaded,
            .Depo = q.FieldByName("DEPOKODU").AsInteger()}));
    }
    return lines;
}

std::vector<std::unique_ptr<TDispatchHeaderRow>> ListDispatchOrders(
    bool closed, const TTextBounds& numbers, const TDateBounds& dates)
{
    TFilterConditions where;
    where.Add(DispatchesOfBranch().text);
    where.Add(closed ? "C_YEDEK1 = 'K'" : "C_YEDEK1 Is Null");
    where.Within("BELGENO", numbers);
    where.Within("TARIH", dates);
    std::vector<std::unique_ptr<TDispatchHeaderRow>> orders;
    TXQuery q;
    q.RecSQL(Sql("Select BELGENO, TARIH, KOD1, KOD2, ACIK1 From TBLSEVKMAS Where %1 Order By BELGENO", where.Text()));
    for (; !q.Eof(); q.Next())
        orders.push_back(std::make_unique<TDispatchHeaderRow>(TDispatchHeaderRow{.BelgeNo = q.Fields(0).AsString(),
            .Tarih = q.Fields(1).AsDateTime(),
            .Kod1 = q.Fields(2).AsString(),
            .Kod2 = q.Fields(3).AsString(),
            .Acik1 = q.Fields(4).AsString()}));
    return orders;
}

static std::vector<int> OrderLinesOf(const SqlPiece& dispatchLines)
{
    std::vector<int> keys;
    TXQuery q;
    q.RecSQL(Sql("Select INCKEYNO From TBLSIPATRA Where STHAR_FTIRSIP = '6' And (FISNO, STRA_SIPKONT) In"
                 " (Select SIPNO, SIPKONT From TBLSEVKTRA Where %1)",
        dispatchLines));
    for (; !q.Eof(); q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

// What a closed line gave back may stand on another dispatch order by now.
static void CheckStillOrdered(const std::vector<TSourceLine>& before, const PARAM& prm)
{
    std::vector<int> keys;
    for (const TSourceLine& line : before)
        keys.push_back(line.key);
    for (size_t i = 0; const TSourceLine& now : ReadSourceLines(stSevk, prm, keys, false)) {
        const TLineFacts facts{.source = now.quantity, .others = now.taken, .rate = now.rate};
        if (Exceeds(now.taken, before[i++].taken) && SevkYukMiktarKontrol(stSevk, 0, facts) != khtBasarili)
            RaiseWarning(Msg(32830, "Order %1, line %2: the goods are on another dispatch order.")
                             .arg(now.line.SIPNO)
                             .arg(now.line.SIPKONT));
    }
}

static void SetDispatchState(const QStringList& numbers, const QString& ofLines, bool closed)
{
    const SqlPiece documents{Sql("%1 And BELGENO In %2", DispatchesOfBranch(), numbers)};
    const SqlPiece lines{documents.text + " And " + ofLines};
    db::Transaction transaction(Database());
    TXQuery q;
    q.RecSQL(Sql("Select BELGENO From TBLSEVKMAS Where %1 Order By BELGENO For Update", documents));
    const PARAM prm = GetFatParam(afSSip);
    std::vector<TSourceLine> ordered;
    if (!closed)
        if (const std::vector<int> keys = OrderLinesOf(lines); !keys.empty())
            ordered = ReadSourceLines(stSevk, prm, keys, true);
    q.RecSQL(Sql("Select INCKEYNO From TBLSEVKTRA Where %1 Order By INCKEYNO For No Key Update", lines));
    q.Execute(Sql("Update TBLSEVKTRA Set C_YEDEK1 = %1 Where %2", SqlPiece{closed ? "'K'" : "Null"}, lines));
    q.Execute(Sql("Update TBLSEVKMAS M Set C_YEDEK1 = Case When Exists (Select 1 From TBLSEVKTRA L Where L.TIP = 1 And"
                  " L.BELGENO = M.BELGENO And Coalesce(L.C_YEDEK1, ' ') <> 'K') Then Null Else 'K' End Where %1",
        documents));
    if (!ordered.empty())
        CheckStillOrdered(ordered, prm);
    transaction.commit();
}

void SetDispatchLinesClosed(const QString& number, const std::vector<int>& keys, bool closed)
{
    SetDispatchState({number}, "INCKEYNO In " + KeyList(keys), closed);
}

void SetDispatchOrdersClosed(const QStringList& numbers, bool closed) { SetDispatchState(numbers, "1 = 1", closed); }
