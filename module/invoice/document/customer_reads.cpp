#include "module/invoice/document/customer_reads.h"
#include "module/core/rights/customer_locks.h"
#include "module/invoice/document/locked_customers.h"
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

static bool HasRow(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return Database().run(sql, values)->rows();
}

// ---- Customers

void GetCariMuhKod(TXQuery& q, const TCariKodu& CariKod, QString& Kod)
{
    Kod = q.RecSQL("Select M_KOD From CASABITTEK Where CARI_KOD = " + QuotedSQLStr(CariKod))
        ? q.Fields(0).AsString()
        : QString();
}

// Terms of a customer for a stock. Those made for both go before those of the customer, and these before those of the
// stock; then the newest counts.
static bool FindTerms(
    TXQuery& q, const QString& column, const QString& condition, const TCariKodu& customer, const QDateTime& date)
{
    return q.RecSQL("Select " + column + ", STOK_KODU From TBLCARISTOK Where (CARI_KOD = " + QuotedSQLStr(customer)
        + " Or CARI_KOD Is Null) And Not (CARI_KOD Is Null And STOK_KODU Is Null) And BASTAR <= " + SQLDateLiteral(date)
        + " And " + condition
        + " Order By Case When CARI_KOD Is Null Then 2 When STOK_KODU Is Null Then 1 Else 0 End, BASTAR Desc");
}
static bool FindTerm(TXQuery& q, const QString& column, const QString& condition, const TCariKodu& customer,
    const QString& stock, const QDateTime& date)
{
    const QString ofStock = " And (STOK_KODU = " + QuotedSQLStr(stock) + " Or STOK_KODU Is Null)";
    return FindTerms(q, column, condition + ofStock, customer, date);
}

bool GetCariStokKilit(TXQuery& q, const TCariKodu& CariKod, const QString& StokKodu, const QDateTime& Tarih)
{
    return FindTerm(q, "YEDEK2", "YEDEK2 = 'E'", CariKod, StokKodu, Tarih);
}

bool GetCariKilit(TXQuery& q, const TCariKodu& CariKod, const QDateTime& Tarih)
{
    return !CariKod.isEmpty()
        && q.RecSQL("Select KILIT From TBLCARISTOK Where CARI_KOD = " + QuotedSQLStr(CariKod)
            + " And STOK_KODU Is Null And BASTAR <= " + SQLDateLiteral(Tarih) + " Order By BASTAR Desc")
        && q.Fields(0).AsString().startsWith('E');
}

QHash<QString, double> AgreedVatRates(bool sold, const TCariKodu& customer, const QDateTime& day)
{
    TXQuery q;
    const QString column = sold ? "SATISKDVORANI" : "ALISKDVORANI";
    QHash<QString, double> rates;
    for (FindTerms(q, column, column + " <> 0", customer, day); !q.Eof() && !rates.contains({}); q.Next())
        if (const QString stock = q.Fields(1).AsString(); !rates.contains(stock))
            rates[stock] = RoundToDecimals(q.Fields(0).AsFloat(), 2);
    return rates;
}

double GetCariStokKdvOrani(bool Satis, const TCariKodu& CariKod, const QString& StokKodu, const QDateTime& Tarih)
{
    TXQuery q;
    const QString column = Satis ? "SATISKDVORANI" : "ALISKDVORANI";
    return FindTerm(q, column, column + " <> 0", CariKod, StokKodu, Tarih)
        ? RoundToDecimals(q.Fields(0).AsFloat(), 2)
        : 0;
}

bool CariStokKilitli(const TCariKodu& CariKod, const QString& StokKodu)
{
    TXQuery q;
    return !CariKod.isEmpty()
        && q.RecSQL("Select KILIT From TBLCARISTOK Where CARI_KOD = " + QuotedSQLStr(CariKod)
            + " And STOK_KODU = " + QuotedSQLStr(StokKodu) + " Order By BASTAR Desc")
        && q.Fields(0).AsString().startsWith('E');
}

static TProgramNo LockedProgram(int module, TAltFat kind)
{
    const TProgramNo own = KindProgram(kind == afSSIrs ? afSIrs : kind == afSAIrs ? afAIrs : kind);
    return IsRequestOrOffer(kind) ? own : TProgramNo{module, own.program};
}

bool IsCariKilitli(TXQuery&, const TCariKodu& CariKod, int Modul, TAltFat AltFat, int Program)
{
    return !CariKod.isEmpty() && CariKod != kWalkIn
        && GetCariKilitKey(CariKod, Program > 0 ? TProgramNo{Modul, Program} : LockedProgram(Modul, AltFat), true);
}

