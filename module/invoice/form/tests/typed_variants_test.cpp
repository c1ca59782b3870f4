// A stock with variants in the editor of the lines: it asks for one, takes several at once or whole sets, and other
// stocks are left alone.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/demo_user.h"

static const char* const kStored =
    "select string_agg(concat_ws(' ',stok_kodu,yapkod,trim_scale(sthar_gcmik),trim_scale(sthar_bf),ekalan1),', ' order "
    "by sira) from sthar";

static void Variants(TTypingUser& user)
{
    WriteSetting("FATURA", "ASORTISAHA", "2");
    std::function<void(TfrmComb&)> choose;
    TAnswers answers = user.Answers();
    answers.Form = [&, others = answers.Form](TForm& form) {
        auto* window = dynamic_cast<TfrmComb*>(&form);
        return window ? choose(*window), true : others(form);
    };
    const TPreparedAnswers prepared(answers);
    QStringList& told = user.told;
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    TDBEsnekYap& variant = *form->dbyapkod;
    Type(*form, "7\n");
    Type(*form, "120001\n");
    for (int i = 0; i < 20 && form->SayfaKontrol->ActivePage() == form->UstTS; i++)
        Type(*form, "\n");
    const auto store = [&] {
        form->KalemEkleDuzeltEdit->SetFocus();
        while (ProcessMessages()) {
        }
    };
    Type(*form, "STK-001\n");
    CHECK(!variant.Enabled());
    form->Miktar->SetFocus();
    Type(*form, "1\n50\n");
    store();
    Expect("without variants", kStored, "STK-001 1 50");

    Type(*form, "TSR-001\n");
    CHECK(variant.Enabled() && variant.neAsortiKod->Focused() && !variant.dbeYapKod->Visible());
    variant.sbYapKodSec->Click();
    CHECK(variant.dbeYapKod->Focused() && !variant.neAsortiKod->Visible());
    form->Miktar->SetFocus();
    Type(*form, "1\n");
    store();
    CHECK(!told.isEmpty() && variant.dbeYapKod->Focused());  // it needs one
    told.clear();
    Type(*form, "ESKI\n");
    CHECK_RAISES(EAbort, form->StoreCurrentLine(form));
    variant.SetYapKod("B-L");
    store();
    Expect("one variant", kStored, "STK-001 1 50, TSR-001 B-L 1 150");

    // Two sets of the assortment that is usual for the stock.
    Type(*form, "TSR-001\n");
    choose = [](TfrmComb& sets) {
        sets.tsAsorti->neSetmik->SetFocus();
        sets.tsAsorti->neSetmik->SetText("2");
        sets.Page().Grid().SetFocus();
        sets.btnOK->Click();
    };
    variant.sbAsortiSec->Click();
    CHECK(variant.neAsortiKod->Focused() && variant.neAsortiKod->Text() == "YAZ");
    form->Miktar->SetFocus();
    CHECK(variant.neAsortiAck->Text() == "Yaz seti" && form->Miktar->AsFloat() == 6);
    Type(*form, "5\n");
    store();
    CHECK(told.join("").contains("(6)"));
    told.clear();
    form->Miktar->SetFocus();
    form->Miktar->SelectAll();
    Type(*form, "6\n");
    store();
    Expect("sets", kStored, "STK-001 1 50, TSR-001 B-L 1 150, TSR-001 B-L 2 150 YAZ, TSR-001 B-M 4 150 YAZ");
    CHECK(form->KalemListesi->Rows(4).contains("B-M") && form->KalemListesi->Rows(4).contains("Beyaz, Orta"));
    choose = [](TfrmComb& sets) { sets.Close(); };
    Type(*form, "TSR-YAZ\n");  // the assortment has a code of its own
    CHECK(form->Kod->Text() == "TSR-001" && variant.neAsortiKod->Focused() && variant.neAsortiKod->Text() == "YAZ");
    form->StartNewLine();
    // the list below shows its column
    CHECK(form->KalemGetir(0, true));
    for (const TWinControl* field : {static_cast<TWinControl*>(form->Fiyat), static_cast<TWinControl*>(form->Kod)})
        for (int i = 0; i < form->KalemListesi->StrColumnCount(); i++)
            if (form->KalemListesi->StrColumns(i).FocusControl.get() == field) {
                form->KalemListesi->SetLeftCol(field == form->Kod ? 6 : 1);
                form->FocusControl(const_cast<TWinControl*>(field));
                const TBounds title = form->KalemListesi->CellRect(i + 1, 0);
                CHECK(title.w && title.x + title.w <= form->KalemListesi->Width());
            }
    CHECK(told.isEmpty() && form->KalemSayisi() == 4 && form->Kod->Focused() && variant.KombKalemler.empty());
}

// Each variant comes back at its own price.
static void Returned(TTypingUser& user)
{
    TSampleDocument sale;
    sale.Head("000000000000008");
    for (const auto& [variant, price] : {std::pair("B-L", 150), {"B-M", 90}}) {
        sale.Line("TSR-001", 1, price);
        sale.fat.FGnlKalemler.SonKalem()->Yapkod = QString(variant);
    }
    CHECK(sale.Save() || sale.Tell());
    TGnlFatFrm& form = *user.Open(2);
    user.Header("9");
    form.ChooseType(ftIade);
    user.Enter("Kod", "TSR-001\n");
    form.dbyapkod->sbYapKodSec->Click();
    Type(form, "B-M\n");
    user.Enter("IadeFatNo", "8\n");
    CHECK(form.FGnlKalem.Yapkod == "B-M" && form.Fiyat->AsFloat() == 90);
}

int main()
{
    const db::TestDatabase company;
    const auto database = db::Connect(company.login());
    for (const char* sql : {"update tblstokparam set esnekyap='E'",
             "insert into tblesnyapmas (yapkod,yapacik,yplndrstokkod) values ('B-M','Beyaz, "
             "Orta','TSR-001'),('B-L','Beyaz, Büyük','TSR-001'),('ESKI','Eski','TSR-001')",
             "insert into tblesnyaptra (yapkod,ozkod,degerkod) values "
             "('B-M','RENK','BYZ'),('B-M','BEDEN','M'),('B-L','RENK','BYZ'),('B-L','BEDEN','L')",
             "insert into tblasortitra (akod,anaozkod,anadegerkod,asortiozkod,asortidegerkod,miktar) values "
             "('YAZ','RENK','BYZ','BEDEN','L',1),('YAZ','RENK','BYZ','BEDEN','M',2)",
             "insert into tblesnstmas (stokkodu,yapkod,yapkodsatiskilit) values ('TSR-001','ESKI','E')",
             "insert into tblasortimas (asortikod,asortiacik,aozkod,bozkod) values ('YAZ','Yaz "
             "seti','BEDEN','RENK')",
             "insert into tblstokasortitra (stok_kodu,asortikod,asortistokkod,varsayilan) values "
             "('TSR-001','YAZ','TSR-YAZ','1')",
             "insert into tblstokasortiyapkod "
             "(stok_kodu,asortikod,aozkod,aozdegerkod,bozkod,bozdegerkod,asorti_miktar,yapkod) values "
             "('TSR-001','YAZ','RENK','BYZ','BEDEN','L',1,'B-L'),"
             "('TSR-001','YAZ','RENK','BYZ','BEDEN','M',2,'B-M')"})
        database->run(sql);
    return Work(company, {Variants, Returned});
}
