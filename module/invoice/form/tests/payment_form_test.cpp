// The window in which a document is paid: a card, the rest in cash, and what it refuses.
#include "module/banking/card_object.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/windows/payment_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    session->Connection().run("insert into tblkrtsozmas (inckeyno,sube_kodu,sozkodu) values (901,0,'BNK')");
    session->Connection().run("insert into tblkrtsoztra (inckeyno,krtsozmasinckeyno,taksitsay) values (904,901,3)");
    TSampleDocument d;
    d.fat.Prm.HIZLITAHSILAT = 'E';
    d.Head("K00000000000001");
    d.fat.Ust.Tipi = ftKapali;
    d.fat.Ust.GenelToplam = 120;
    QStringList told;
    const TPreparedAnswers user({.Form =
                                     [&](TForm& form) {
                                         auto& pay = dynamic_cast<TfrmOdemeGiris&>(form);
                                         const auto add = [&](const char* card, const char* count, const char* amount) {
                                             pay.KartKodu->SetText(card);
                                             pay.Taksit->SetText(count);
                                             pay.KartNo->SetText("4543601234567890");
                                             pay.Tutar->SetText(amount);
                                             form.Click(*pay.btnEkle);
                                         };
                                         CHECK(pay.lblKalan->Caption() == "Kalan: 120,00");
                                         add("BNK", "2", "90");  // no such terms
                                         add("BNK", "3", "121");
                                         CHECK(told.size() == 2 && pay.Satirlar.empty());
                                         add("BNK", "3", "90");
                                         form.Click(*pay.btnTamam);  // 30 are left
                                         CHECK(told.size() == 3 && pay.lblKalan->Caption() == "Kalan: 30,00");
                                         add("", "", "30");
                                         form.Click(*pay.btnTamam);
                                         return true;
                                     },
        .Question = [&](const QString& text, int) { return told += text, int(mrOk); }});
    const auto paid = OdemeGir(nullptr, d.fat);
    CHECK(paid && paid->Satirlar.size() == 2 && paid->Satirlar[0].KrtSozTraIncKeyNo == 904
        && paid->Satirlar[0].KartNo == "454360******7890" && paid->Satirlar[1].TahTipi == ttNakit
        && paid->Satirlar[1].Tutar == 30);

    std::vector<TTahsilatList> kept = paid->Satirlar;  // a correction that leaves the total asks nothing
    TahsilatKayitlariYaz(d.fat.BelgeEntegrefkey(), kept);
    told.clear();
    CHECK(OdemeGir(nullptr, d.fat)->Satirlar.size() == 2 && told.isEmpty());
    const NoDialogScope bulk;
    d.fat.Ust.GenelToplam = 50;
    CHECK(OdemeGir(nullptr, d.fat)->Satirlar[0].Tutar == 50);
    return failures;
}
