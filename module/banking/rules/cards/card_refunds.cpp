/*
 * Books money that comes back on a purchase or a quick payment, and undoes it again. For each item
 * a match row ties the document to the purchase, refund rows hang on the match, and card refunds
 * are spread over the open instalments. Then the sums are checked against what was paid, and a
 * TKKObject posts the movements. Cancelling starts from the same match rows: it reopens the
 * instalments, deletes the rows and cancels the movements by key. The key of a refund row links
 * the steps, since the statement payments store it and, for a quick payment, the posting key is
 * built from it.
 */
#include "module/banking/rules/cards/card_refunds.h"
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/key_list.h"

// Refund 42 gives 06170000000042. PostMovements writes under this key and TakeBack cancels by it,
// so both must build it here. Ten digits hold the largest int, so the length stays the same.
static QString KeyOfRefund(int refund) { return "0617" + QString::number(refund).rightJustified(10, '0'); }

// A purchase that was not paid at once has no ways to pay, and sets no bound to cash.
void NeedRefundsWithinPayment(const QString& Entegrefkey)
{
    // The first half compares per card, and a card without any payment counts as 0, so a refund to
    // it is refused. The second half compares the sum of all refunds, cash included. Without
    // payments its sum is null, the comparison is not true, and no row comes back.
    const CachedRows over = ReadRows(
        "with refund as (select r.* from firmakkiade r join fatiadeesleme e on e.inckeyno=r.iadeeslemeinckey"
        " where e.entegrefkey=$1), paid as (select * from odeme where entegrefkey=$1)"
        " select iadeturu, max(iadebelgeno) belge from refund where upper(iadeturu) not in ('NAKİT','NAKIT')"
        " group by iadeturu"
        " having sum(iadetutari) > (select coalesce(sum(tutar),0) from paid where krtkodu=iadeturu) union all"
        " select null, max(iadebelgeno) from refund having sum(iadetutari) > (select sum(tutar) from paid)",
        {TextCell(Entegrefkey)});
    if (!over.IsNull("IADETURU"))
        RaiseWarning(Msg(23004, "Card %1 would get back more than it paid for %2.")
                         .arg(over.Text("IADETURU"), over.Text("BELGE")));
    if (over.Found())
        RaiseWarning(Msg(34251, "The refunds of %1 would be more than was paid.").arg(over.Text("BELGE")));
}

// ---- Posting

int TKKIadeObject::WriteMatch(const TIadeKalemBilgi& item) const
{
    // TakeBack finds these rows again by fattip, with the key for 3 and with the number and
    // customer for 1. A change here has to be made there too.
    return ReadRows("insert into tblfatiadeesleme (sube_kodu,fatno,fatsirano,fattip,cari_kodu,iadefatno,iadefatsirano,"
                    "entegrefkey,d_yedek1) values ($1,$2,$3,$4,$5,$6,$7,$8,current_date) returning inckeyno",
        {WholeCell(NeededSession().Branch()), TextCell(FInputRec.BelgeNo), WholeCell(item.Sira),
            OfReceipt() ? "3" : "1", TextCell(FInputRec.CKod), TextCell(item.IadeFaturaNo),
            WholeCell(item.IadeFaturaSira), TextCell(item.Entegrefkey)})
        .Integer("INCKEYNO");
}

// Cash is stored as a word and a card by its code, because the bound per card compares iadeturu
// with krtkodu and leaves the cash word out.
int TKKIadeObject::WriteRefund(const TIadeKalemBilgi& item, const TTahsilatList& line, int match) const
{
    return ReadRows("insert into tblfirmakkiade (sube_kodu,iadebelgeno,iadebelgetip,iadeeslemeinckey,iadeturu,"
                    "iadetutari,i_yedek1,puaniadesi) values ($1,$2,$3,$4,$5,$6,$7,$8) returning inckeyno",
        {WholeCell(NeededSession().Branch()), TextCell(item.IadeFaturaNo), OfReceipt() ? "3" : "2", WholeCell(match),
            TextCell(line.TahTipi == ttNakit ? "Nakit" : line.SozKodu), NumberCell(line.Tutar), WholeCell(item.Sira),
            line.CRapKod1 == "E" ? "E" : "H"})
        .Integer("INCKEYNO");
}

