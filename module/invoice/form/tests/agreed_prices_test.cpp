// A line takes its price from another document. The goods cost what was agreed there, whether its prices hold VAT or
// not.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/invoice/lines/list_prices.h"

static QString Total(const char* table, const char* number)
{
    return QString("select trim_scale(round(geneltoplam, 2))::text from %1 where fatirs_no like '%%2'")
        .arg(table, QString(number).rightJustified(3, '0'));
}

static TGnlFatFrm& Start(
    TTypingUser& user, TAltFat kind, const char* number, bool withVat, const char* customer = "120001")
{
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind);
    ProcessMessages();
    if (form.SayfaKontrol->ActivePage() == form.SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Header(number, customer);
    if (form.KDVDahil->Checked() != withVat)
        user.Enter("KDVDahil", " ");
    return form;
}

static void SourceAndVat(TTypingUser& user)
{
    const struct {
        const char* what;
        TAltFat source, kind;
        const char *field, *table, *customer = "120001";
    } roads[] = {{"order in an invoice", afSSip, afSFat, "SiparisNo", "fatuirs"},
        {"order in a waybill", afSSip, afSIrs, "SiparisNo", "fatuirs"},
        {"waybill in an invoice", afSIrs, afSFat, "IrsaliyeNo", "fatuirs"},
        {"request in an offer", afSatTalep, afSatTeklif, "TalepNo", "teklifmas"},
        {"order to a supplier in his invoice", afASip, afAFat, "SiparisNo", "fatuirs", "320001"}};
    int number = 100;
    for (const auto& road : roads)
        for (const bool agreedWithVat : {true, false})
            for (const bool withVat : {true, false}) {
                const QByteArray from = QByteArray::number(number++), to = QByteArray::number(number++);
                Start(user, road.source, from, agreedWithVat, road.customer);
                user.Line("STK-001", "10", agreedWithVat ? "120" : "100");
                user.Enter("Kod", "STK-001\n");
                user.Enter("Miktar", "5\n");
                user.Enter("Fiyat", agreedWithVat ? "120\n" : "100\n");
                user.Enter("Tutarmi", " ");  // lira off each piece
                user.Enter("Iskonto1", agreedWithVat ? "24\n" : "20\n");
                user.Enter("Kod");
                Finish(user);
                Start(user, road.kind, to, withVat, road.customer);
                for (const char* quantity : {"10", "5"}) {
                    Draw(user, "STK-001", road.field, from, quantity);
                    if (road.source == afSatTalep
                        && *quantity == '5')  // a request stays open: its second line is named
                        user.Enter("TalepKont", "2\n");
                    Store(user);
                }
                Finish(user);
                Expect(qPrintable(QString("%1, %2 > %3").arg(road.what).arg(agreedWithVat).arg(withVat)),
                    Total(road.table, to), "1680");  // 10 x 120 + 5 x 96
            }
}

// Ten lamps were ordered in five cases. Four of them are two; whoever types another number of cases is right.
static void CasesOfPart(TTypingUser& user)
{
    Run("update tblsfatuprm set ikinci_miktar_girils = 'E'");
    RefreshFatParams();
    Start(user, afSSip, "301", false);
    user.Line("STK-001", "10", "100");
    Finish(user);
    Run("update tblsipatra set sthar_gcmik2 = 5 where fisno like '%301'");
    for (const auto& [number, typed, expected] : {std::tuple("302", "", "2"), {"303", "3\n", "3"}}) {
        Start(user, afSIrs, number, false);
        Draw(user, "STK-001", "SiparisNo", "301", "4");
        if (*typed) {
            user.Enter("Miktar2", typed);
            user.Enter("Miktar", "\n");  // passes by
        }
        Store(user);
        Finish(user);
        Expect(number, QString("select trim_scale(sthar_gcmik2)::text from sthar where fisno like '%%1'").arg(number),
            expected);
    }
}

// A company rounds its prices to whole lira. Dollars keep their own decimals.
static void RoundedPrices(TTypingUser&)
{
    TSampleDocument document;
    document.fat.Prm.Tl_Yuvarlansin = 'E';
    document.fat.Ust.KDV_Dahilmi = false;
    document.fat.NDSVal[ndstFiyat] = 0;
    document.fat.NDSVal[ndstDovFiyat] = 4;
    TGnlKalem line;
    line.STra_KDV = 20;
    line.STra_BF = 400;
    line.STra_DOVFIAT = 10;
    TakeVatTerms(document.fat, line, true);
    CHECK(line.STra_BF == 333 && std::abs(line.STra_DOVFIAT - 8.3333) < 1e-9);
}

int main()
{
    return WorkInDemo(
        {[](TTypingUser&) {
             for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
                 Run(QString(
                     "update %1 set fat_siparis_takibi = 'E', ssipmaz = 'E', asipmaz = 'E', sipkn = 'H',"
                     " irssaklansin = 'E', irsaliyeparcalama = 'E', kdv_sorulsun = 'E', kdvdahiloncekdvdusul = 'H',"
                     " mal_bazi_iskontosu = 'E', yuzde_sorulsun = 'E'")
                         .arg(table));
             RefreshFatParams();
         },
            RoundedPrices, SourceAndVat, CasesOfPart});
}
