/*
 * Posts a return of purchases paid by card and can undo that posting. For each returned item, a
 * match row links the return to the purchase, one refund row per payment line hangs on that match,
 * and card lines then pay off the purchase's open instalments. The refund key is stamped on the
 * statement payments it causes, and TakeBack later finds them by it. Posting begins with TakeBack,
 * so posting the same return twice replaces the first result. The work is spread over many
 * statements that depend on each other's keys, so it belongs in one transaction.
 */
#include "module/banking/card_refunds.h"
#include "module/banking/card_object.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

// Appends the returning clause itself, so the insert passed in must end after its values and add
// one row. Only the first column of the first row is read. std::stoi throws when the key does not
// fit an int.
static int NewKey(const std::string& insert, std::initializer_list<db::Cell> values)
{
    return std::stoi(std::string(*Database().run(insert + " returning inckeyno", values)->text(0, 0)));
}

// The refund pays the instalments that are still open, the earliest first.
void TKKIadeObject::PayStatements(const TIadeKalemBilgi& item, const TTahsilatList& line, int refund)
{
    // The purchase is found by its own Entegrefkey and the card, while IadeFaturaNo is only
    // written along as the document number.
    const db::Cell branch = WholeCell(NeededSession().Branch()), key = TextCell(item.Entegrefkey),
                   card = TextCell(line.SozKodu), purchase = TextCell(item.IadeFaturaNo);
    // The sign of the line does not matter here: -250 and 250 both pay 250.
    double left = std::abs(line.Tutar);
    const CachedRows open(Database().run(
        "select k.inckeyno, k.hesozettarih, k.tutar-coalesce(k.odenentutar,0) acik from kartodemetra k "
        "where k.entegrefkey=$1 and k.kartkodu=$2 and coalesce(k.odendi,'H')<>'E'"
        " and k.tutar>coalesce(k.odenentutar,0) order by k.hesozettarih, k.inckeyno",
        {key, card}));
    // With 250 to refund and three open instalments of 100, the passes pay 100, 100 and 50. The
    // third instalment stays open with 50.
    for (int i = 0; i < open.RowCount() && left > 0; i++) {
        const double paid = std::min(left, open.Float("ACIK", i));
        // The exact comparison of doubles works because std::min hands back the open amount itself
        // when it is the smaller one.
        const bool settled = paid == open.Float("ACIK", i);
        QDateTime statement = open.Date("HESOZETTARIH", i);
        // A refund cannot go on a statement dated before the return. An instalment of 10 January
        // with a return of 15 March moves to 10 April.
        while (statement < FInputRec.BelgeTarih)
            statement = statement.addMonths(1);
        // Each payment gets a statement head of its own, with the same amount as calculated,
        // stated and paid. The 'I' in c_yedek2 and the refund key in i_yedek1 are what TakeBack
        // selects by, here and in the detail row below.
        const int master = NewKey(
            "insert into tblkrtodemetradetmas "
            "(sube_kodu,kartkodu,hesapozettarih,hesaplananhesapozettutari,hesapozetitutari,"
            "toplamodemetutari,odemetarihi,c_yedek2,v_yedek1,i_yedek1)"
            " values ($1,$2,$3,$4,$4,$4,$3,'I',$5,$6)",
            {branch, card, TextCell(FormatDateStr(statement)), NumberCell(paid), purchase, WholeCell(refund)});
        Database().run("insert into tblkrtodemetradet "
                       "(sube_kodu,masinckeyno,odemeinckeyno,belgeno,satirodemetutari,c_yedek2,i_yedek1) values "
                       "($1,$2,$3,$4,$5,'I',$6)",
            {branch, WholeCell(master), WholeCell(open.Integer("INCKEYNO", i)), purchase, NumberCell(paid),
                WholeCell(refund)});
        // A settled instalment gets odendi 'E' and drops out of the query above. One paid in part
        // keeps its odendi and gets c_yedek1 'E' instead.
        Database().run(
            "update tblkartodemetra set odenentutar=coalesce(odenentutar,0)+$1, c_yedek2='I', odendi=case when $2='E' "
            "then 'E' else odendi end, c_yedek1=case when $2='E' then c_yedek1 else 'E' end where inckeyno=$3",
            {NumberCell(paid), settled ? "E" : "H", WholeCell(open.Integer("INCKEYNO", i))});
        // Rounding removes the binary remainder of the subtraction, which could otherwise keep the
        // loop going for a tiny payment.
        left = RoundToDecimals((long double)left - paid, FInputRec.FNDSVal[ndstTutar]);
    }
}

// All returns together bring a card no more than it paid. Those of one supplier wait for each other at his account.
static void CheckCardsOf(const TIadeKalemBilgi& item)
{
    if (std::ranges::count(item.Satirlar, ttKrediKarti, &TTahsilatList::TahTipi) == 0)
        return;
    // The sums cover the whole purchase, including earlier returns: with 500 paid by a card, 300
    // returned before and 250 now, 550 is over. A card without refunds compares with null and is
    // left out, and so is cash.
    const CachedRows over(Database().run(
        "select krtkodu from odeme o where entegrefkey=$1 group by krtkodu having sum(tutar)<(select sum(r.iadetutari)"
        " from firmakkiade r join fatiadeesleme e on e.inckeyno=r.iadeeslemeinckey"
        " where e.entegrefkey=$1 and r.iadeturu=o.krtkodu) and krtkodu<>'NAKİT'",
        {TextCell(item.Entegrefkey)}));
    if (over.Found())
        RaiseWarning(Msg(23004, "Card %1 would get back more than it paid for %2.")
                         .arg(over.Text("KRTKODU"), item.IadeFaturaNo));
}

