#include "module/banking/cash_registers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/base/errors.h"

// A negative amount takes back an earlier movement of the document: the opposite row, and both are no longer valid. The limits of the register do not
// stand against that, only against what is new.
bool TGnlFat::KasaHareketiIsle(const QString& KasaKodu, QChar, const TGnlFatNo& BelgeNo, double Tutar, bool LimitsizMi)
{
    if (Tutar == 0 || Flagler.contains(fgKasayaIsleme) || IsTalepTeklif() || KrediKartiVar() || FirmaKrediKartiVar())
        return true;
    const TBasisClass& session = NeededSession();
    const bool takenBack = Tutar < 0;
    const TUstBilgiler& header = takenBack ? EskiUst : Ust;
    const QString key = PostingKey(header);
    try {
        TXQuery q;
        if (!q.RecSQL("Select DOVIZLI, DOVIZTIPI From TBLKASAMAS Where KSMAS_KOD = " + QuotedSQLStr(KasaKodu) + " And SUBE_KODU = " + QString::number(FSube_Kodu))) {
            if (FHata)
                FHata->Ekle(false, 0, 0, THataTip::htIkaz, GetModuleMessageText(9110, 1).replace("%s", KasaKodu));
            return false;
        }
        const int currency = q.Fields(0).AsString() == "E" ? q.Fields(1).AsInteger() : 0;
        const TGnlKalem* first = FGnlKalemler.IlkKalem();
        const bool foreign = currency && first && first->STra_DOVTIP == currency && header.DovizTut > 0;
        const QChar direction = (AltFatGC[FAltFat] == 'C') != takenBack ? 'G' : 'C';
        if (!LimitsizMi && !takenBack)
            if (const TKasaBakKont limit = KasaLimitKontrol(FSube_Kodu, KasaKodu, direction, header.Tarih, Tutar, foreign ? header.DovizTut : 0); limit.BakSonuc && limit.KasaKontPol == "D")
                RaiseWarning(limit.UyariStr + ' ' + GetModuleMessageText(6808, 255));
        if (takenBack)
            q.Execute("Update TBLKASA Set GECERLI = 'H' Where ENTEGREFKEY = " + QuotedSQLStr(key) + " And SUBE_KODU = " + QString::number(FSube_Kodu));

        q.TableName = "TBLKASA";
        q.AfterInsertOpr = aiNone;
        q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(FSube_Kodu));
        q.RecSQL("Select * From TBLKASA Where 1=2");
        q.Insert();
        const auto set = [&](const char* column, const QVariant& value) { q.FieldByName(column).Set(value); };
        set("KSMAS_KOD", KasaKodu);
        set("CARI_MUH", "C");
        set("KOD", QString(header.Cari.Kod));
        set("PLASIYER_KODU", QString(header.Pla_Kodu));
        set("IO", QString(direction));
        set("TUTAR", std::abs(Tutar));
        set("FISNO", QString(BelgeNo));
        set("TARIH", header.Tarih);
        set("KULL_ID", session.User());
        set("ACIKLAMA", header.Cari.Isim.left(20) + ".FT.:" + BelgeNo + (takenBack ? " DÜZELTME" : ""));
        set("KAYNAK", 0);
        set("ENTEGREFKEY", key);
        set("KRTSOZMASINCKEYNO", 0);
        set("TAKSIT", 0);
        set("GECERLI", takenBack ? "H" : "E");
        set("TIP", "F");
        if (session.State().ProjeUygulamasiVar == 'E')
            set("PROJE_KODU", QString(header.Proje_Kodu));
        if (foreign) {
            set("KUR", std::abs(Tutar) / header.DovizTut);
            set("DOVIZTUT", header.DovizTut);
        }
        q.Post();
        return true;
    } catch (const EKorvanWarning&) {                   // tells the user why on its own
        throw;
    } catch (const std::exception& error) {
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
