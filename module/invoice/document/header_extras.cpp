/*
 * Keeps the rows that accompany a header in tables of their own: e-waybill data, produce-exchange
 * costs, foreign trade and direct debit. The two insert methods delete the earlier row first and
 * then write a new one through Append, so saving again does not pile up rows. Each insert and its
 * delete share one test of kind and parameters. That test reads the header as it stands, so the
 * fields it looks at must be right before either is called.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/xquery.h"
#include "module/invoice/document/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"
#include "platform/database/schema.h"

static TKorvanBaseDbConnection& Database() { return NeededSession().Connection(); }

// A row that takes the place of the document's earlier one.
template <class F> static void Append(const char* table, int branch, const F& fill)
{
    TXQuery q;
    q.TableName = table;
    q.AfterInsertOpr = aiNone;
    q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(branch));
    // The condition is never true: the query brings the columns without a row, and Insert then
    // adds the only one. Append removes nothing itself, so callers delete first.
    q.RecSQL(QString("Select * From ") + table + " Where 1=2");
    q.Insert();
    fill(q);
    q.Post();
}

static bool HasWaybillExtras(const TGnlFat& fat)
{
    const TAltFat kind = fat.Ust.FtIrSip;
    return fat.Prm.EIRSALIYE && fat.Ust.EBelgeKont == 1 && (kind == afSIrs || kind == afDepo || kind == afLokalDepo || kind == afAmbarC);
}

void TGnlFat::DeleteEIrsaliyeEkBilgiler()
{
    if (HasWaybillExtras(*this))
        Database().run("delete from tbleirsek where gib_fatirs_no=$1", {Ust.Gib_Fatirs_No.toStdString()});
}

void TGnlFat::InsertEIrsaliyeEkBilgiler()
{
    // The row is found again by this number alone, so without one nothing is written.
    if (!HasWaybillExtras(*this) || Ust.Gib_Fatirs_No.isEmpty())
        return;
    // The customer's template fills in only where the extras have no number yet; data the document
    // already has is not overwritten.
    if (EIrsEkBilgiler.GIB_FATIRS_NO.isEmpty() && Prm.CARISABLON && !Ust.Cari.SablonKodu.isEmpty()) {
        TXQuery q;
        q.SQL.SetText("Select * From EIRSABLON Where TEMPLATEID = $0");
        if (q.RecParam({Ust.Cari.SablonKodu}))
            ReadEIrsSablonRecord(q, EIrsEkBilgiler);
    }
    DeleteEIrsaliyeEkBilgiler();
    Append("TBLEIRSEK", Ust.Sube, [&](TXQuery& q) { WriteEIrsEkRecord(q, EIrsEkBilgiler, Ust); });
}

static bool HasExchangeCosts(const TGnlFat& fat) { return fat.Prm.HALFATURASI && fat.Ust.HalFaturasi == THalFatTip::ftHalKomisyon && fat.IsFatura(); }

void TGnlFat::DeleteHalMasrafEk()
{
    if (HasExchangeCosts(*this))
        Database().run("delete from tblhalmasrafek where sube_kodu=$1 and fatirsno=$2 and ckod=$3 and fkod=$4",
                       {std::to_string(Ust.Sube), Ust.FatIrs_No.toStdString(), Ust.Cari.Kod.toStdString(), std::string(1, AltFatKod[Ust.FtIrSip])});
}

void TGnlFat::InsertHalMasrafEk()
{
    if (!HasExchangeCosts(*this))
        return;
    DeleteHalMasrafEk();
    Append("TBLHALMASRAFEK", Ust.Sube, [&](TXQuery& q) { WriteHalEkRecord(q, FatHalEkBilgiler, Ust); });
}

// ---- Foreign trade and direct debit are parts of their own: where their tables are missing there is nothing to delete

static void DeleteFrom(const char* table, const std::string& condition, std::initializer_list<db::Cell> values)
{
    // Table and condition are joined into the statement as they are, so callers pass fixed text
    // there and hand over changing values as parameters.
    if (db::CatalogueOf(table))
        Database().run(std::string("delete from ") + table + " where " + condition, values);
}

void TGnlFat::IhracatDosyasiSil()
{
    if (!IsIhracatKayitli(*this))
        return;
    // This table is keyed by the number alone. In the three others the number stands in both
    // dosyano and fatirs_no, hence $1 twice.
    DeleteFrom("TBLIHRDOSYAMAS", "dosyano=$1", {Ust.FatIrs_No.toStdString()});
    for (const char* table : {"TBLCEKILIST", "TBLIHRNAKLIYETRA", "TBLIHRAKREDATIF"})
        DeleteFrom(table, "dosyano=$1 and fatirs_no=$1 and ftirsip=$2 and cari_kod=$3", {Ust.FatIrs_No.toStdString(), std::string(1, AltFatKod[Ust.FtIrSip]), Ust.Cari.Kod.toStdString()});
}

void TGnlFat::DeleteIhracatEfatCekilist(int KalemInckeyno) { DeleteFrom("TBLCEKILIST", "i_yedek1=$1", {std::to_string(KalemInckeyno)}); }

// What the bank has processed stays, and is reported.
void TGnlFat::DeleteEHODBS(bool DBSKontrol)
{
    if (!db::CatalogueOf("TBLEHODBS"))
        return;
    // A filled EskiUst goes before Ust: the rows are sought under its number, customer and branch.
    const TUstBilgiler& u = EskiUst.FatIrs_No.isEmpty() ? Ust : EskiUst;
    const db::Cell number = u.FatIrs_No.toStdString(), customer = u.Cari.Kod.toStdString();
    // Rows with a state above 0 are only reported, and only when the caller asks and there is an
    // error list. The delete takes those with state 0.
    if (DBSKontrol && FHata && Database().run("select 1 from tblehodbs where fatura_no=$1 and cari_kodu=$2 and dbs_durum>0", {number, customer})->rows())
        FHata->Ekle(false, 0, 0, THataTip::htIkaz, GetModuleMessageText(5886, 1));
    DeleteFrom("TBLEHODBS", "fatura_no=$1 and cari_kodu=$2 and sube_kodu=$3 and dbs_durum=0", {number, customer, std::to_string(u.Sube)});
}

bool TGnlFat::SatisKDVDetayli() const
{
    // The one setting is read twice: it must be switched on and its text must equal Kod2. The
    // session is tested first, so without one the answer is no.
    return !IsDepoBelgesi() && CurrentSession() && ReadSettingBool("FATURA", "SATISKDVDETAY") && ReadSettingValue("FATURA", "SATISKDVDETAY") == QString(Ust.Kod2);
}
