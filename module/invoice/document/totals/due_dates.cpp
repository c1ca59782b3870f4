#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/params/param_record.h"

QString TDueDates::VadeProjeKey(int OdeGun, const QString& ProjeKodu) const
{
    return PadLeftChar(QString::number(OdeGun), 3, '0') + PadLeftChar(ProjeKodu, 15);
}

void TDueDates::FollowTotal(bool paidDown)
{
    long double planned = 0, left = OdenecekTutar(document);
    std::vector<double*> shares;
    VadeTop.InKeyOrder([&](const QString& key, const TVadeProje& due) {
        if (due.Tutar > 0 && paidDown && due.VadeGunu == 0)
            left -= due.Tutar;
        else if (due.Tutar > 0) {
            planned += due.Tutar;
            shares.push_back(&VadeTop.Find(key)->Tutar);
        }
    });
    if (paidDown && (shares.empty() || left <= 0))
        return FollowTotal(false);
    if (shares.empty())
        return;
    const long double ratio = left / planned;
    for (double* each : shares)
        left -= * each = document.TutarYuvarla(double(*each * ratio));
    *shares[0] = document.TutarYuvarla(double(*shares[0] + left));
}

void TDueDates::VadeTopAktar(const TVadeListe& L)
{
    VadeTop.Clear();
    for (size_t i = 0; i < L.size(); i++)  // by its place, so that two instalments of one day stay two
        VadeTop.Add(VadeProjeKey(int(i), Ust.Proje_Kodu),
            {.VadeGunu = int(Ust.Tarih.daysTo(L[i].Tarih)),
                .ProjeKodu = Ust.Proje_Kodu,
                .Tutar = L[i].Tutar,
                .RaporKodu = {}});
}

double TDueDates::BolorToplam() const
{
    long double sum = 0;
    for (const double part : Ust.Bolor.items)
        sum += part;
    return double(sum);
}

// Shares are whole amounts; the first one takes the fractions.
std::map<int, double> VadeTutarlari(const TUstBilgiler& Ust, double Toplam, int Ondalik)
{
    long double sum = 0, left = Toplam;
    for (const double part : Ust.Bolor.items)
        sum += part;
    const bool shares = std::abs(std::abs(sum) - Toplam) > 0.0001L;
    std::map<int, double> amounts;
    for (int i = 1; i <= 30 && sum != 0; i++) {
        const double typed = Ust.Bolor[i];
        if (typed == 0)
            continue;
        amounts[i] = shares ? double(std::trunc(Toplam * (long double)typed / sum + 1e-9L)) : sum < 0 ? -typed : typed;
        left -= amounts[i];
    }
    if (shares && !amounts.empty()) {
        double& first = amounts.begin()->second;
        first = RoundToDecimals(first + left, Ondalik);
    }
    return amounts;
}

void VadeleriUsteYaz(TGnlFat& Fat)
{
    TUstBilgiler& u = Fat.Ust;
    int i = 0;
    Fat.DueDates.VadeTop.InKeyOrder([&](const QString&, const TVadeProje& due) {
        if (++i > 30)
            return;
        u.Gunler[i] = due.VadeGunu;
        u.Bolor[i] = due.Tutar;
        u.RaporKodu[i] = QString(due.RaporKodu);
        u.VProjeKodu[i] = due.ProjeKodu;
    });
}

double TDueDates::ortalamavade() const
{
    if (Prm.vade_gun == 'E' || Prm.vade_tar == 'E')  // each line has a term of its own
        return 0;
    long double days = 0, total = 0;
    const auto add = [&](int after, double amount) {
        days += (long double)after * amount;
        total += amount;
    };
    if (Ust.Bolor[1] != 0) {
        for (int i = 1; i <= 30; i++)
            add(Ust.Gunler[i], Ust.Bolor[i]);
    } else
        for (const auto& due : VadeTop)
            if (IsOnTotalsSide(due.value))
                add(due.value.VadeGunu, due.value.Tutar);
    return total != 0 ? double(std::trunc(days / total + 0.5L)) : 0;
}

// While a batch writer is on, the row joins it.
bool TDueDates::FatuVadeInsert(TXQuery& q, TFatuVade& FatuVade, bool KarsiUste)
{
    const TUstBilgiler counterpart = KarsiUste ? document.KarsiUst() : TUstBilgiler();
    const TUstBilgiler& header = KarsiUste ? counterpart : Ust;
    const QString branch = QString::number(header.Sube == -1 ? -1 : FSube_Kodu),
                  code = QuotedSQLStr(QChar(AltFatKod[header.FtIrSip])), number = QuotedSQLStr(header.FatIrs_No),
                  customer = QuotedSQLStr(header.Cari.Kod), row = QString::number(FatuVade.SiraNo);
    const auto text = [](const QString& value) { return value.isEmpty() ? QString("NULL") : QuotedSQLStr(value); };
    const QString statements[] = {"delete from tblfatuvade where sube_kodu=" + branch + " and fkod=" + code
            + " and fatirsno=" + number + " and ckod=" + customer + " and sirano=" + row,
        "insert into tblfatuvade "
        "(sube_kodu,fkod,fatirsno,ckod,sirano,odemegunu,oran,tutar,rapor_kodu,proje_kodu,f_yedek1) values ("
            + QStringList{branch, code, number, customer, row, QString::number(FatuVade.OdemeGun),
                FloatToSQLStr(FatuVade.Oran), FloatToSQLStr(FatuVade.Tutar), text(FatuVade.RaporKod),
                text(FatuVade.PrjKod), FloatToSQLStr(FatuVade.DovTutar)}
                  .join(',')
            + ')'};
    if (document.batchInsUpd && document.fEnableBatchInsUpd) {
        for (const QString& sql : statements)
            document.batchInsUpd->AddToExpressionList(sql);
        return true;
    }
    try {
        q.DataBase().runMany(std::vector{statements[0].toStdString(), statements[1].toStdString()});
        return true;
    } catch (const std::exception& error) {
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