int WhyNotDelivered(const TGnlFat& document, const TCariMas& receiver, const QString& payer, const QDateTime& day)
{
    const bool straightOn = document.Flagler.contains(fgTransIrs);  // to somebody who buys them
    if (DeliveryCustomersAreBound() && !straightOn && receiver.Kod != payer && receiver.TesBagliCari != payer)
        return 5311;
    TXQuery q;
    return (!LockedMayReceive.IsOn() && IsCariKilitli(q, receiver.Kod, 1, document.FAltFat, 0))
            || GetCariKilit(q, receiver.Kod, day)
        ? 2348
        : 0;
}

TCariKodu LockedReceiver(const TReceiver& first, const TReceiver& second)
{
    const auto question = [](const TReceiver& receiver) {
        const QString customer = receiver.customer == kWalkIn ? QString() : QString(receiver.customer);
        return LockedCustomerQuestion({customer}, LockedProgram(1, receiver.kind), true);
    };
    const auto [one, other] = AskTogether(question(first), question(second));
    return one.isEmpty() ? other : one;
}

bool CheckCariAltKod(TXQuery& q, THataForm* Hata, const QString& Kod)
{
    if (!q.RecSQL("Select CARI_KOD From CARIALTKOD Where CALTKOD = " + QuotedSQLStr(Kod) + " And TIP In (2,4)"))
        return false;
    if (Hata)
        Hata->Ekle(true, 0, 0, THataTip::htAcik, Msg(2013, "The code is a sub-code; documents use"));
    return true;
}

void GetCasabitekValues(const TCariKodu& CariKod, const QString& Kolon1, const QString& Kolon2, TNakliyeYapi& Sonuc)
{
    Sonuc = {};
    const db::Table* card = db::CatalogueOf("TBLCASABITEK");
    for (const QString& column : {Kolon1, Kolon2})  // the company's settings name them
        if (!card || !card->column(column.toStdString()))
            RaiseWarning("CASABITEK: \"" + column + "\"?");
    TXQuery q;
    if (!q.RecSQL("Select " + Kolon1 + ", " + Kolon2 + " From CASABITEK Where CARI_KOD = " + QuotedSQLStr(CariKod)))
        return;
    Sonuc.Tonaj = q.Fields(0).AsFloat();
    Sonuc.Oran = q.Fields(1).AsFloat();
}

bool IsCariRisk(QChar Mod, const TCariKodu& CariKod, bool Varsayilan)
{
    if (Mod != 'C')
        return Mod == 'E';
    return CariKod.isEmpty()
        ? Varsayilan
        : HasRow("select 1 from casabitek where cari_kod=$1 and caririsk='E'", {CariKod.toStdString()});
}

bool VergiNoBirdenFazla(const QString& VergiNo, const QString& TCKimlikNo, TAltFat AltFat)
{
    if (AltFat != afSFat && AltFat != afAFat && AltFat != afSProforma)
        return false;
    const auto shared = [](const char* sql, const QString& number) {
        return !number.isEmpty() && HasRow(sql, {number.toStdString()});
    };
    return shared("select 1 from casabit where vergi_numarasi=$1 having count(*)>1", VergiNo)
        || shared("select 1 from casabitek where tckimlikno=$1 having count(*)>1", TCKimlikNo);
}

// ---- Currencies: KUR names them

bool GetDovizIsim(TXQuery& q, int DovTip)
{
    return !DovTip || q.RecSQL("Select SIRA, ISIM From KUR Where SIRA = " + QString::number(DovTip));
}

int GetDovizBirim(TXQuery& q, int DovTip)
{
    return DovTip && q.RecSQL("Select BIRIM From KUR Where SIRA = " + QString::number(DovTip))
        ? q.Fields(0).AsInteger()
        : 0;
}

// ---- Payment terms

// the day stays, or is the month's last
static QDateTime MonthsAhead(const QDateTime& date, int months) { return date.addMonths(months); }
static QDateTime DayOfMonth(const QDateTime& month, int day)
{
    return DateOf(YearOfDate(month), MonthOfDate(month), std::clamp(day, 1, DaysInMonthOfDate(month)));
}
static QDateTime MonthEnd(const QDateTime& month) { return DayOfMonth(month, 31); }

