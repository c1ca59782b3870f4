// A mixed parcel in the editor of the lines: its contents are stored, corrected and deleted with it.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/parcel.h"

static const char* const kStored =
    "select string_agg(concat_ws(' "
    "',stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_gcmik2),trim_scale(sthar_bf),case when l_yedek9>0 then "
    "(select stok_kodu from sthar p where p.inckeyno=l.l_yedek9) end),', ' order by sira) from sthar l";

static void Parcel(TTypingUser& user)
{
    Parameter("barkodluislem='E', c_yedek3='H'");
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
    CHECK(user.told == QStringList{"Kalem silinsin mi?"});
}

int main()
{
    const db::TestDatabase company;
    AddParcel(company.login());
    return Work(company, {Parcel});
}
