// Documents in memory, without a database: a new one, its kinds, and what its checks collect.
#include "module/core/format/dates.h"
#include "module/data/dataset/xkorset.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"

// Checks, without a connection, the state a new document starts in, the e-invoice questions asked
// of its customer, the rules that turn stored letters into kinds and movement codes, and the list
// that collects messages. Each function builds its own objects, so none depends on the order in
// which main calls them. Failed checks add up in failures, which main returns.
static void NewDocument()
{
    // Walks the kinds by number, so each value from afSFat to afAKProforma has to be a kind that a
    // document can be built with.
    for (int kind = afSFat; kind <= afAKProforma; kind++) {
        TGnlFat document(nullptr, {.KDV_DH = 'E'}, TAltFat(kind), false, nullptr);
        CHECK(document.IsYeni() && document.Flagler == TFlagler{} && document.Ust.FtIrSip == kind
            && document.Ust.Tipi == ftAcik && document.Ust.Update_Kodu == 'Y');
        CHECK(!document.Ust.KDV_Dahilmi && document.Ust.Tarih == Today() && document.Ust.Entegre_Trh == Today()
            && document.Ust.DovBazTar == Today());
    }
    TGnlFat invoice(nullptr, {}, afSFat, false, nullptr);
    CHECK(invoice.Ust.KDV_Dahilmi && invoice.IsFatura() && invoice.IsSatisTarafi() && !invoice.IsDepoBelgesi());
    invoice.Ust.BrutTutar = 100.10, invoice.Ust.Sat_IskT = 10, invoice.Ust.Gen_Isk[2].Tutar = 5,
    invoice.Ust.Fat_AltM[3] = 7, invoice.Ust.OTV = 1;
    // 85.10 is 100.10 less the discounts of 10 and 5; 93.10 has the 7 and the 1 on top of that.
    // The comparison is exact, so a sum that drifts in its last binary digits fails.
    CHECK(invoice.Totals.IskDusulmusTop(false, true) == 85.10 && invoice.Totals.IskDusulmusTop(true, false) == 93.10);
    invoice.Yenile();
    CHECK(invoice.Ust.BrutTutar == 0 && invoice.Ust.Gen_Isk[2].Tutar == 0 && invoice.IsYeni());
}

static void EInvoices()
{
    TGnlFat document(nullptr, {.CHANGEPROFILEID = true}, afSFat, false, nullptr);
    document.Ust.Cari.EFaturaCari = document.Ust.Cari.EFatTicariMi = true;
    // The start date itself counts: a document of the same day passes, and one dated a day before
    // it does not.
    document.Ust.Cari.EFaturaTarih = document.Ust.Tarih;
    CHECK(document.EFaturaCarisiMi());
    document.Ust.Cari.EFaturaTarih = document.Ust.Tarih.addDays(1);
    CHECK(!document.EFaturaCarisiMi());
    // EFaturaTarih is still a day too late here, so the scenario does not hang on EFaturaCarisiMi.
    // With EFatTicariMi set, profile 1 is the one of these four that answers no.
    for (const auto& [profile, commercial] : {std::pair(-1, true), {0, true}, {1, false}, {2, true}}) {
        document.Ek.PROFILEID = profile;
        CHECK(document.UsesSecondEInvoiceScenario() == commercial);
    }
}

static void Kinds()
{
    const struct {
        char letter, mark;
        bool slips;
        TAltFat kind;
    } stored[] = {{'1', 0, true, afSFat}, {'8', 0, true, afDepo}, {'8', 'D', true, afLokalDepo},
        {'8', 'X', true, afAmbarC}, {'9', 0, true, afSFat}, {'9', 0, false, afAmbarG}, {'4', 'F', true, afAIrs},
        {'6', 0, true, afSSip}, {'C', 0, true, afAlTalep}, {'Q', 0, true, afAKProforma}, {'5', 0, true, afSFat}};
    // The letter alone does not decide: '8' splits into three kinds by its mark, and '9' is afSFat
    // or afAmbarG depending on slips.
    for (const auto& c : stored)
        CHECK(FindAltFatByCode(QChar(c.letter), QChar(c.mark), c.slips) == c.kind);
    const struct {
        TAltFat kind;
        TFatTip type;
        char movement;
    } lines[] = {{afSFat, ftAcik, 'J'}, {afSFat, ftIhracat, 'J'}, {afSFat, ftIade, 'L'}, {afSFat, ftKapali, 'I'},
        {afAFat, ftMuhtelIf, 'K'}, {afSFat, ftYurtDisi, 'H'}, {afSIrs, ftIade, 'H'}, {afSSIrs, ftIade, 'N'},
        {afDepo, ftAcik, 'x'}, {afAmbarG, ftIade, 'x'}, {afSSip, ftIade, 'H'}};
    // The 'x' is a fallback handed in by the caller; it comes back for afDepo and afAmbarG.
    for (const auto& c : lines)
        CHECK(GetStharHtur(c.kind, c.type, 'x') == QChar(c.movement));
    CHECK(BelgeTipiGrubu('5') == 0 && BelgeTipiGrubu('Z') == 1 && BelgeTipiGrubu('7') == 2 && BelgeTipiGrubu('H') == 3
        && BelgeTipiGrubu('R') == 4);
}

static void Messages()
{
    THataForm list;
    list.Ekle(false, 0, 0, THataTip::htBilgi, "Stok bulundu");
    CHECK(!list.Kontrol() && list.Mesajlar().empty());  // notes alone stop nothing
    list.Ekle(true, 0, 0, THataTip::htBilgi, "Bitti.");
    // The calls are chained with &&, so each must return its first argument or the next one never
    // adds its message. The third adds two entries, the database's error and the caller's own
    // text.
    CHECK(list.EkleOK(true, "Kaydedildi", "") && !list.EkleOK(false, "", "")
        && !list.EkleOK(false, TLastErr{"yer yok", "insert"}, "", "Yazılamadı")
        && !list.EkleOK(
            false, TLastErr{"Kart silinmiş.\nSatır 4\nCONTEXT", ""}, "", ""));  // the database refuses by itself
    CHECK(list.Kontrol());
    // Success text gains its full stop, a failure without any text becomes (X), and the last error
    // loses what starts at CONTEXT.
    CHECK(list.HatalariGetir(true, THataTip::htBilgi)
        == QStringList(
            {"(Info) Bitti.", "(Info) Kaydedildi.", "(Ikaz) (X)", "(Ikaz) NATIVE: \r\nyer yok\r\nSTATEMENT:\r\ninsert",
                "(Ikaz) Yazılamadı", "(Ikaz) Kart silinmiş.\nSatır 4"}));
    CHECK(!list.Kontrol());

    struct TView : TErrorListView {
        int shown = 0;
        int ShowModal(const std::vector<THataKayit>& messages) override { return shown = int(messages.size()); }
    } view;
    THataForm window(&view);
    window.Ekle(true, 0, 0, THataTip::htBilgi, "Not");
    window.Ekle(false, 0, 0, THataTip::htBilgi, "Not");
    // The htAcik message opens the view at once, as shown is read before Kontrol runs. The first
    // note travels with it, which makes two; the note added with false is not among them.
    window.Ekle(true, 0, 0, THataTip::htAcik, QString(300, 'x'));
    CHECK(view.shown == 2 && !window.Kontrol());
}

int main()
{
    NewDocument();
    EInvoices();
    Kinds();
    Messages();
    return failures;
}
