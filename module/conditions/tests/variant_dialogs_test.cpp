// A configurable stock: its combinations, the code for chosen values, and a row for each variant that got a quantity.
#include "module/conditions/dialogs/combination_form.h"
#include "module/conditions/variants/variant_master.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/list.h"

// An order form in small: the variant control takes its stock from the Stok field and writes code
// and quantity into the same dataset.
struct TSiparisFrm : TKorForm {
    TSiparisFrm() : TKorForm(nullptr, "SiparisFrm") {}
    Own<TXQuery> Kalem{this, "Kalem"};
    Own<TDataSource> Kaynak{this, "Kaynak"};
    Ctl<TDBKEdit> Stok{this, "Stok", {.source = Kaynak, .field = "STOK"}};
    Ctl<TDBEsnekYap> YapKod{this, "YapKod", {.source = Kaynak, .field = "YAPKOD"}};
    void FormCreate(TComponent* sender) override
    {
        TKorForm::FormCreate(sender);
        Kalem->TableName = "TBLORDERED";
        Kalem->MasterFields.SetText("NO");
        Kalem->SQL.SetText("SELECT * FROM tblordered");
        Kaynak->SetDataSet(Kalem);
        // The control needs to know where the stock is typed and which field takes the quantities,
        // since a combination fills both code and quantity of a row.
        YapKod->SetStokKoduCtrl(Stok);
        YapKod->MiktarDataField = "MIKTAR";
    }
};

