// Lines as a user types them, with the keyboard alone and without a display.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/error_list_form.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

static QStringList told;                                // what the user was shown since the last question

static QString Value(const QString& sql)
{
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers user({.Form = [](TForm& form) {
                                     if (auto* list = dynamic_cast<TErrorListForm*>(&form)) {
                                         told += list->memAciklama->Text();
                                         list->TamamBtn->Click();
                                         return true;
                                     }
                                     return false;
                                 },
                                 .Question = [](const QString& text, int kind) { told += text; return IsQuestion(kind) ? mrYes : mrOk; }});
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    auto state = [&](const char* what) {
        while (ProcessMessages()) {}
        std::printf("%-14s page %s focus %s told [%s]\n", what, qPrintable(form->SayfaKontrol->ActivePage()->Name()), form->ActiveControl() ? qPrintable(form->ActiveControl()->Name()) : "-", qPrintable(told.join(" | ")));
        told.clear();
    };
    state("open");
    form->Type("A1\n");
    state("number");
    form->Type("120001\n");
    state("customer");
    for (int i = 0; i < 14 && form->SayfaKontrol->ActivePage() == form->UstTS; i++) {
        form->Type("\n");
        state("enter");
    }
    form->Type("STK-001\n");
    state("stock");
    for (TControl* c : form->_KalemGrp->Controls())
        if (TWinControl* w = c->AsWindow(); w && w->Visible())
            std::printf("   %s enabled %d stop %d = %s\n", qPrintable(w->Name()), w->Enabled(), w->TabStop, qPrintable(w->Text()));
    form->Type("10\n");
    state("quantity");
    form->Type("100\n");
    state("price");
    form->Type("10\n");
    state("discount");
    form->Type("\n");
    state("next");
    form->Type("\n");
    state("next");
    std::printf("%s\n", qPrintable(Value("select string_agg(concat_ws(' ',sira,stok_kodu,sthar_gcmik,sthar_bf,sthar_satisk),',' order by sira) from sthar")));
    for (int r = 0; r < form->KalemListesi->RowCount(); r++)
        std::printf("%s\n", qPrintable(form->KalemListesi->Rows(r).join("|")));
    return failures;
}
