// What other programs take from here: the variant restriction of reports, own fields as texts, orders that a voucher
// names.
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/conditions/fields/field_panels.h"
#include "module/conditions/order_references.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/neighbours.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/questions.h"
#include <QFile>

namespace {
// Two frames of the same kind stand side by side so that a restriction saved from one can be
// restored into the other.
class THostForm : public TKorForm {
public:
    THostForm() : TKorForm(nullptr, "HostForm", {}) {}
    Ctl<TUretKulTanSaha> Sahalar{this, "Sahalar", {.align = alTop}};
    Ctl<TFrYapKodSorgula> Kisit{this, "Kisit"};
    Ctl<TFrYapKodSorgula> Taslak{this, "Taslak"};
};
}

// Gives the codes of AYK-001 that the frame's restriction lets through, sorted and joined by
// blanks, so one comparison covers the whole set. The filter is put straight behind "and", so it
// has to open with its own blank or bracket.
static QString ShoesPassing(const TFrYapKodSorgula& frame)
{
    return Value("select string_agg(yapkod,' ' order by yapkod) from esnyapmas where yplndrstokkod='AYK-001' and"
        + BuildVariantCodeFilter(frame.YapKodKisit(), "yapkod", false));
}

static void VariantsByFeature(THostForm& form)
{
    CHECK(form.Kisit->YapKodKisit().isEmpty());
    // Prepared before the click, because the list that the click opens is worked from here while
    // Click() is still running.
    const TPreparedAnswers ticks({.Form = [](TForm& list) {
        list.Type("NUMARA=41");
        list.Key(VK_INSERT);
        list.Key(VK_RETURN);
        return true;
    }});
    static_cast<TControl*>(form.Kisit->FindComponent("NRYapKod"))->Click();
    CHECK(ShoesPassing(*form.Kisit) == "AYK-BYZ-41 AYK-LCV-41");

    // The restored frame has to show the text again and also filter the same rows; either alone
    // would not prove the state complete.
    form.Taslak->RestoreState(form.Kisit->SaveState());
    CHECK(form.Taslak->neOzKodlar->Text() == "NUMARA=41" && ShoesPassing(*form.Taslak) == "AYK-BYZ-41 AYK-LCV-41");
    // Text that is no restriction has to raise instead of becoming part of a statement.
    CHECK_RAISES(EKorvanWarning, BuildVariantCodeFilter("1=1); delete from tblsthar --", "yapkod", false));
    CHECK_RAISES(EKorvanWarning, ShowYapilandirmaInfo("YOK"));
}

static void FreeRestriction(THostForm& form)
{
    // The restriction on NUMARA=41 still stands here from VariantsByFeature(), so confirming an
    // empty builder must not clear it either.
    const QString before = form.Kisit->YapKodKisit();
    const TPreparedAnswers confirms({.Form = [](TForm& window) {
        static_cast<TfrmCokluKisit&>(window).btnOK->Click();
        return true;
    }});
    form.Kisit->lblOzelYapKisit->Click();
    CHECK(form.Kisit->YapKodKisit() == before);  // an empty builder adds nothing
}

static void FieldsAsTexts(THostForm& form)
{
    QFile fields(SuiteFolder() + "schema/showcase/own_fields.sql");
    CHECK(fields.open(QFile::ReadOnly));
    // Cut at a semicolon that ends its line, so one in the middle of a line does not split a
    // statement.
    for (const QString& statement : QString::fromUtf8(fields.readAll()).split(";\n", Qt::SkipEmptyParts))
        RunAsProgram(statement);
    TUretKulTanSaha& panel = *form.Sahalar;
    panel.Tables = {.TableName = "TBLSIPATRASAHAEK", .FieldSuffix = "6"};
    panel.DrawUserDefinedFields();
    CHECK_RAISES(EKorvanWarning, panel.BeforePost(panel.GetNewCustCtrlItemsInstance()));  // the boxes are not counted

    // The row read back below holds 1 and Karton, which are typed nowhere here: they have to come
    // with the defaults, and without them BeforePost() raises as above.
    panel.SetUserFieldDefaultValues();
    // The apostrophe has to survive the way into the statement, and the day-first date has to come
    // back as 2027-03-05.
    panel.FieldControl("ETIKET_6")->SetText("O'Neil");
    panel.FieldControl("MONTAJ_6")->SetText("05.03.2027");
    const TUretCustCtrlItemArray items = panel.GetNewCustCtrlItemsInstance();
    CHECK(panel.BeforePost(items));
    // Saved twice under key 7, the second time over the first: two rows would come back joined by
    // a semicolon and fail the comparison.
    for (int times = 0; times < 2; times++)
        SaveCustCtrlItems("TBLSIPATRASAHAEK", "REFINCKEYNO", 7, items);
    CHECK(Value("select string_agg(concat_ws(' ',refinckeyno,etiket_6,kolisayisi_6,montaj_6::date,ambalaj_6),';')"
                " from tblsipatrasahaek")
        == "7 O'Neil 1 2027-03-05 Karton");
}

static void OrdersOfVouchers()
{
    const ProgramScope orders(1, 7);
    TSampleDocument sale(afSSip);
    sale.Head("S00000000000001");
    sale.Line("STK-001", 3, 10);
    CHECK(sale.Save());
    const QString number = sale.fat.Ust.FatIrs_No;

    // Money that comes in belongs to a customer's order, money that goes out to a supplier's.
    const struct {
        char direction;
        bool isReturn, ownKind;
        double rate;
    } cases[] = {{'G', false, true, 20}, {'A', false, true, 20}, {'C', false, false, 0}, {'C', true, false, 20},
        {'G', true, true, 0}};
    for (const auto& each : cases) {
        const TOrderReference order{number, "120001", QChar(each.direction)};
        const auto found = OrderExistsAnyKind(order);
        // The order is found for each direction; OtherKind says whether the direction fits it.
        CHECK(found && found->Kind == 6 && found->OtherKind != each.ownKind);
        CHECK(OrderExistsForDirection(order) == each.ownKind);
        // VAT on 50 at 20 percent is 10, hence half the rate.
        CHECK(OrderLineVatAmount(order, 50, each.isReturn) == each.rate / 2);
    }
    // The number alone is not enough: under another account the same order is not found.
    CHECK(!OrderExistsAnyKind({number, "320001", 'G'}));
    // 120 with 20 percent VAT inside is 100 net, compared with a tolerance because it is a
    // floating-point result.
    const double net = UkrCoveredNetAmount({number, "120001", 'G'}, {.Amount = 120, .Date = sale.fat.Ust.Tarih});
    CHECK(std::abs(net - 100) < 1e-9);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    auto* form = TForm::New<THostForm>();
    form->Show();
    VariantsByFeature(*form);
    FreeRestriction(*form);
    FieldsAsTexts(*form);
    form->Free();
    OrdersOfVouchers();
    return failures;
}