int main()
{
    db::TestDatabase database;
    // A connection of its own makes the tables and later reads what was stored, independently of
    // the form's dataset.
    auto setUp = db::Connect(database.login());
    setUp->set("k.sube", "0");
    setUp->run("CREATE TABLE tblordered (no serial PRIMARY KEY, stok varchar(35), yapkod varchar(15), miktar numeric, "
               "notu varchar(20))");
    setUp->run("INSERT INTO tblstsabit (stok_kodu, yapilandir) VALUES ('TSR', 'E')");
    setUp->run("INSERT INTO tblesnozmas (ozkod, ozacik, c_yedek1) VALUES ('R1', 'Renk', 'H'), ('B1', 'Beden', 'E')");
    // M is the default colour, which the wizard proposes. XL has no description and so is shown by
    // its code.
    setUp->run("INSERT INTO tblesnoztra (ozkod, degerkod, degeracik, ondegermi) VALUES ('R1', 'K', 'Kırmızı', 'H'), "
               "('R1', 'M', 'Mavi', 'E'), ('B1', 'L', 'Büyük', 'H'), "
               "('B1', 'S', 'Küçük', 'H'), ('B1', 'XL', '', 'H')");
    // The order of the features is the order of the values in a variant: colour first, then size.
    setUp->run("INSERT INTO tblesnyapprof (stok_kodu, ozkod, sirano) VALUES ('TSR', 'R1', 1), ('TSR', 'B1', 2)");
    // Prefix T, number 1 and length 4 make T001 the first code.
    setUp->run("INSERT INTO tblesnyapnum (yapnumkod, aktif, sd, baslangickarekter, sonnumara, uzunluk) VALUES ('T', "
               "'E', 'S', 'T', 1, 4)");

    auto company = std::make_shared<TG_VClass>();
    company->EsnekYap = true;
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1}, company, {}, database.login());
    SessionScope inForce(&session);

    TEsnOzellikler features;
    CHECK(!features.StokKodunaGoreOzellikOku("STK-001") && features.StokKodunaGoreOzellikOku("TSR"));
    // Two colours by three sizes are 6. The last feature runs fastest, so counting from 0 gives
    // K-L, K-S, K-XL, M-L, and M-S as number 4.
    CHECK(features.ToplamOzellikSayisi() == 6 && features.Kombinasyon(4) == TVaryant({"M", "S"}));
    CHECK(SaveConfCodes("TSR", features, {{"K", "L"}}) == QStringList("T001"));
    // Codes come back in the order asked: M-L is new and takes T002, while K-L keeps the T001 it
    // already has.
    CHECK(SaveConfCodes("TSR", features, {{"M", "L"}, {"K", "L"}}) == QStringList({"T002", "T001"}));

    auto* form = TForm::New<TSiparisFrm>();
    form->Show();
    form->Kalem->Open();
    form->Kalem->Insert();
    // A value beside stock and variant, to see that the rows added by the combination carry it
    // too.
    form->Kalem->FieldByName("NOTU").Set("acele");
    form->Stok->SetFocus();
    form->Type("TSR\t");
    CHECK(form->YapKod->Enabled());
    {  // the wizard: a colour is proposed, the size is typed and new
        TPreparedAnswers answers({.Form = [](TForm& wizard) {
            // The size is still empty, so the first OK must leave the wizard open.
            static_cast<TButton*>(wizard.FindComponent("btnTamam"))->Click();
            CHECK(!wizard.ModalResult);  // something is missing
            static_cast<TComboBox*>(wizard.FindComponent("Ozellik2"))->SetText("XXL");
            static_cast<TButton*>(wizard.FindComponent("btnTamam"))->Click();
            return true;
        }});
        form->YapKod->sbWizard->Click();
    }
    // XXL was in no list, so the pair is new and gets the next number after T002.
    CHECK(form->Kalem->FieldByName("YAPKOD").AsString() == "T003" && form->YapKod->edYapKodAcik->Text() == "Mavi, XXL");
    {
        TPreparedAnswers answers({.Form = [](TForm& list) {
            auto& window = dynamic_cast<TfrmComb&>(list);
            window.tbSabitGec->Click();
            TKorCompGrid& grid = window.Page().Grid();
            // XXL has become a fourth size: 2 by 4 combinations and the heading make 9 rows. The
            // first is K-L, known as T001.
            CHECK(grid.RowCount() == 9 && grid.Cells(4, 1) == "K Kırmızı" && grid.Cells(3, 1) == "T001");
            // Row 1 gets 5, row 2 stays empty and row 3 gets 7; going down then has to land on row
            // 4 with the grid still focused.
            window.Type("5\n\n7");  // Enter passes the second, which nobody wants
            window.Key(VK_DOWN);
            CHECK(grid.Focused() && grid.Row() == 4);
            // The last row is M-XXL, the T003 that the wizard made.
            grid.MoveTo(1, 8);
            window.Type("9\n");
            window.btnOK->Click();
            return true;
        }});
        form->YapKod->sbCombination->Click();
    }
    form->Kalem->Post();
    // One inserted row has become three. K-XL had no code before and gets T004; M-XXL comes last
    // because rows are ordered by no. trim_scale drops trailing zeros, so a quantity compares as
    // plain 5.
    const auto rows = setUp->run(
        "SELECT string_agg(yapkod || ':' || trim_scale(miktar) || ':' || notu, ' ' ORDER BY no) FROM tblordered");
    CHECK(rows->text(0, 0) == "T001:5:acele T004:7:acele T003:9:acele");

    form->Kalem->Insert();  // without its variant such a stock is not stored
    form->Stok->SetFocus();
    form->Type("TSR\t");
    CHECK_RAISES(EAbort, form->Kalem->Post());
    // Ends the refused insert, or the next one would start on top of it.
    form->Kalem->Cancel();

    // Without a numbering codes tell the values, and one that another stock has already the stock as well. People type
    // the values for either.
    setUp->run("UPDATE tblesnyapnum SET aktif = 'H'");
    // GOMLEK takes K-XL, so the second stock needs its own name in front. yapkod holds 15
    // characters, and so PANTOLON-UZUN is cut to PANTOLON-U: 10 for it, 1 for the dash, 4 for
    // K-XL.
    for (const auto& [stock, code] : {std::pair{"GOMLEK", "K-XL"}, {"PANTOLON-UZUN", "PANTOLON-U-K-XL"}}) {
        setUp->run(std::string("INSERT INTO tblstsabit (stok_kodu, yapilandir) VALUES ('") + stock + "', 'E')");
        setUp->run(std::string("INSERT INTO tblesnyapprof (stok_kodu, ozkod, sirano) SELECT '") + stock
            + "', ozkod, sirano FROM tblesnyapprof WHERE stok_kodu = 'TSR'");
        CHECK(SaveConfCodes(stock, features, {{"K", "XL"}}) == QStringList(code));
        form->Kalem->Insert();
        form->Stok->SetFocus();
        form->Type((std::string(stock) + "\t").c_str());
        form->YapKod->dbeYapKod->SetFocus();
        // The same text is typed for both stocks; for the second it has to find the longer code.
        form->Type("K-XL\t");
        CHECK(form->YapKod->GetYapKod() == code);
        form->Kalem->Cancel();
    }
    form->YapKod->sbCombination->Click();  // only for a new row
    form->Free();
    return failures;
}
