// The restriction builder as somebody types into it, on its page of the component gallery.
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/gallery/gallery.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

int main()
{
    auto* form = TForm::New<TBilesenlerFrm>(nullptr);
    form->Show();
    auto& frame = *dynamic_cast<TViewKisit*>(form->FindFormComponent("KisitTS.vKisit"));
    form->Sayfalar->SetActivePage(dynamic_cast<TTabSheet*>(form->FindComponent("KisitTS")));
    TKorCompGrid& grid = *frame.ncGrid;
    frame.SetFullData({});
    const auto choose = [&](int col, int row, const char* letters) {
        grid.SetFocus();
        grid.MoveTo(col, row);
        form->Key(VK_F2);
        form->Type(letters);
        form->Key(VK_RETURN);
    };
    const auto cell = [&](int col, int row, const char* letters, const char* shown) {
        choose(col, row, letters);
        CHECK(grid.Cells(col, row) == shown);
    };

    // One row, typed from the left: Enter goes from cell to cell, and a complete last row makes room for the next.
    cell(3, 1, "gen", "Genel Toplam");
    CHECK(grid.Col() == 4 && frame.DataChanged());
    CHECK_RAISES(EKorvanWarning, frame.SQLTxt());  // no operator yet; the words show what is there
    CHECK(frame.LBL_SQL->Caption() == "Genel Toplam");
    cell(4, 1, "ara", "arasında");
    cell(5, 1, "1000", "1000");
    cell(6, 1, "2500,5", "2500,5");
    CHECK(frame.SQLTxt() == "FATANA.GENELTOPLAM between 1000 and 2500.5");
    CHECK(grid.RowCount() == 3 && grid.Cells(1, 2) == "ve" && grid.Row() == 2);

    // A bracket brings its other half; it takes no operator, and only it can be negated.
    cell(3, 2, "(", "(");
    CHECK(grid.RowCount() == 4 && grid.Cells(3, 3) == ")" && grid.Cells(1, 3).isEmpty());
    cell(3, 2, "(", "(");
    CHECK(grid.RowCount() == 4);
    cell(2, 2, "d", "değil");
    cell(4, 2, "e", "");
    cell(2, 1, "d", "");
    grid.MoveTo(3, 3);
    form->Key(VK_INSERT, ssCtrl);  // between the two
    cell(3, 3, "tar", "Tarih");
    cell(4, 3, "büyük e", "büyük eşittir");
    frame.OnNeedGuide = {};
    cell(5, 3, "05022026", "05.02.2026");
    CHECK(!frame.RehDT->Visible());  // it would open nothing
    cell(6, 3, "1", "");             // only "between" has a second value
    CHECK(frame.SQLTxt() == "FATANA.GENELTOPLAM between 1000 and 2500.5 and  not (FATANA.TARIH >= '2026-02-05')");

    // A picker fills the cell; the values go when the field changes, the operator stays.
    struct TGuide : TComponent {
        using TComponent::TComponent;
        void Ask(TComponent*, const QString& field, const QString& title, TFieldType type, QString& value)
        {
            CHECK(field == "ODEMEGUNU" && title == "Ödeme Günü" && type == ftInteger && value == "4");
            value = "45";
        }
    } guide(nullptr);
    frame.OnNeedGuide = Method(&guide, &TGuide::Ask);
    cell(3, 3, "öde", "Ödeme Günü");
    CHECK(grid.Cells(4, 3) == "büyük eşittir" && grid.Cells(5, 3).isEmpty());
    grid.MoveTo(5, 3);
    form->Type("4");
    form->Click(*frame.Rehber);
    form->Key(VK_RETURN);
    CHECK(grid.Cells(5, 3) == "45");
    cell(4, 3, "iç", "içinde");
    cell(5, 3, "30,45", "30,45");  // a list is typed as a text
    CHECK(frame.SQLTxt().endsWith("(FATANA.ODEMEGUNU in (30,45))"));

    // Rows move, and what was stored comes back.
    const QString stored = frame.FullData();
    grid.MoveTo(3, 3);
    form->Key(VK_UP, ssCtrl);
    CHECK(grid.Row() == 2 && grid.Cells(3, 2) == "Ödeme Günü" && grid.Cells(3, 3) == "(");
    form->Key(VK_DELETE);
    form->Key(VK_DELETE);
    form->Key(VK_DELETE);
    CHECK(grid.RowCount() == 2 && frame.SQLTxt() == "FATANA.GENELTOPLAM between 1000 and 2500.5");
    form->Key(VK_DELETE);
    CHECK(grid.RowCount() == 2 && frame.SQLTxt().isEmpty());
    frame.SetFullData(stored);
    CHECK(frame.FullData() == stored && grid.RowCount() == 5 && !frame.DataChanged());

    // The first row of a fixed field stays, with or without values.
    frame.SetFixFldList({"GENELTOPLAM"});
    grid.SetFocus();
    grid.MoveTo(1, 1);
    for (const auto& [key, shift] :
        {std::pair{VK_DELETE, 0}, {VK_DOWN, int(ssCtrl)}, {VK_INSERT, int(ssCtrl)}, {VK_BACK, 0}})
        form->Key(key, unsigned(shift));
    cell(3, 1, "tar", "Genel Toplam");
    CHECK(grid.RowCount() == 5 && grid.Cells(4, 1).isEmpty() && frame.SQLTxt() == " not (FATANA.ODEMEGUNU in (30,45))");
    frame.SetFixFldList({});

    // The order: ticked, turned, moved to the front.
    form->Key(VK_TAB, ssCtrl);
    TKorCompGrid& order = *frame.ncOrder;
    order.SetFocus();
    CHECK(frame.PC->ActivePage() == frame.TS_Order && order.RowCount() == 6 && order.Cells(2, 1) == "Cari Kodu");
    order.MoveTo(1, 1);
    form->Key(VK_SPACE);
    order.MoveTo(2, 5);
    form->Key(VK_SPACE);
    order.MoveTo(3, 5);
    form->Key(VK_F2);
    form->Type("az");
    form->Key(VK_RETURN);
    order.SetRow(5);
    for (int i = 0; i < 5; i++)
        form->Key(VK_UP, ssCtrl);
    CHECK(frame.OrderTxt() == "FATANA.TARIH DESC , FATANA.CARI_KODU"
        && frame.LBL_SQL->Caption() == "Tarih (Azalan) , Cari Kodu");

    frame.SetShowOrderTab(false);
    CHECK(frame.PC->ActivePage() == frame.TS_Where && !frame.PC->HasTabRow());
    frame.SetShowWhereTab(false);
    CHECK(frame.PC->ActivePage() == frame.TS_Order && frame.ShowOrderTab());

    // Who hears of a condition that a program adds reads it whole.
    struct TListener : TComponent {
        using TComponent::TComponent;
        void Hear(TComponent* sender) { heard = static_cast<TViewKisit*>(sender)->UserSQLTxt(); }
        QString heard;
    } listener(nullptr);
    frame.SetFullData({});
    frame.OnChangeData = Method(&listener, &TListener::Hear);
    frame.AddFilter("Tarih", otEquals, "01.01.2026");
    frame.AddFilter("Tarih", otEquals, "02.01.2026");
    CHECK(listener.heard.contains(" ve ") && listener.heard == frame.UserSQLTxt());
    frame.OnChangeData = {};

    frame.DeActivate();
    form->Key(VK_INSERT);
    CHECK(frame.SQLTxt().isEmpty() && frame.OrderTxt().isEmpty() && order.Cells(2, 1).isEmpty());
    frame.AddFilter("Tarih", otEquals, "01.01.2026");
    CHECK(frame.SQLTxt().isEmpty());
    return failures;
}