// The refund goes to the card's payments in their order, to each what earlier refunds have left of it, and there in
// shares to the instalments. It is booked on the first statement that is not older than it.
void TKKIadeObject::PayStatements(const TIadeKalemBilgi& item, const TTahsilatList& line, int refund) const
{
    const int decimals = FInputRec.FNDSVal[ndstTutar];
    // ACIK is what an instalment still owes, 0 once it is settled. KALAN belongs to the whole
    // payment, so it repeats on each of its instalments: the amount paid less what refunds, marked
    // 'I', have already taken.
    const CachedRows rows = ReadRows(
        "select o.inckeyno odeme, k.inckeyno, k.kartkodu, k.hesozettarih,"
        " case when k.odendi='E' then 0 else greatest(k.tutar-coalesce(k.odenentutar,0),0) end acik,"
        " o.tutar-(select coalesce(sum(d.satirodemetutari),0) from kartodemetra s join krtodemetradet d"
        " on d.odemeinckeyno=s.inckeyno and d.c_yedek2='I' where s.entegrefkey=$1 and s.i_yedek2=o.inckeyno) kalan"
        " from odeme o join kartodemetra k on k.entegrefkey=$1 and k.i_yedek2=o.inckeyno"
        " where o.entegrefkey=$1 and o.krtkodu=$2 and o.tutar>0 order by o.inckeyno, k.hesozettarih",
        {TextCell(item.Entegrefkey), TextCell(line.SozKodu)});
    std::vector<std::string> statements;
    const auto pay = [&](int row, double share) {
        QDateTime day = rows.Date("HESOZETTARIH", row);
        // With a statement of 15 January and a document of 20 March, the day moves on by months to
        // 15 April.
        while (day.date() < FInputRec.BelgeTarih.date())
            day = day.addMonths(1);
        const SqlPiece mark{share == rows.Float("ACIK", row) ? "odendi" : "c_yedek1"};  // settled, or paid in part
        // One statement for all three tables, as the detail needs the new key of its master.
        // PostgreSQL carries out both inserts although the update reads neither. The refund's key
        // goes into i_yedek1 of both rows, by which RemoveRefundRows finds them.
        statements.push_back(Sql(
            "with master as (insert into tblkrtodemetradetmas (sube_kodu,kartkodu,hesapozettarih,odemetarihi,"
            "hesaplananhesapozettutari,hesapozetitutari,toplamodemetutari,c_yedek2,v_yedek1,i_yedek1)"
            " values (%1,%2,%3,%3,%4,%4,%4,'I',%5,%6) returning inckeyno),"
            " detail as (insert into tblkrtodemetradet (sube_kodu,masinckeyno,odemeinckeyno,belgeno,satirodemetutari,"
            "c_yedek2,i_yedek1) select %1,inckeyno,%7,%5,%4,'I',%6 from master)"
            " update tblkartodemetra set odenentutar=coalesce(odenentutar,0)+%4, c_yedek2='I', %8='E'"
            " where inckeyno=%7",
            NeededSession().Branch(), rows.Text("KARTKODU", row), day, share, item.IadeFaturaNo, refund,
            rows.Integer("INCKEYNO", row), mark)
                                 .toStdString());
    };
    double left = line.Tutar;
    // Each round takes the instalments of one payment, which the sort order keeps together. A
    // refund of 500 over payments with 300 and 400 left takes 300 from the first and 200 from the
    // second.
    for (int first = 0, end = 0; first < rows.RowCount() && left > 0; first = end) {
        std::vector<double> open;
        for (; end < rows.RowCount() && rows.Integer("ODEME", end) == rows.Integer("ODEME", first); end++)
            open.push_back(rows.Float("ACIK", end));
        const double part = std::min(left, rows.Float("KALAN", first));
        const std::vector<double> shares = RefundShares(part, open, decimals);
        for (size_t i = 0; i < shares.size(); i++)
            if (shares[i] > 0)
                pay(first + int(i), shares[i]);
        // Rounded, so that a tiny binary remainder does not start another round.
        left = RoundToDecimals(left - part, decimals);
    }
    if (!statements.empty())
        Database().runMany(statements);
}

