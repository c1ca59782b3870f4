#include "module/dispatch/engine/dispatch_states.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/source_lines.h"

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

static void SetDispatchState(const QStringList& numbers, const QString& ofLines, bool closed)
{
    const SqlPiece documents{Sql("%1 And BELGENO In %2", DispatchesOfBranch(), numbers)};
    const SqlPiece lines{documents.text + " And " + ofLines};
    db::Transaction transaction(Database());
    TXQuery q;
    q.RecSQL(Sql("Select BELGENO From TBLSEVKMAS Where %1 Order By BELGENO For Update", documents));
    q.RecSQL(Sql("Select INCKEYNO From TBLSEVKTRA Where %1 Order By INCKEYNO For No Key Update", lines));
    q.Execute(Sql("Update TBLSEVKTRA Set C_YEDEK1 = %1 Where %2", SqlPiece{closed ? "'K'" : "Null"}, lines));
    q.Execute(Sql("Update TBLSEVKMAS M Set C_YEDEK1 = Case When Exists (Select 1 From TBLSEVKTRA L Where L.TIP = 1 And"
                  " L.BELGENO = M.BELGENO And Coalesce(L.C_YEDEK1, ' ') <> 'K') Then Null Else 'K' End Where %1",
        documents));
    transaction.commit();
}

void SetDispatchLinesClosed(const QString& number, const std::vector<int>& keys, bool closed)
{
    SetDispatchState({number}, "INCKEYNO In " + KeyList(keys), closed);
}

void SetDispatchOrdersClosed(const QStringList& numbers, bool closed) { SetDispatchState(numbers, "1 = 1", closed); }
