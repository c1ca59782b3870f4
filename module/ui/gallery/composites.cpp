/*
 * Shows two gallery pages: one with controls made of several parts, one with small windows and a
 * background job. TBilesikTS sets its controls up in the constructor and touches the database only
 * in Loaded, when the session has one. In TPencereTS the buttons open a window or start the job,
 * and most handlers report the outcome through Tell. The constants at the end bind both classes to
 * their pages.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/branch_panel.h"
#include "module/ui/controls/document_images.h"
#include "module/ui/controls/project_range.h"
#include "module/ui/controls/user_picker.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/links/link_actions.h"
#include "platform/ui/controls/tag_editor.h"

namespace {
class TBilesikTS : public TGallerySheet {  // controls made of several
public:
    // The member initialisers have run by now, so the controls used in the body already exist.
    TBilesikTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        // The quotes keep the two words together, which makes three tags, not four.
        Etiketler->Tags.SetCommaText("acil,ihracat,\"yeni müşteri\"");
        Cari->TableName = "TBLCASABIT";
        Cari->MasterFields.SetText("CARI_KOD");
        Cari->SQL.SetText("SELECT * FROM TBLCASABIT WHERE SUBE_KODU = 0 ORDER BY CARI_KOD");
        CariKaynak->SetDataSet(Cari);
        Yer->SetFields(CariKaynak, "ISLETME_KODU", "SUBE_KODU");
        Yer->Merkezmi = Yer->Holdingmi = true;
        Belgeler->SetHeight(200);
        YapStok->SetText("TSR-001");
        YapKod->SetStokKoduCtrl(YapStok);
        YapKod->MiktarDataField = "MIKTAR";
    }
    void Loaded() override
    {
        TGallerySheet::Loaded();
        // Without a database the page still appears, with its controls set up but no rows behind
        // them.
        if (!CurrentSession() || CurrentSession()->Login().database.empty())
            return;
        Cari->Open();
        // The constructor ties no event of Cari to Yer, so the call is made by hand, and only once
        // the query is open.
        Yer->AfterOpen(*Cari);
        Yer->IsletmeRehberiAyarla();
        YapKod->SetVisible(true);  // also in a company that has no variants
        YapKod->Refresh();
        Belgeler->SetTableType(ttCari);
        // The query has just been opened and not moved, so this is the code of its first row.
        Belgeler->SetCode(Cari->FieldByName("CARI_KOD").AsString());
    }
    // Members are created in the order of their declaration. A group box must therefore stand
    // before the controls that name it as parent, and moving it below them would hand them an
    // object not yet constructed.
    Own<TXQuery> Cari{this, "Cari"};
    Own<TDataSource> CariKaynak{this, "CariKaynak"};
    Ctl<TGroupBox> EtiketGrp{this, "EtiketGrp", {.msg = -9430}};
    Ctl<TTagEditor> Etiketler{EtiketGrp, "Etiketler", {.label = -9430}};
    Ctl<TProjeRehber> Proje{EtiketGrp, "Proje"};
    Ctl<TGroupBox> YerGrp{this, "YerGrp", {.msg = -9431}};
    Ctl<TSubeIsletme> Yer{YerGrp, "Yer"};
    Ctl<TGroupBox> YapGrp{this, "YapGrp", {.msg = -9475}};
    Ctl<TKorEdit> YapStok{YapGrp, "YapStok", {.label = 500, .max = 35}};
    Ctl<TDBEsnekYap> YapKod{YapGrp, "YapKod"};
    Ctl<TGroupBox> BelgeGrp{this, "BelgeGrp", {.msg = -9432}};
    Ctl<TKorImage> Belgeler{BelgeGrp, "Belgeler"};
};

class TPencereTS : public TGallerySheet {  // small windows that many forms share
public:
    using TGallerySheet::TGallerySheet;
    Ctl<TGroupBox> SorGrp{this, "SorGrp", {.msg = -9433}};
    Ctl<TKorBitButton> Metin{SorGrp, "Metin", {.msg = -9434, .click = ON(MetinClick)}};
    Ctl<TKorBitButton> Aralik{SorGrp, "Aralik", {.msg = -9435, .click = ON(AralikClick)}};
    Ctl<TKorBitButton> Kullanici{SorGrp, "Kullanici", {.msg = -9436, .click = ON(KullaniciClick)}};
    Ctl<TKorBitButton> Kullanicilar{SorGrp, "Kullanicilar", {.msg = -9437, .click = ON(KullanicilarClick)}};
    Ctl<TKorBitButton> Baglanti{SorGrp, "Baglanti", {.msg = -9438, .click = ON(BaglantiClick)}};
    Ctl<TKorBitButton> Ipucu{SorGrp, "Ipucu", {.msg = -9439, .click = ON(IpucuClick)}};
    Ctl<TGroupBox> IsGrp{this, "IsGrp", {.msg = -9470}};
    Ctl<TProgressBar> Ilerleme{IsGrp, "Ilerleme"};
    Ctl<TKorBitButton> IsBaslat{IsGrp, "IsBaslat", {.msg = -9471, .click = ON(IsBaslatClick)}};
    Ctl<TKorBitButton> Bekle{IsGrp, "Bekle", {.msg = -9472, .click = ON(BekleClick)}};
    Own<TKorBackgroundWorker> Isci{this, "Isci"};
private:
    void IsBaslatClick(TComponent*)  // a second click ends it
    {
        // Cancel is a request: the job ends when Work next looks at CancellationPending. Without
        // this branch a second click would start a job that is still running.
        if (Isci->IsWorking())
            return Isci->Cancel();
        Isci->OnWork = Method(this, &TPencereTS::Work);
        Isci->OnWorkProgress = Method(this, &TPencereTS::Progress);
        Isci->OnWorkComplete = Method(this, &TPencereTS::Complete);
        Isci->Execute();
    }
    // Takes about three seconds, 100 steps of 30 ms, and looks for a cancellation before each
    // step. It touches no control itself but reports its percentage, and Progress moves the bar.
    void Work(TKorBackgroundWorker& worker)
    {
        for (int percent = 1; percent <= 100 && !worker.CancellationPending(); percent++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(30));
            worker.ReportProgress(percent);
        }
        // Asked again because the loop also ends after 100 steps. A request that arrives during
        // the last step thus still counts as a cancellation.
        if (worker.CancellationPending())
            worker.AcceptCancellation();
    }
    void Progress(TKorBackgroundWorker&, int percent) { Ilerleme->SetPosition(percent); }
    void Complete(TKorBackgroundWorker&, bool cancelled) { Tell(GetModuleMessageText(cancelled ? -9474 : -9473)); }
    void BekleClick(TComponent*)
    {
        // The dialog lasts as long as this object, so it needs a name: an unnamed temporary would
        // be gone before the loop began. The ten steps hold up this handler for about two seconds.
        const TWaitDialog wait(GetModuleMessageText(-9470));
        for (int step = 1; step <= 10; step++) {
            TWaitDialog::UpdateWaitMessage(GetModuleMessageText(-9470) + QString(" %1 / 10").arg(step));
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
        }
    }
    void MetinClick(TComponent*)
    {
        // The button's caption serves as the title, without the '&' that marks its shortcut key.
        Tell(ShowInputBox({.caption = QString(Metin->Caption()).remove('&'), .initial = "120001"}).toString());
    }
    void AralikClick(TComponent*)
    {
        const QVariantList range =
            ShowInputBox({.caption = QString(Aralik->Caption()).remove('&'), .type = iDate, .range = true}).toList();
        // A range comes back as a list of two values; with any other size nothing is told.
        if (range.size() == 2)
            Tell(range[0].toDateTime().toString("dd.MM.yyyy") + " - " + range[1].toDateTime().toString("dd.MM.yyyy"));
    }
    void KullaniciClick(TComponent*)
    {
        if (const auto user = ShowLookupUser())
            Tell(user->ISIM_SOYAD);
    }
    void KullanicilarClick(TComponent*)
    {
        QStringList names;
        // No choice counts as an empty list, so an empty text is told. value_or returns a vector
        // of its own, which the loop keeps alive; a reference into the returned optional would
        // dangle.
        for (const TKullanP& user : ShowLookupUsers().value_or(std::vector<TKullanP>()))
            names += user.ISIM_SOYAD;
        Tell(names.join(", "));
    }
    void BaglantiClick(TComponent*)
    {
        if (const auto link = TKorFormlinkFactory::ShowLinkWizard())
            Tell(link->Description);
    }
    void IpucuClick(TComponent*) { ShowHintWindow(GetModuleMessageText(-9023)); }
};
// NewSheet is handed over uncalled, so no sheet is built when these constants are.
const TGalleryPage composites(30, "BilesikTS", -9440, NewSheet<TBilesikTS>),
    windows(50, "PencereTS", -9441, NewSheet<TPencereTS>);
}
