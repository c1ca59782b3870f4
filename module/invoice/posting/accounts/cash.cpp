/*
 * Writes the cash register row of a document that is paid at once, and takes back what its stored
 * version wrote. KasaHareketiIsle inserts a row into TBLKASA under the document's PostingKey and
 * branch with GECERLI 'E'; TakeBackCash finds rows by those same three values, so the two have to
 * change together. The registers that TakeBackCash returns go to NeedCashTakenBack, which looks at
 * their limits after the fact. For a register kept in a currency, InCurrencyOfRegister works out
 * the second amount.
 */
#include "module/invoice/posting/accounts/cash.h"
#include "module/banking/cash_registers.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/base/errors.h"

// As it was stored. A trial has nothing there.
std::vector<TCashTakenBack> TakeBackCash(const TGnlFat& fat)
{
    if (fat.IsKasayaIslemeFlagSet())
        return {};
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const db::Cell document = PostingKey(fat.EskiUst).toStdString(), place = std::to_string(fat.FSube_Kodu);
    // Each valid row gets a mirror with 'G' and 'C' exchanged, marked 'H' from the start. It bears
    // the user at work now, not the one of the first row. The text is cut to 91 characters because
    // the suffix takes 9, which keeps it within 100.
    const CachedRows written(database.run(
        "insert into tblkasa "
        "(sube_kodu,ksmas_kod,cari_muh,kod,plasiyer_kodu,io,tutar,fisno,tarih,kull_id,aciklama,tip,proje_kodu,kur,"
        "doviztut,kaynak,entegrefkey,krtsozmasinckeyno,taksit,gecerli)"
        " select sube_kodu,ksmas_kod,cari_muh,kod,plasiyer_kodu,case io when 'G' then 'C' else 'G' "
        "end,tutar,fisno,tarih,$3,left(aciklama,91)||' DÜZELTME',tip,proje_kodu,kur,doviztut,kaynak,entegrefkey,"
        "krtsozmasinckeyno,taksit,'H' from tblkasa where entegrefkey=$1 and sube_kodu=$2 and gecerli='E' order by sira "
        "returning ksmas_kod,tarih,io",
        {document, place, std::to_string(NeededSession().User())}));
    // Must follow the insert, which picks its rows by gecerli='E': the other way round there would
    // be nothing left to mirror.
    database.run(
        "update tblkasa set gecerli='H' where entegrefkey=$1 and sube_kodu=$2 and gecerli='E'", {document, place});
    std::vector<TCashTakenBack> taken;
    // IO is that of the mirror here. 'C' means that the first row had put money in, so only such
    // registers lose some now. One with several of these rows is listed several times.
    for (int row = 0; row < written.RowCount(); row++)
        if (written.Text("IO", row) == "C")
            taken.push_back({written.Text("KSMAS_KOD", row), written.Date("TARIH", row)});
    return taken;
}

void NeedCashTakenBack(const TGnlFat& fat, const std::vector<TCashTakenBack>& taken)
{
    for (const auto& [code, day] : taken) {
        // The lock on the card comes before the limit is looked at, and lasts until the
        // transaction ends.
        Database().run(
            Sql("select 1 from tblkasamas where sube_kodu=%1 and ksmas_kod=%2 and kontrolturu in ('E','G') for "
                "no key update",
                fat.FSube_Kodu, code)
                .toStdString());  // nobody spends it beside
        // The amounts are 0 because the opposite rows are written already and nothing more is
        // about to leave the register.
        if (const TKasaBakKont limit = KasaLimitKontrol(fat.FSube_Kodu, code, 'C', day, 0, 0);
            limit.BakSonuc && limit.KasaKontPol == "D")
            RaiseWarning(limit.UyariStr + ' ' + GetModuleMessageText(6808, 255));
    }
}