// Money comes back in the currency in which it went, at the rate of that day.
static TTahsilatList InCurrencyOf(const std::vector<TTahsilatList>& paid, TTahsilatList refund, int decimals)
{
    // Cash is looked up by its code. When the refund goes another way than the purchase was paid,
    // the first way to pay gives the currency.
    const auto sameWay = std::ranges::find(
        paid, refund.TahTipi == ttNakit ? kCashCode : refund.SozKodu, &TTahsilatList::SozKodu);
    const auto way = sameWay != paid.end() ? sameWay : paid.begin();
    if (way == paid.end() || way->Tutar == 0 || refund.DovTip)
        return refund;
    // If 1000 was paid as 50 in currency at a rate of 20, a refund of 250 is a quarter and gives
    // back 12.5.
    const long double part = (long double)refund.Tutar / way->Tutar;
    refund.DovTip = way->DovTip;
    refund.DovTutar = RoundToDecimals(part * way->DovTutar, decimals);
    refund.Kur = way->Kur;
    refund.CariDovTip = way->CariDovTip;
    refund.CariDovizTutar = RoundToDecimals(part * way->CariDovizTutar, decimals);
    return refund;
}

void TKKIadeObject::PostMovements(const TIadeKalemBilgi& item, const std::vector<int>& refunds) const
{
    const std::vector<TTahsilatList> paid = OdemeKayitlariOku(item.Entegrefkey);
    // refunds[i] is the key of the row written for Satirlar[i], so both must keep the same order
    // and length.
    for (size_t i = 0; i < refunds.size(); i++) {
        TKKObject movements;
        movements.FInputRec = FInputRec;
        movements.FInputRec.IadeMi = true;
        if (OfReceipt())
            movements.FInputRec.Entegrefkey = KeyOfRefund(refunds[i]);
        movements.FInputList = {InCurrencyOf(paid, item.Satirlar[i], FInputRec.FNDSVal[ndstDovTutar])};
        movements.FaturaCariyeYaz = FCariyeYaz;
        CardStep("Firma İade kayıtları oluşturulurken hata oluştu.", [&] { movements.KKKayitlariOlustur(true); });
        if (OfReceipt())
            movements.IadeNoGuncelle(0, refunds[i]);
        movements.KKHesaplaraIsle(true, true, true);
    }
}

void TKKIadeObject::IadeHesaplaraIsle()
{
    // The old rows must go before new ones are written, else saving a return again would count its
    // refunds twice against the payment.
    if (!OfReceipt())
        TakeBack({});
    for (const TIadeKalemBilgi& item : IadeList) {
        int match = 0;
        std::vector<int> refunds;
        CardStep("Fatura eşleme bilgileri kaydedilirken hata oluştu!", [&] { match = WriteMatch(item); });
        CardStep("firma iade bilgileri kaydedilirken hata oluştu!", [&] {
            // The refund row comes first, because its statement payments carry its key.
            for (const TTahsilatList& line : item.Satirlar) {
                refunds.push_back(WriteRefund(item, line, match));
                if (line.TahTipi == ttKrediKarti)
                    PayStatements(item, line, refunds.back());
            }
        });
        // Reads the tables, so it can only judge after the rows of this item are written, and it
        // stops an excess before movements are posted.
        NeedRefundsWithinPayment(item.Entegrefkey);
        PostMovements(item, refunds);
    }
}

// ---- Cancelling

