#include "module/core/session/session.h"
#include "module/data/xquery.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"

static TKorvanBaseDbConnection& Database() { return NeededSession().Connection(); }

// A row that takes the place of the document's earlier one.
template <class F> static void Append(const char* table, int branch, const F& fill)
{
    TXQuery q;
    q.TableName = table;
    q.AfterInsertOpr = aiNone;
    q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(branch));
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
    if (!HasWaybillExtras(*this) || Ust.Gib_Fatirs_No.isEmpty())
        return;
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
