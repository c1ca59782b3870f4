// How long goods travel, when they are loaded, and the freight that an order promised.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/transport_terms.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/mrp/rules/dates/loading_days.h"
#include "module/mrp/rules/dates/lots.h"
#include "module/ui/framework/neighbours.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// Of the agreements that fit, the nearest one with travelling days gives these, and the nearest one that names days of
// delivery gives those. Where the company delivers by the terms of delivery customers, they come first.
double TTransportTerms::NakliyeSuresi(
    QString& teslimatTipi, int& teslimatGunu, QString& extraInfo, const QString& kalemCariKodu, const QString& StokKodu)
{
    teslimatTipi.clear();
    extraInfo.clear();
    teslimatGunu = 0;
    TXQuery q;
    double days = 0;
    QString terms = Sql(
        "Select Case When CARI_KOD Is Null Then 3 When STOK_KODU Is Null Then 2 Else 1 End PLACE, BASTAR,"
        " NAKLIYE_SURESI, TESLIMAT_PERIYOD_TIPI, TESLIMAT_GUNU, TESLIMAT_EXTRAINFO From TBLCARISTOK"
        " Where (CARI_KOD = %1 Or CARI_KOD Is Null) And (STOK_KODU = %2 Or STOK_KODU Is Null)"
        " And Not (CARI_KOD Is Null And STOK_KODU Is Null) And BASTAR <= %3",
        Ust.Cari.Kod, StokKodu, Ust.Tarih);
    if (Prm.TeslimCariBaziYuklemeGunu && !Ust.TesCari.Kod.isEmpty() && DeliveryCustomersApart.IsOn())
        terms += Sql(" Union All Select 0, Null, NAKLIYE_SURESI, TESLIMAT_PERIYOD_TIPI, TESLIMAT_GUNU,"
                     " TESLIMAT_EXTRAINFO From CASABITTESLIM Where CARI_KOD = %1",
            Ust.TesCari.Kod);
    q.RecSQL("Select NAKLIYE_SURESI, TESLIMAT_PERIYOD_TIPI, TESLIMAT_GUNU, TESLIMAT_EXTRAINFO From (" + terms
        + ") T Order By PLACE, BASTAR Desc");
    const auto anyDay = [&] { return teslimatTipi.isEmpty() || teslimatTipi == "G"; };
    for (; !q.Eof() && (days <= 0 || anyDay()); q.Next()) {
        if (days == 0)
            days = q.Fields(0).AsFloat();
        if (!anyDay())
            continue;
        teslimatTipi = q.Fields(1).IsNull() ? QString("G") : q.Fields(1).AsString().left(1);
        teslimatGunu = q.Fields(2).AsInteger();
        extraInfo = q.Fields(3).AsString();
    }

    // Who takes the goods may be farther away.
    const auto factor = [&](const QString& other) {
        return other.compare(Ust.Cari.Kod, Qt::CaseInsensitive) != 0
                && q.RecSQL("Select NAKLIYE_KATSAYISI From CASABIT Where CARI_KOD = " + QuotedSQLStr(other))
            ? q.Fields(0).AsFloat()
            : 0;
    };
    if (const double ofLine = Prm.SATIRBAZITESLIMCARI == 'E' ? factor(kalemCariKodu) : 0; ofLine > 0)
        return days * ofLine;
    const double ofDelivery = Prm.FARKLI_TESLIM_YERI == 'E' ? factor(Ust.TesCari.Kod) : 0;
    return ofDelivery > 0 ? days * ofDelivery : days;
}

static const TSpecialParam loadingNotBefore{
    "FATURA", "YUKLEME_GUNU_GECIKMESIN", 44305, "The day of loading is never before the date of the document."};

// The last loading day from which goods arrive in time. Terms that name no such day are told, and change no date.
QDateTime TTransportTerms::BelgeYuklemeTarihi(
    const QString& kalemCariKodu, const QString& stokKodu, const QDateTime& sipTesTar)
{
    if (IsZeroDate(sipTesTar) || (Ust.FtIrSip != afASip && Ust.FtIrSip != afSSip))
        return sipTesTar;
    TYuklemeKurali rule;
    QString type, info;
    const double travelling = NakliyeSuresi(type, rule.YuklemeGunu, info, kalemCariKodu, stokKodu);
    if (type.isEmpty())
        return sipTesTar;
    rule.YuklemePeriyodu = type[0];
    rule.Gunler = GetEKBILGILER(info);
    QDateTime loading;
    try {
        const QDate delivered = UygunTarihBul(sipTesTar.date(), rule, {stokKodu, {}, Ust.Cari.Kod});
        loading = delivered.addDays(-qint64(StartedLots(travelling))).startOfDay();  // half a day takes a day
    } catch (const EKorvanWarning& fault) {
        ShowMessageDialog(fault.what(), mkWarning);
        return sipTesTar;
    }
    const bool purchase = Ust.FtIrSip == afASip;
    if (Prm.YuklemeGunuHesabindaFirmaTakvimi && (!purchase || Ust.Cari.FirmaTakvimi > 0))
        try {
            loading = GenelVadeBul(purchase ? QString(Ust.Cari.Kod) : QString(), loading);
        } catch (const EKorvanWarning& fault) {  // the installation's own rule failed: it changes nothing
            ShowMessageDialog(QString(fault.what()) + "\r\nDLLName=" + OwnLibrary, mkWarning);
        } catch (const EAbort&) {
            return sipTesTar;
        }
    return Ust.Tarih > loading && loadingNotBefore.IsOn() ? Ust.Tarih : loading;
}

// Each line brings its part of the freight of its order, by weight.
void TTransportTerms::NakliyeDestegi()
{
    if (Ust.FtIrSip != afSFat && Ust.FtIrSip != afSIrs)
        return;
    QStringList orders;
    FGnlKalemler.NumaraListesi(orders, false, nullptr);
    struct Freight {
        double first = 0, second = 0;
    };
    QHash<QString, Freight> perUnit;
    if (!orders.isEmpty())
        for (FQuery2.RecSQL("Select FATIRS_NO, FAT_ALTM1, FAT_ALTM2, TOPLAM_MIK From TBLSIPAMAS Where FTIRSIP = '6' "
                            "And TOPLAM_MIK > 0 And CARI_KODU = "
                 + QuotedSQLStr(Ust.Cari.Kod) + " And FATIRS_NO In " + MultiValueToSqlList(orders)
                 + " And SUBE_KODU In (-1," + QString::number(FSube_Kodu) + ')');
             !FQuery2.Eof(); FQuery2.Next()) {
            const double quantity = FQuery2.Fields(3).AsFloat();
            perUnit.insert(FQuery2.Fields(0).AsString(),
                {FQuery2.Fields(1).AsFloat() / quantity, FQuery2.Fields(2).AsFloat() / quantity});
        }
    const bool firstOnly = FreightSupport.IsOn();
    long double sums[2] = {};
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList()) {
        if (line->STra_SIPNUM.isEmpty() || line->STra_SatIsk == 100 || line->Isk_Flag != itOran || line->ST_NAKT == 0)
            continue;
        const Freight freight = perUnit.value(line->STra_SIPNUM);
        const long double weight = (long double)line->STra_GCMIK * line->ST_BRAGIR;
        sums[0] += weight * freight.first;
        sums[1] += firstOnly ? 0 : weight * freight.second;
    }
    Ust.Fat_AltM[1] = double(sums[0]);
    Ust.Fat_AltM[2] = double(sums[1]);
}