void TKKIadeObject::IadeHesaplaraIsle()
{
    TakeBack();
    const db::Cell branch = WholeCell(NeededSession().Branch());
    for (const TIadeKalemBilgi& item : IadeList) {
        // TakeBack looks this row up by fatno, cari_kodu and fattip, so the values written here
        // and those searched for there must stay the same.
        const int match = NewKey("insert into tblfatiadeesleme "
                                 "(sube_kodu,fatno,fatsirano,fattip,cari_kodu,iadefatno,iadefatsirano,entegrefkey,"
                                 "d_yedek1) values ($1,$2,$3,$4,$5,$6,$7,$8,current_date)",
            {branch, TextCell(FInputRec.BelgeNo), WholeCell(item.Sira), FInputRec.KaynakMdl == kmKasa ? "3" : "1",
                TextCell(FInputRec.CKod), TextCell(item.IadeFaturaNo), WholeCell(item.IadeFaturaSira),
                TextCell(item.Entegrefkey)});
        TKKObject rows;  // under the return's own key: the purchase keeps its rows untouched
        rows.FInputRec = FInputRec;
        rows.FInputRec.IadeMi = true;
        rows.FInputList = item.Satirlar;
        rows.FaturaCariyeYaz = FCariyeYaz;
        rows.KKKayitlariOlustur(true);
        for (const TTahsilatList& line : item.Satirlar) {
            const int refund = NewKey("insert into tblfirmakkiade "
                                      "(sube_kodu,iadebelgeno,iadebelgetip,iadeeslemeinckey,iadeturu,iadetutari,"
                                      "i_yedek1,puaniadesi) values ($1,$2,$3,$4,$5,$6,$7,$8)",
                {branch, TextCell(item.IadeFaturaNo), FInputRec.KaynakMdl == kmKasa ? "3" : "2", WholeCell(match),
                    line.TahTipi == ttNakit ? "NAKİT" : TextCell(line.SozKodu), NumberCell(line.Tutar),
                    WholeCell(item.Sira), line.CRapKod1 == "E" ? "E" : "H"});
            // Cash and other kinds of payment get their refund row only; instalments exist just
            // for card lines.
            if (line.TahTipi == ttKrediKarti)
                PayStatements(item, line, refund);
        }
        // The check has to follow the loop because it adds up the refund rows written there.
        CheckCardsOf(item);
        rows.KKHesaplaraIsle(true, true, true);
    }
}

void TKKIadeObject::IadeIptal()
{
    // TakeBack reads the document number, customer and source module from FInputRec, which Yenile
    // empties.
    TakeBack();
    Yenile();
}

// What the return has paid is open again, and its rows go.
void TKKIadeObject::TakeBack()
{
    // The left join also finds a match without refund rows. A match with several refunds comes
    // back once for each, so its key can repeat in the list, which does no harm in the delete.
    const CachedRows refunds(
        Database().run("select r.inckeyno, e.inckeyno esleme from fatiadeesleme e left join firmakkiade r on "
                       "r.iadeeslemeinckey=e.inckeyno where e.fatno=$1 and e.cari_kodu=$2 and e.fattip=$3",
            {TextCell(FInputRec.BelgeNo), TextCell(FInputRec.CKod), FInputRec.KaynakMdl == kmKasa ? "3" : "1"}));
    if (!refunds.Found())
        return;
    QStringList keys, matches;
    for (int i = 0; i < refunds.RowCount(); i++) {
        keys += QString::number(refunds.Integer("INCKEYNO", i));
        matches += QString::number(refunds.Integer("ESLEME", i));
    }
    const std::string in = "(" + keys.join(',').toStdString() + ")";
    // This must run before the deletes, since it reads the payments they remove. They are summed
    // per instalment first, because an update joined to several rows would apply just one of them.
    // With 100 paid and 40 taken back, 60 remains and c_yedek1 is 'E'; with all 100 taken back it
    // is 'H'. The mark 'I' survives only while another refund still has a payment on the
    // instalment.
    Database().run("update tblkartodemetra k set odenentutar=k.odenentutar-d.tutar, odendi='H', c_yedek1=case when "
                   "k.odenentutar>d.tutar then 'E' else 'H' end,"
                   " c_yedek2=case when exists (select 1 from krtodemetradet o where o.odemeinckeyno=k.inckeyno and "
                   "o.c_yedek2='I' and o.i_yedek1 not in "
        + in
        + ") then 'I' end"
          " from (select odemeinckeyno, sum(satirodemetutari) tutar from krtodemetradet where c_yedek2='I' and "
          "i_yedek1 in "
        + in + " group by odemeinckeyno) d where d.odemeinckeyno=k.inckeyno");
    for (const char* table : {"krtodemetradet", "krtodemetradetmas"})
        Database().run(std::string("delete from ") + table + " where c_yedek2='I' and i_yedek1 in " + in);
    Database().run("delete from firmakkiade where inckeyno in " + in);
    Database().run("delete from fatiadeesleme where inckeyno in (" + matches.join(',').toStdString() + ")");
    TKKObject rows;
    rows.FInputRec = FInputRec;
    rows.FaturaCariyeYaz = FCariyeYaz;
    rows.KKIptal(true, true);
}
