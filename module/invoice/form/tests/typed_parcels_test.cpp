// A mixed parcel in the editor of the lines: its contents are stored, corrected and deleted with it.
#include "module/core/settings/special_params.h"
#include "module/core/session/session.h"
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/ui/screen.h"

static const char* const kStored =
    "select string_agg(concat_ws(' "
    "',stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_gcmik2),trim_scale(sthar_bf),case when l_yedek9>0 then "
    "(select stok_kodu from sthar p where p.inckeyno=l.l_yedek9) end),', ' order by sira) from sthar l";

static void Type(TGnlFatFrm& form, const char* keys)
{
    form.Type(keys);
    while (ProcessMessages()) {
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    {
        const auto before = LogIn({"demo", "demo"}, database.login());
        for (const char* sql :
            {"update tblparam set karma_koli='E'", "update tblsfatuprm set barkodluislem='E', c_yedek3='H'",
                "create temp table c as select * from tblstsabit where stok_kodu='STK-001'",
                "update c set stok_kodu='KOLI', b_yedek7=1", "insert into tblstsabit select * from c",
                "create temp table e as select * from tblstsabitek where stok_kodu='STK-001'",
                "update e set stok_kodu='KOLI'", "insert into tblstsabitek select * from e",
                "insert into tblstokkoli (kolistok_kodu,bilesenstok_kodu,miktar,oran,bilesenozelfiyat) values "
                "('KOLI','STK-001',2,25,'E'),('KOLI','STK-002',3,75,'E')"})
            before->Connection().run(sql);
    }
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    const TPreparedAnswers user({.Form =
                                     [](TForm& form) {
                                         auto* list = dynamic_cast<TErrorListForm*>(&form);
                                         if (!list)
                                             return false;
                                         std::printf("told: %s\n", qPrintable(list->memAciklama->Text())), failures++;
                                         list->TamamBtn->Click();
                                         return true;
                                     },
        .Question = [](const QString&, int kind) { return IsQuestion(kind) ? mrYes : mrOk; }});
    {
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
        Type(*form, "7\n");
        Type(*form, "120001\n");
        for (int i = 0; i < 20 && form->SayfaKontrol->ActivePage() == form->UstTS; i++)
            Type(*form, "\n");
        for (const char* keys : {"KOLI\n", "4\n", "100\n", "\n"})  // stock, parcels, price, discount
            Type(*form, keys);
        Expect("typed", kStored, "KOLI 0 4 100, STK-001 8 0 12.5 KOLI, STK-002 12 0 25 KOLI");
        CHECK(form->ActiveControl() == form->Kod && form->KalemListesi->Cells(1, 3) == "-- STK-002");
        form->Key(VK_PRIOR);
        Type(*form, "");
        CHECK(form->Kod->Text() == "KOLI");  // its contents are passed over
        form->FocusControl(form->Miktar2);
        Type(*form, "2\n");
        form->Key(VK_F5);
        Type(*form, "");
        Expect("corrected", kStored, "KOLI 0 2 100, STK-001 4 0 12.5 KOLI, STK-002 6 0 25 KOLI");
        for (const char* keys : {"KOLI\n", "3\n", "100\n", "\n"})
            Type(*form, keys);
        Expect("an equal one merges", kStored, "KOLI 0 5 100, STK-001 10 0 12.5 KOLI, STK-002 15 0 25 KOLI");
        form->Key(VK_PRIOR);
        Type(*form, "");
        form->Key(VK_F7);
        Type(*form, "");
        Expect("deleted", "select count(*)::text from sthar", "0");
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