void TKKIadeObject::IadeIptal(const std::vector<int>& FirmaIncKeyNo)
{
    TakeBack(FirmaIncKeyNo);
    // This empties FInputRec as well, so the document must be filled in again before the object is
    // used once more.
    Yenile();
}

// What the refunds have paid is open again, and their rows go; a match goes with its last refund.
static void RemoveRefundRows(const std::vector<int>& refunds, const std::vector<int>& matches)
{
    const SqlPiece keys{KeyList(refunds)};
    std::vector<std::string> statements;
    // The order matters: the update reads the details that the next statement deletes, and a match
    // can go only after its refunds. Details are summed per instalment, as an update would
    // otherwise take just one of several. If 300 was paid and 100 is taken back, 200 stays and
    // c_yedek1 is 'E'; if all 300 goes, it is 'H'. The 'I' stays while another refund still pays
    // on that instalment.
    for (const QString& statement :
        {Sql("update tblkartodemetra k set odenentutar=k.odenentutar-d.tutar, odendi='H',"
             " c_yedek1=case when k.odenentutar>d.tutar then 'E' else 'H' end, c_yedek2=(select max(o.c_yedek2)"
             " from krtodemetradet o where o.odemeinckeyno=k.inckeyno and o.c_yedek2='I' and o.i_yedek1 not in %1)"
             " from (select odemeinckeyno, sum(satirodemetutari) tutar from krtodemetradet where c_yedek2='I'"
             " and i_yedek1 in %1 group by odemeinckeyno) d where d.odemeinckeyno=k.inckeyno",
             keys),
            Sql("delete from krtodemetradet where c_yedek2='I' and i_yedek1 in %1", keys),
            Sql("delete from krtodemetradetmas where c_yedek2='I' and i_yedek1 in %1", keys),
            Sql("delete from firmakkiade where inckeyno in %1", keys),
            Sql("delete from fatiadeesleme e where inckeyno in %1 and not exists"
                " (select 1 from firmakkiade where iadeeslemeinckey=e.inckeyno)",
                SqlPiece{KeyList(matches)})})
        statements.push_back(statement.toStdString());
    Database().runMany(statements);
}

void TKKIadeObject::TakeBack(const std::vector<int>& only) const
{
    const QString own = OfReceipt()
        ? Sql("e.fattip='3' and e.entegrefkey=%1", FInputRec.Entegrefkey)
        : Sql("e.fattip='1' and e.fatno=%1 and e.cari_kodu=%2", FInputRec.BelgeNo, FInputRec.CKod);
    const QString chosen = only.empty() ? QString() : " and r.inckeyno in " + KeyList(only);
    // The left join also brings a match that has no refund, so that it is deleted with the others.
    const CachedRows found(Database().run("select r.inckeyno, e.inckeyno esleme from fatiadeesleme e"
                                          " left join firmakkiade r on r.iadeeslemeinckey=e.inckeyno where "
        + (own + chosen).toStdString()));
    // Fewer rows than keys asked for means that some refunds are already gone, and then nothing is
    // cancelled.
    if (found.RowCount() < int(only.size()))
        RaiseWarning(Msg(34252, "Another user has changed the receipt"));
    if (!found.Found())
        return;
    std::vector<int> refunds, matches;
    QStringList postings;
    for (int i = 0; i < found.RowCount(); i++) {
        refunds.push_back(found.Integer("INCKEYNO", i));
        matches.push_back(found.Integer("ESLEME", i));
        postings += KeyOfRefund(refunds.back());
    }
    RemoveRefundRows(refunds, matches);
    // The refunds of a quick payment are cancelled one key at a time; those of a return share its
    // key and need one call.
    for (const QString& key : OfReceipt() ? postings : QStringList(FInputRec.Entegrefkey)) {
        TKKObject movements;
        movements.FInputRec = FInputRec;
        movements.FInputRec.Entegrefkey = key;
        movements.KKIptal(true, true);
    }
}
