#include "module/banking/dialogs/vouchers/voucher_detail.h"
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/modal.h"

bool DekontDetayGoster(int branch, const QString& series, int number)
{
    const ProgramScope program(11, 2);
    return ShowModalForm<TDekontDetayFrm>(nullptr, branch, series, number) == mrOk;
}

TDekontDetayFrm::TDekontDetayFrm(TComponent* owner, int branch, const QString& series, int number)
    : TBasisKorForm(owner, "DekontDetayFrm", {.tag = 34701, .width = 1180, .height = 632, .catalogue = 1}),
      lines(Sql("T.SUBE_KODU = %1 And T.SERI_NO = %2 And T.DEKONT_NO = %3", branch, series, number))
{
    Position = poScreenCenter;
    OKBtn->ModalResult = mrOk;
    MakeCancelButton(*IptalBtn);
    for (TKorEdit* shown : std::initializer_list<TKorEdit*>{SeriNo, SeriAciklama, DekontNo, Tarih, Borc, Alacak, Bakiye,
             BorcKdv, AlacakKdv, DovizBorc, DovizAlacak, DovizBakiye})
        shown->SetEnabled(false);
    PrepareHeader(series, number);
}

void TDekontDetayFrm::FormCreate(TComponent* sender)
{
    TBasisKorForm::FormCreate(sender);
    PrepareTotalInputs();
    PrepareItemGrid();
}

void TDekontDetayFrm::PrepareHeader(const QString& series, int number)
{
    const CachedRows header(Database().run(
        Sql("Select (Select ACIKLAMA From DEKSERI Where SERI_NO = %1) ACIKLAMA,"
            " (Select TARIH From TBLDEKOTRA T Where %2 Order By SIRA_NO Limit 1) TARIH",
            series, SqlPiece{lines})
            .toStdString()));
    SeriNo->SetText(series);
    SeriAciklama->SetText(header.Text("ACIKLAMA"));
    DekontNo->SetText(QString::number(number));
    Tarih->SetText(DateText(header.Date("TARIH")));
}

void TDekontDetayFrm::PrepareTotalInputs()
{
    struct TSide {
        double amount = 0, foreign = 0, vat = 0;
    } debit, credit;
    const CachedRows sums(Database().run(
        Sql("Select Case B_A When 'B' Then 'B' Else 'A' End YON, Sum(TUTAR + YEDEK3 - YEDEK4 - YEDEK5) TUTAR,"
            " Sum(DOVTUT + KDVDOVIZ) DOVIZ, Sum(YEDEK3) KDV From TBLDEKOTRA T Where %1 Group By 1",
            SqlPiece{lines})
            .toStdString()));
    for (int i = 0; i < sums.RowCount(); i++) {
        TSide& side = sums.Text("YON", i) == "B" ? debit : credit;
        side = {sums.Float("TUTAR", i), sums.Float("DOVIZ", i), sums.Float("KDV", i)};
    }
    Borc->SetFloat(debit.amount);
    Alacak->SetFloat(credit.amount);
    Bakiye->SetFloat(debit.amount - credit.amount);
    BorcKdv->SetFloat(debit.vat);
    AlacakKdv->SetFloat(credit.vat);
    DovizBorc->SetFloat(debit.foreign);
    DovizAlacak->SetFloat(credit.foreign);
    DovizBakiye->SetFloat(debit.foreign - credit.foreign);
}

static SqlPiece NameOfExportExpense()
{
    QString cases;
    for (int type = 1; type <= ExportExpenseCount; type++)
        cases += Sql(" When %1 Then %2", type, ExportExpenseName(type));
    return {"Case T.EXEXPENSETYPE" + cases + " End"};
}

// The code itself where it names nothing.
static SqlPiece VoucherAccountName()
{
    return {Sql("Coalesce(Case When T.C_M = 'C' Then (Select Max(CARI_ISIM) From CASABIT Where CARI_KOD = T.KOD)"
                " When T.C_M = 'B' And %1 = 'E' Then (Select Max(ACIKLAMA) From BNKHESSABIT Where KORHESKODU = T.KOD)"
                " When T.C_M = 'M' Then (Select Max(HS_ADI) From MUPLAN Where AGM = 'M' And HESAP_KODU = T.KOD)"
                " Else (Select Max(STOK_ADI) From STSABIT Where STOK_KODU = T.KOD) End, T.KOD)",
        NeededSession().Company().BankaEntegre)};
}

void TDekontDetayFrm::PrepareItemGrid()
{
    const auto number = [](const char* title, const char* field, int width, TNDSType kind) {
        return TStrColumn2{.Title = title, .DataField = field, .Width = width, .NDSType = kind};
    };
    TKorvanGrid2& grid = *cxKalemler;
    grid.CustomColumnsEnabled = grid.RemoveWildCharFromQuery = grid.AsyncBinding = false;
    grid.StrColumns = {{"Sıra No", "SIRA_NO", 82}, {"Tarih", "TARIH", 92}, {"Fiş No", "FISNO", 100},
        {"Hesap kodu", "KOD", 104}, {"Hesap İsmi", "CLC_ACIKLAMA", 190}, {"B/A", "B_A", 50},
        number("Tutar", "TUTAR", 104, ndstTutar), number("KDV", "KDV_ORAN", 60, ndstOran),
        {"Açıklama", "ACIKLAMA1", 200}, {"Export Ref No", "EXPORTREFNO", 116}, {"Export Tipi", "CLC_EXPORT", 110},
        {"Vade Tarihi", "CLC_VADE", 100}, number("Miktar", "MIKTAR", 80, ndstMiktar), {"Proje Kodu", "PROJE_KODU", 100},
        {"Referans Kodu", "REFERANS", 120}, {"Şube Girilecek", "SUBEGIRILECEK", 120}, {"Şube Kodu", "YEDEK9", 96},
        {"Döviz İsim", "CLC_DOVIZ", 96}, number("Döviz Tutarı", "DOVTUT", 104, ndstDovTutar), {"B Formu", "YEDEK1", 80},
        {"Cari Kodu", "BFORMCARI_KODU", 100}, {.Title = "Vade Tarihi", .DataField = "VALORTRH", .ColVisible = false},
        {.Title = "Vade Günü", .DataField = "VALORGUN", .ColVisible = false},
        {.Title = "C_M", .DataField = "C_M", .ColVisible = false}};
    grid.SQL.SetText(Sql(
        "Select T.*, %1 CLC_ACIKLAMA, %2 CLC_EXPORT, Cast(T.VALORTRH As Date) + T.VALORGUN CLC_VADE, K.ISIM CLC_DOVIZ"
        " From TBLDEKOTRA T Left Join KUR K On K.SIRA = T.DOVTIP Where %3 Order By T.SIRA_NO",
        VoucherAccountName(), NameOfExportExpense(), SqlPiece{lines}));
    grid.InitGrid2();
    grid.SetActive(true);
}