// A register of dollars gets dollars, whatever the goods are priced in. Where all of them are in its currency, the
// document says how many. Else its total is exchanged, at the rate of those that are, or that of the day.
static double InCurrencyOfRegister(const TGnlFat& document, int currency, const QString& code)
{
    const TUstBilgiler& header = document.Ust;
    double rate = 0;
    bool all = true;
    // Lines without a price are passed over. The first one in the register's currency gives the
    // rate: a price of 320 that is 10 in the currency makes 32. If no line has a price, `all`
    // stays true and the header's DovizTut counts.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->STra_BF != 0) {
            const bool same = line->STra_DOVTIP == currency && document.Totals.DovizliKalem(*line);
            if (same && rate == 0)
                rate = line->STra_BF / ForeignPriceOf(document, *line);
            all &= same;
        }
    if (all && header.DovizTut != 0)
        return std::fabs(header.DovizTut);
    if (rate == 0)
        rate = RateOn({.currency = currency, .day = header.Tarih, .customer = header.Cari.Kod});
    if (rate <= 0)
        RaiseWarning(code + ": " + Msg(28020, "There is no exchange rate for the day of the document."));
    // At a rate of 32, a total of 3,200 becomes 100. The sign is dropped, as IO tells the
    // direction.
    return RoundToDecimals(std::fabs((long double)header.GenelToplam) / rate, document.NDSVal[ndstDovTutar]);
}

// An invoice whose returned goods are worth more than the others pays out instead of taking in.
bool TDocumentAccounts::KasaHareketiIsle(
    const QString& KasaKodu, QChar, const TGnlFatNo& BelgeNo, double Tutar, bool LimitsizMi)
{
    // True means that nothing failed, not that a row was written.
    if (Tutar == 0 || Flagler.contains(fgKasayaIsleme) || document.IsTalepTeklif() || document.Cards.KrediKartiVar()
        || document.Cards.FirmaKrediKartiVar())
        return true;
    const TBasisClass& session = NeededSession();
    try {
        TXQuery q;
        if (!q.RecSQL("Select DOVIZLI, DOVIZTIPI From TBLKASAMAS Where KSMAS_KOD = " + QuotedSQLStr(KasaKodu)
                + " And SUBE_KODU = " + QString::number(FSube_Kodu))) {
            if (FHata)
                FHata->Ekle(
                    false, 0, 0, THataTip::htIkaz, Msg(9110, "There is no cash register %s.").replace("%s", KasaKodu));
            return false;
        }
        const int currency = q.Fields(0).AsString() == "E" ? q.Fields(1).AsInteger() : 0;
        const double inForeign = currency ? InCurrencyOfRegister(document, currency, KasaKodu) : 0;
        // Two equal answers give 'G', money in: a sale of 100 does, one of -50 gives 'C', and so
        // does a purchase of 100. The sign has to be read before the next line drops it.
        const QChar direction = (AltFatGC[FAltFat] == 'C') == (Tutar > 0) ? 'G' : 'C';
        Tutar = std::fabs(Tutar);
        if (!LimitsizMi)
            if (const TKasaBakKont limit = KasaLimitKontrol(
                    FSube_Kodu, KasaKodu, direction, Ust.Tarih, Tutar, inForeign);
                limit.BakSonuc && limit.KasaKontPol == "D")
                RaiseWarning(limit.UyariStr + ' ' + GetModuleMessageText(6808, 255));

        q.TableName = "TBLKASA";
        q.AfterInsertOpr = aiNone;
        q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(FSube_Kodu));
        // No row meets the condition: the query brings only the columns, which Insert needs for
        // its empty row.
        q.RecSQL("Select * From TBLKASA Where 1=2");
        q.Insert();
        const auto set = [&](const char* column, const QVariant& value) { q.FieldByName(column).Set(value); };
        set("KSMAS_KOD", KasaKodu);
        set("CARI_MUH", "C");
        set("KOD", QString(Ust.Cari.Kod));
        set("PLASIYER_KODU", QString(Ust.Pla_Kodu));
        set("IO", QString(direction));
        set("TUTAR", Tutar);
        set("FISNO", QString(BelgeNo));
        set("TARIH", Ust.Tarih);
        set("KULL_ID", session.User());
        set("ACIKLAMA", Ust.Cari.Isim.left(20) + ".FT.:" + BelgeNo);
        set("KAYNAK", 0);
        set("ENTEGREFKEY", PostingKey(Ust));
        set("KRTSOZMASINCKEYNO", 0);
        set("TAKSIT", 0);
        set("GECERLI", "E");
        set("TIP", "F");
        if (session.State().ProjeUygulamasiVar == 'E')
            set("PROJE_KODU", QString(Ust.Proje_Kodu));
        // The rate is worked back from both amounts, so that it fits them after rounding: 3,200
        // against 100 stores 32.
        if (inForeign != 0) {
            set("KUR", Tutar / inForeign);
            set("DOVIZTUT", inForeign);
        }
        q.Post();
        return true;
    } catch (const EKorvanWarning&) {  // tells the user why on its own
        throw;
    } catch (const std::exception& error) {
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
