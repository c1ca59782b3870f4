/*
 * Shows the ledger voucher of a document in a modal, read-only window. The question carries year,
 * month and an integration key; ShowHeader uses them to find the voucher, keeps its number in
 * fisno and fills the header fields. ShowLines then loads the lines of that number into the grid,
 * so it has to run second. Both search the lines with the condition from LinesOf, which keeps
 * header and grid on the same document. If no voucher is found, ShowHeader ends in a warning and
 * the grid is not filled.
 */
#include "module/banking/dialogs/vouchers/journal_voucher.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"

void YevmiyeFisKayitlariGoster(const TYevmiyeFisSorusu& Soru) { ShowModalForm<TFrmYevFisKay>(nullptr, Soru); }

TFrmYevFisKay::TFrmYevFisKay(TComponent* owner, const TYevmiyeFisSorusu& question)
    : TKorForm(owner, "FrmYevFisKay", {.tag = 35417, .width = 1100, .height = 560, .catalogue = 1}), asked(question)
{
    Position = poScreenCenter;
    for (TKorEdit* shown : {mas_fisno_lb.get(), FisTarihEdit.get(), FisTipEdit.get(), YevNo.get(), ACIKLAMA1.get(),
             ACIKLAMA2.get(), ACIKLAMA3.get()})
        shown->SetReadOnly(true);
}

void TFrmYevFisKay::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    ShowHeader();
    ShowLines();
}

static SqlPiece LinesOf(const TYevmiyeFisSorusu& asked)
{
    // The key is matched whole or as a beginning. With BasiYeter the key "AB1" also finds "AB12",
    // without it only "AB1". Year and month narrow the search in both cases.
    const QString period = Sql("YIL_KODU = %1 And AY_KODU = %2 And ", asked.Yil, asked.Ay);
    return {period
        + (asked.BasiYeter ? Sql("Starts_With(ENTEGREFKEY, %1)", asked.Anahtar)
                           : Sql("ENTEGREFKEY = %1", asked.Anahtar))};
}

static QString VoucherTypeName(const QString& letter)
{
    // Any letter but T and E, an empty one too, is shown as a general voucher.
    return letter == "T" ? Msg(5, 758, "Collection voucher")
        : letter == "E"  ? Msg(5, 756, "Payment voucher")
                         : Msg(5, 757, "General voucher");
}

void TFrmYevFisKay::ShowHeader()
{
    // Narrows the search when several vouchers share the key. A GUID wins over the description,
    // which is used only without one; a voucher number is added to either.
    QString more;
    if (!asked.GUID.isEmpty())
        more = Sql(" And GUID = %1", asked.GUID);
    else if (!asked.Aciklama.isEmpty())
        more = Sql(" And ACIKLAMA = %1", asked.Aciklama);
    if (!asked.FisNo.isEmpty())
        more += Sql(" And FISNO = %1", asked.FisNo);
    // Of several vouchers the newest counts.
    const CachedRows line(Database().run(
        Sql("Select FISNO, TARIH From MUHFIS Where %1%2 Order By ISLEMSIRANO Desc Nulls Last, FISNO Desc, SIRA Limit 1",
            LinesOf(asked), SqlPiece{more})
            .toStdString()));
    if (!line.Found())
        RaiseWarning(Msg(35418, "This document has no ledger voucher yet."));
    // From the line with the highest ISLEMSIRANO; lines without one come last, and on a tie the
    // higher FISNO wins.
    fisno = line.Text("FISNO");
    // The lines gave the number and the date; type, journal number and descriptions stand in
    // MUHMAS, which is searched by period and number.
    const CachedRows header(Database().run(
        Sql("Select * From MUHMAS Where YIL_KODU = %1 And AY_KODU = %2 And MAS_FISNO = %3", asked.Yil, asked.Ay, fisno)
            .toStdString()));
    mas_fisno_lb->SetText(fisno);
    FisTarihEdit->SetText(DateText(line.Date("TARIH")));
    FisTipEdit->SetText(VoucherTypeName(header.Text("FISTIP")));
    YevNo->SetText(header.Text("RES_YEVM_NO"));
    ACIKLAMA1->SetText(header.Text("MASACIK1"));
    ACIKLAMA2->SetText(header.Text("MASACIK2"));
    ACIKLAMA3->SetText(header.Text("MASACIK3"));
}

void TFrmYevFisKay::ShowLines()
{
    // The titles come from message catalogue 5, although the form itself is set up with catalogue
    // 1.
    const auto title = [](int number) { return GetModuleMessageText(number, 5); };
    const auto number = [&](int text, const char* field, int width, TNDSType kind) {
        return TStrColumn2{
            .Title = title(text), .DataField = field, .Width = width, .Alignment = taRightJustify, .NDSType = kind};
    };
    TKorvanGrid2& grid = *MuhFis_Grid;
    grid.CustomColumnsEnabled = grid.AsyncBinding = false;
    grid.StrColumns = {number(421, "SIRA", 60, ndstNone), {title(744), "HES_KOD", 120},
        {title(511), "CLC_ACCOUNTNAME", 200}, {title(365), "ACIKLAMA", 260}, {title(759), "YON", 50},
        number(422, "TUTAR", 110, ndstTutar), number(372, "MIKTAR", 90, ndstMiktar),
        number(320, "DOVIZTIP", 100, ndstNone), number(381, "DOVIZTUT", 110, ndstDovTutar)};
    // The number alone would also match a voucher of another month, so the condition of LinesOf is
    // repeated. The names selected here must agree with the DataField of the columns; YON is made
    // for that, 'B' for BA '1' and 'A' for anything else.
    grid.SQL.SetText(Sql("Select SIRA, HES_KOD, CLC_ACCOUNTNAME, ACIKLAMA, Case BA When '1' Then 'B' Else 'A' End YON,"
                         " TUTAR, MIKTAR, DOVIZTIP, DOVIZTUT From MUHFISEKR Where FISNO = %1 And %2 Order By SIRA",
        fisno, LinesOf(asked)));
    grid.InitGrid2();
    grid.SetActive(true);
}
