// Each line and each document begins anew: nothing of the one before goes with it.
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/tests/demo_user.h"

static void Go(TTypingUser& user, uint16_t key)
{
    user.Form()->Key(key);
    Type(*user.Form(), "");
}

static QString Lines(const char* number)  // stock, paid + free, price
{
    return QString("select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik)||'+'||trim_scale(sthar_malfisk),"
                   "trim_scale(sthar_bf)),', ' order by sira) from sthar where fisno like '%%1'")
        .arg(number);
}

static void DollarLine(TTypingUser& user, const char* rate = nullptr)  // lamps are sold for ten dollars
{
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "1\n");
    user.Enter("DovTip", "\n");
    if (rate)
        user.Enter("DovKur", QString(rate) + '\n');
    user.Enter("Kod");
}

static void NextNumber(TTypingUser& user, const char* number)  // in the same window
{
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Enter("Numara", QString(number) + '\n');
    user.Enter("CariKod", "120001\n");
    user.Enter("Kod");
}

// The dollar stood at 32 ten days ago, and stands at 40 today.
static void RateOfTheDay(TTypingUser& user)
{
    Parameter("doviz_takip='E', doviz_takip_hangisi=1");
    Run("delete from doviz; insert into doviz (sira,tarih,dov_alis) values (1,current_date-10,32),(1,current_date,40)");
    Run("update tblstsabit set sat_dov_tip=1, dov_satis_fiat=10 where stok_kodu='STK-001';"
        "update tblstokfiat set fiyat1=10, fiyatdoviztipi=1 where stokkodu='STK-001'");
    const QDateTime today = QDate::currentDate().startOfDay();
    const auto back = [&](int days) {
        user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(today.addDays(-days));
        user.Enter("Kod");
    };
    user.Open(1);
    user.Header("1");
    back(10);
    DollarLine(user);
    Expect("ten days ago", Lines("1"), "STK-001 1+0 320");
    back(0);
    DollarLine(user);
    Expect("moved to today", Lines("1"), "STK-001 1+0 400, STK-001 1+0 400");
    user.Totals();
    user.Confirm();

    user.Open(1);
    user.Header("2");
    back(10);
    DollarLine(user);
    user.Totals();
    user.Confirm();
    user.Open(1)->Type("2\n");
    user.Enter("Kod");
    Go(user, VK_PRIOR);
    user.Enter("DovFiyat", "\n");  // only looked at
    user.Enter("Kod");
    NextNumber(user, "3");
    DollarLine(user);
    Expect("another document in the same window", Lines("3"), "STK-001 1+0 400");
    DollarLine(user, "41");
    DollarLine(user);
    Expect("a typed rate is offered to the next line", Lines("3"), "STK-001 1+0 400, STK-001 1+0 410, STK-001 1+0 410");
    user.Totals();
    user.Confirm();
    Parameter("doviz_takip='H'");
}

// A VAT that was agreed to, and instalments. The customer then wants nothing, and the next one comes.
static void TotalsOfAnother(TTypingUser& user)
{
    Parameter("caride_bolunsun='E'");
    user.Open(1);
    user.Header("11");
    user.Line("STK-003", "10", "100");
    user.Totals();
    TGnlFatFrm& form = *user.Form();
    user.Enter("toplamkdv", "205\n");  // is asked about, and agreed
    CHECK(user.told.last().contains("KDV"));
    user.Enter("Vadegun", "30\n");
    user.Confirm();
    CHECK(form.SayfaKontrol->ActivePage() == form.VadelereBolTS);
    user.Enter("Taksitsayisi", "3\n");
    user.Enter("BitBtn1", "\n");
    NextNumber(user, "12");
    user.Line("STK-003", "10", "100");
    user.Totals();
    user.told.clear();
    user.Enter("toplamkdv", "205\n");
    CHECK(user.told.value(0).contains("KDV"));
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    Expect("due dates", "select string_agg(trim_scale(borc)::text,' ') from cahar where belge_no like '%12'", "1205");
    Parameter("caride_bolunsun='H'");
}

int main() { return WorkInDemo({RateOfTheDay, TotalsOfAnother}); }