TVadeListe OdemePlaniOku(TXQuery& q, const TUstBilgiler& Ust, const PARAM& Prm, const TNDSVal& NDSVal)
{
    long double amount = Ust.GenelToplam;
    // taxes have movements of their own
    if (Prm.KDV_OZEL_KODU > ' ' && (Prm.KDV_OZEL_KODU == Ust.Kod1 || Prm.KDV_OZEL_KODU == Ust.Kod2)) {
        if (Prm.KDV_AYRILSIN == 'E')
            amount -= Ust.KDV;
        if (Prm.Otv_Ayrilsin == 'E')
            amount -= Ust.OTV;
    }
    TVadeListe list;
    long double left = amount;
    QDateTime running = Ust.Tarih;
    for (q.RecSQL("Select * From CAODETRA Where ODEKOD = " + QuotedSQLStr(Ust.OdeKod) + " Order By SIRANO"); !q.Eof();
         q.Next()) {
        const int days = q.FieldByName("GUN").AsInteger(), months = q.FieldByName("I_YEDEK1").AsInteger();
        TVadeSatiri line{.Gun = days, .Oran = q.FieldByName("ORAN").AsFloat()};
        switch (q.FieldByName("VADETIPI").AsInteger()) {
        case 0:  // the same day of each month, beginning with the document's date
            line.Tarih =
                q.FieldByName("SIRANO").AsInteger() == 1 ? Ust.Tarih : DayOfMonth(running, DayOfDate(Ust.Tarih));
            break;
        case 1:  // days after the instalment before
            line.Tarih = running = (list.empty() ? running : list.back().Tarih).addDays(days);
            break;
        case 2: line.Tarih = running = DayOfMonth(running, days); break;
        case 3: line.Tarih = running = MonthEnd(MonthsAhead(running, months)); break;
        case 4:  // days after the end of a month
            if (running == Ust.Tarih)
                running = MonthEnd(MonthsAhead(running, months));
            line.Tarih = running = running.addDays(days);
            break;
        case 5: line.Tarih = running = MonthEnd(Ust.Tarih.addDays(Ust.OdemeGunu)); break;
        }
        if (line.Tarih.isValid())  // a company may have days of its own
            line.Tarih = QuietDueDate(Ust.Cari.Kod, 0, line.Tarih);
        line.Tutar = RoundToDecimals(line.Oran / 100.0L * amount, NDSVal[ndstTutar]);
        left -= line.Tutar;
        list.push_back(line);
        running = MonthsAhead(running, 1);
    }
    if (!list.empty())  // the last one takes what rounding left over
        list.back().Tutar = RoundToDecimals(list.back().Tutar + left, NDSVal[ndstTutar]);
    return list;
}

void TakeDueRows(TGnlFat& Fat, TXQuery& Rows)
{
    Fat.DueDates.VadeTop.Clear();
    for (int row = 0; !Rows.Eof(); Rows.Next(), row++)
        Fat.DueDates.VadeTop.Add(Fat.DueDates.VadeProjeKey(row, {}),
            {.VadeGunu = Rows.Fields(0).AsInteger(),
                .ProjeKodu = Rows.Fields(2).AsString(),
                .Tutar = Rows.Fields(1).AsFloat(),
                .RaporKodu = Rows.Fields(3).AsString()});
}

void FatuVadeOku(TGnlFat& Fat)
{
    TXQuery& q = Fat.FQuery;
    if (q.RecSQL("Select ODEMEGUNU,TUTAR,PROJE_KODU,RAPOR_KODU From TBLFATUVADE Where FKOD = "
            + QuotedSQLStr(QChar(AltFatKod[Fat.Ust.FtIrSip])) + " And CKOD = " + QuotedSQLStr(Fat.Ust.Cari.Kod)
            + " And FATIRSNO = " + QuotedSQLStr(Fat.Ust.FatIrs_No) + " And SUBE_KODU = "
            + QString::number(Fat.Ust.Sube == -1 ? -1 : NeededSession().Branch()) + " Order By SIRANO"))
        TakeDueRows(Fat, q);
}

// ---- Cash registers and branches

void FillKasaList(TXQuery& q, QStringList& Kodlar, QStringList* Adlar)
{
    Kodlar.clear();
    QStringList names;
    for (q.RecSQL("Select KSMAS_KOD, KSMAS_NAME From KASAMAS Where SUBE_KODU = "
             + QString::number(NeededSession().Branch()) + " Order By KSMAS_KOD");
         !q.Eof(); q.Next()) {
        Kodlar += q.Fields(0).AsString();
        names += q.Fields(1).AsString();
    }
    if (Kodlar.isEmpty()) {
        Kodlar += "00";
        names += "-";
    }
    if (Adlar)
        *Adlar = names;
}

bool CheckSubeIsletme(TXQuery& q, int Sube)
{
    const int unit = NeededSession().Company().IsletmeKodu;
    return q.RecSQL("Select ISLETME_KODU, SUBE_KODU From TBLSUBELER Where SUBE_KODU = " + QString::number(Sube)
        + " And ISLETME_KODU" + (unit ? "=" + QString::number(unit) : QString(">-1")));
}
