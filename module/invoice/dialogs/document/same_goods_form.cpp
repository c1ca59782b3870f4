// Which papers have brought, or bill, the goods of this one (document/links/same_goods.h).
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"

namespace {
// Lists the papers with a tick box each. OK closes the form only when at least one is ticked, and
// the other button answers mrNo. The form does not change the papers: whoever opened it reads the
// ticks from Belgeler afterwards, so that control is public.
class TSameGoodsForm : public TKorForm {
public:
    TSameGoodsForm(const QString& question, const std::vector<TOtherPaper>& papers)
        : TKorForm(
            nullptr, "SameGoodsForm", {.tag = 23694, .width = 620, .height = 380, .border = bsDialog, .catalogue = 1})
    {
        Position = poMainFormCenter;
        Soru->SetText(question);
        Soru->SetReadOnly(true);
        Soru->TabStop = false;
        for (int i = 0; const TOtherPaper& paper : papers) {
            QStringList goods;
            for (const auto& [stock, pieces] : paper.goods)
                goods += FormatAmount(pieces) + ' ' + stock;
            QStringList texts{paper.official, DateText(paper.day), paper.elsewhere, goods.join(", ")};
            // A paper may lack a number or another part. Empty parts go out before the join, or
            // the row would show a gap of doubled separators.
            texts.removeAll(QString());
            Belgeler->Items.Add(texts.join("   "));
            // Row i belongs to paper i. The ticks are read back by that index, so the list must
            // not be sorted or filtered.
            Belgeler->SetChecked(i++, paper.chosen);
        }
        HicbiriBtn->ModalResult = mrNo;
        TamamBtn->Default = true;
        SetActiveControl(Belgeler);
    }
    bool NeedsFormNavigator() const override { return false; }
    // Only "None of them" says so: goods whose papers are not tied enter the stock twice.
    void TamamBtnClick(TComponent*)
    {
        for (int i = 0; i < Belgeler->Items.Count(); i++)
            if (Belgeler->Checked(i)) {
                ModalResult = mrOk;
                return;
            }
        ShowMessageDialog(Msg(23696, "Nothing is ticked. Tick"), mkNotice);
    }

    // clang-format off
    Ctl<TMemo> Soru{this, "Soru", {.align = alTop}};
    Ctl<TCheckListBox> Belgeler{this, "Belgeler", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> TamamBtn{AltPnl, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TButton> HicbiriBtn{AltPnl, "HicbiriBtn", {.msg = 23695}};
    // clang-format on
};
}

// The assignment to ChoosePapers is what matters here; the constant only makes it run during
// static initialisation. The form is released through Free on each way out, also when Abort
// throws.
static const bool asksForPapers = (ChoosePapers = [](const QString& question, std::vector<TOtherPaper>& papers) {
    const std::unique_ptr<TSameGoodsForm, void (*)(TSameGoodsForm*)> form(
        TForm::New<TSameGoodsForm>(question, papers), [](TSameGoodsForm* f) { f->Free(); });
    const int answer = form->ShowModal();
    // Cancelling is not the same as answering "none": Abort throws, so the caller gets no return
    // value and does not carry on as if the question were settled.
    if (answer == mrCancel)  // back to what he was doing
        Abort();
    // After "none" the papers keep the chosen marks they came with, so the caller must go by the
    // false result and not by the marks.
    if (answer != mrOk)
        return false;
    // Both ticks and unticks are copied back, so a paper that was proposed as chosen can be
    // dropped.
    for (int i = 0; TOtherPaper & paper : papers)
        paper.chosen = form->Belgeler->Checked(i++);
    return true;
});
