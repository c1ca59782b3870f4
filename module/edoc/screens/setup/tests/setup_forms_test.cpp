// Parameters, series, codes and rules of e-documents, typed as users do and read from the tables.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/records/collection_links.h"
#include "module/edoc/screens/setup/archive_parameters.h"
#include "module/edoc/screens/setup/collection_rule_form.h"
#include "module/edoc/screens/setup/invoice_file_form.h"
#include "module/edoc/screens/setup/invoice_parameters.h"
#include "module/edoc/screens/setup/series_forms.h"
#include "module/edoc/screens/setup/special_code_form.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/system/secrets.h"
#include "platform/ui/dialogs.h"

static void Shut(TForm& form)
{
    form.Close();
    ProcessMessages();
}

// What the user reads when he saves; "-" for a silent refusal, nothing when it was saved.
static QString Saved(TMenuUser& user, TTanimFrm& form)
{
    // Messages of earlier steps would otherwise be taken for the answer to this save.
    user.told.clear();
    try {
        // Only EAbort counts as a refusal; another exception goes through and ends the test.
        form.Event([&] { form.btnKaydet->Click(); });
    } catch (const EAbort&) {
        return user.told.isEmpty() ? "-" : user.told.join('|');
    }
    return {};
}

static void SpecialCodes(TMenuUser& user)
{
    // Each case is a code, a list and a piece of the expected message. An empty piece means that
    // it must be saved, "-" that it is refused without a word. The codes stand at the edges of the
    // ranges, such as 812 and 813 or 825 and 826.
    const struct {
        int code, list;
        const char* refusal;
    } cases[] = {{1, 4, ""}, {2, 1, "Kod 1 olmalı"}, {398, 4, "100-399"}, {398, 2, ""}, {400, 4, "Kod 1 olmalı"},
        {650, 2, "600-699"}, {650, 4, ""}, {812, 4, ""}, {813, 2, "600-699"}, {825, 4, ""}, {826, 4, "100-399"},
        {899, 5, ""}, {900, 1, "Kod 1 olmalı"}, {0, 1, "-"}, {399, 0, "-"}};
    Database().run("delete from tblefatozelkod where kod > 800");  // codes are entered that are not there yet
    auto& form = user.Open<TEfatOzelKodfrm>(107);
    for (const auto& one : cases) {
        form.FocusControl(form.Kod);
        form.Tanim->Insert();
        form.Kod->SetText(QString::number(one.code));
        // The tab leaves the field, so KodExit runs as it does for a user.
        form.Type("\t");
        // A zero in the table stands for a value never entered. The field is left alone then, and
        // the check for missing values is what gets tested.
        if (one.code)
            form.Tanim->FieldByName("KOD").Set(one.code);
        if (one.list)
            form.Tanim->FieldByName("TIP").Set(one.list);
        const QString answer = Saved(user, form);
        // The two directions differ: an expected refusal needs only to contain its piece, but an
        // expected success must have no answer at all. The failing pair is printed, since one line
        // serves all the cases.
        if (*one.refusal ? !answer.contains(one.refusal) : !answer.isEmpty())
            std::printf("%d %d: %s\n", one.code, one.list, qPrintable(answer)), failures++;
        // After a refusal the record is still being edited, and the next case begins with an
        // insert of its own.
        form.Tanim->Cancel();
    }
    form.FocusControl(form.Kod);
    form.Kod->SetText("650");
    form.Type("\t");  // a known code shows its record
    CHECK(form.Tanim->State() == dsBrowse && form.cmbTip->Value() == "4");
    Shut(form);

    // from the label of a field that names a code
    const TKorFormLink link{.ModulNo = 1, .ProgramNo = 108, .Controls = {{"Kod", "602"}}};
    // The values travel as JSON, by the name of the control. 602 has to arrive in Kod and be
    // looked up as if typed, so that the form shows its record and not a new one.
    CHECK(TFaturaMainForm::Of(NeededSession()).OpenWithValues(1, 108, link.ToJson()));
    ProcessMessages();
    // A cast to a reference throws when another form is in front, so a wrong window can't pass
    // unnoticed.
    auto& linked = dynamic_cast<TEfatOzelKodfrm&>(*Screen().ActiveForm());
    CHECK(linked.Tanim->State() == dsBrowse && linked.cmbTip->Value() == "4");
    Shut(linked);
}

static void Series(TMenuUser& user)
{
    // The list is modal, so the typing has to happen inside inDialog, while CokluSeriListesiAc is
    // still waiting. The handler must close the form itself, or the call below would not return;
    // the answer is carried out through the captured string.
    const auto enter = [&](TSeriesKind kind, const char* typed) {
        QString answer;
        user.inDialog = [&](TForm& shown) {
            auto& form = dynamic_cast<TfrmCokluSeriList&>(shown);
            CHECK_SAME(FormFaults(form).join('\n'), "");
            form.FocusControl(form.dbedtSeri);
            form.dbedtSeri->Clear();
            form.Type(typed);
            form.Type("\tDeneme\t");
            answer = Saved(user, form);
            // A refused entry is dropped here, so that closing the form finds nothing half
            // entered.
            form.Tanim->Cancel();
            form.Close();
        };
        CokluSeriListesiAc(nullptr, kind);
        return answer;
    };
    CHECK(enter(TSeriesKind::EInvoice, "ABC").contains("FYS veya GIB"));
    CHECK_SAME(enter(TSeriesKind::EInvoice, "OTP"), "");
    // Typed in small letters and stored as FYS, as the rows below show.
    CHECK_SAME(enter(TSeriesKind::Export, "fys"), "");
    CHECK_SAME(enter(TSeriesKind::EArchive, "GIB"), "-");
    // Ş, Ğ and Ü fold to S, G and U, so the table gets SGU.
    CHECK_SAME(enter(TSeriesKind::EArchive, "şğü"), "");
    CHECK(enter(TSeriesKind::EArchive, "OTP").contains("başka bir e-belge"));  // of e-invoices
    CHECK(enter(TSeriesKind::EArchive, "DMF").contains("başka bir e-belge"));  // the branch's own unit
    CHECK_SAME(Cells("select seri, c_yedek1, c_yedek2, aciklama from efatseri where aciklama = 'Deneme' order by seri"),
        "FYS - I Deneme|OTP - - Deneme|SGU A - Deneme");

    user.inDialog = [&](TForm& shown) {
        auto& form = dynamic_cast<TfrmCokluIrsaliyeSeriList&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        // Leaves the form open after the save, since the second call must start from the same
        // list.
        const auto mark = [&](const char* series) {
            form.FocusControl(form.dbedtSeri);
            form.dbedtSeri->SetText(series);
            form.Type("\t");
            // A click turns the box over, so a series that is already marked must not be clicked.
            if (!form.chbYanitSeri->Checked())
                form.Click(*form.chbYanitSeri);
            form.Tanim->FieldByName("ACIKLAMA").Set("Yanıt");
            return Saved(user, form);
        };
        // DMY holds the mark already, and a second holder is refused.
        CHECK(mark("YN1").contains("1 Adet Yanıt Serisi"));
        form.Tanim->Cancel();
        CHECK_SAME(mark("DMY"), "");  // it is the one already
        form.Close();
    };
    OpenEWaybillSeriesList(nullptr);
    CHECK_SAME(Cells("select seri, aciklama from eirsseri where c_yedek1 = 'E'"), "DMY Yanıt");
}

// Takes the base form, so that the parameters of e-invoices and of e-archive invoices can both be
// tested with it. It posts the dataset directly, so the checks must hang on the post and not on
// the save button.
static QString Refused(TMenuUser& user, TEBelgeParametreFrm& form)
{
    user.told.clear();
    try {
        form.Event([&] { form.xqEfatPrm->Post(); });  // as the record navigator does
    } catch (const EAbort&) {
        return user.told.join('|');
    }
    return {};
}

static void InvoiceParameters(TMenuUser& user)
{
    user.inDialog = [](TForm& series) { series.Close(); };  // which waybills have lacked since theirs is for answers
    auto& form = user.Open<TEParametreForm>(84);
    // Clears, types and leaves the field. Without the tab the exit handlers, which correct the
    // value, would not have run when the text is read.
    const auto type = [&](TWinControl* field, const char* text) {
        form.FocusControl(field);
        dynamic_cast<TTextControl*>(field)->Clear();
        form.Type(text);
        form.Type("\t");
    };
    // These three wait for their tick or their choice, which the next clicks make one after
    // another.
    CHECK(!form.btnTahsLinkEkle->Enabled() && !form.dbedtPath->Enabled() && !form.seEFaturaGun->Enabled());
    form.Click(*form.chkTahsLinkEklensin);
    form.Click(*form.chkZarfSaklansin);
    CHECK(form.btnTahsLinkEkle->Enabled() && form.dbedtPath->Enabled());
    form.FocusControl(form.cmbEFaturaBelgeKontrol);
    form.cmbEFaturaBelgeKontrol->UserSelect(2);
    type(form.seEFaturaGun, "");
    // The days are kept between 1 and 31: an empty field becomes 1, and 45 becomes 31.
    CHECK_SAME(form.seEFaturaGun->Text(), "1");
    type(form.seEFaturaGun, "45");
    CHECK_SAME(form.seEFaturaGun->Text(), "31");
    type(form.dbEdtApiKey, "gizli");
    CHECK(!form.dbEdtApiKey->Text().contains("gizli"));

    type(form.dbedtBirimKod, "ABC");
    CHECK(Refused(user, form).contains("FYS veya GIB"));
    type(form.dbedtBirimKod, "gıb");
    CHECK_SAME(form.dbedtBirimKod->Text(), "GIB");
    // The same unit for e-invoices and e-archive invoices is refused. The conflict is made in the
    // table and taken away again, so that the next refusal can only come from the special code.
    edoc::Run("update tblearsivprm set birimkod = 'GIB'");
    CHECK(Refused(user, form).contains("Aynı Olamaz"));
    edoc::Run("update tblearsivprm set birimkod = 'DMA'");
    type(form.dbedtEfatTevKod, "301");
    CHECK(Refused(user, form).contains("Tanımsız"));
    // Unlike 301 before it, this code is found, so the record can be saved.
    type(form.dbedtEfatTevKod, "602");
    form.Click(*form.efatLogBasim);
    form.Click(*form.btnSave);
    ProcessMessages();
    // The two ticks are stored as E, and the days as the corrected 31, not the 45 that was typed.
    CHECK_SAME(Cells("select birimkod, tahslinkekle, zarfsakla, efatbelgekont, efatbelgekontgun, efattevkod, ublversion"
                     " from efatprm"),
        "GIB E E 2 31 602 1");
    // The column holds the key enciphered; only deciphered does it equal what was typed.
    CHECK_SAME(DecipherSecret(Cells("select apikey from efatprm")), "gizli");
    // The running session must know the new values too, without a new login.
    CHECK(NeededSession().Settings().Has("EFATURA", "DIZAYNBASIMLOGAKAYDET")
        && GetFatParam(afSFat).EFATBIRIMKOD == "GIB");

    user.told.clear();
    auto& again = user.Open<TEParametreForm>(84);
    // The field shows that a key exists without showing it. Nothing is typed there this time, and
    // the key must still be the same at the end: what stands in the field must not be saved over
    // it.
    CHECK(!again.dbEdtApiKey->Text().contains("gizli") && !again.dbEdtApiKey->Text().isEmpty());
    again.Click(*again.efatLogBasim);
    Shut(again);
    user.Heard("loglanmayacak");
    CHECK(!NeededSession().Settings().Has("EFATURA", "DIZAYNBASIMLOGAKAYDET"));
    CHECK_SAME(DecipherSecret(Cells("select apikey from efatprm")), "gizli");
}

static void ArchiveParameters(TMenuUser& user)
{
    // Three documents that differ in one thing each: 901 has no id yet, 902 has one, and 903
    // belongs to another branch. Changing the service resets 901 alone, to state 1 and an empty
    // id.
    edoc::Run("insert into tblearsiv (inckeyno, sube_kodu, durum, earsivid) values (901, 0, 255, -1), (902, 0, 255, 7),"
              " (903, 1, 255, -1)");
    edoc::Run("update tblearsivprm set sertifikaserino = 'E'");
    auto& form = user.Open<TEArsivParametreForm>(103);
    CHECK(!form.GIBEArsiv->Enabled());
    form.Click(*form.Servis);
    CHECK_SAME(Refused(user, form), "");
    CHECK_SAME(Cells("select inckeyno, durum, earsivid from tblearsiv where inckeyno > 900 order by 1"),
        "901 1 -|902 255 7|903 255 -1");

    form.FocusControl(form.dbedtBirimKod);
    form.dbedtBirimKod->Clear();
    form.Type("GIB\t");
    form.Click(*form.dbchbEnteg);
    // The e-invoices have had the unit GIB since InvoiceParameters, so that test has to run first.
    CHECK(Refused(user, form).contains(form.GIBEArsiv->Checked() ? "-" : "Aynı Olamaz"));  // the e-invoices' unit
    // Takes GIB away from the e-invoices, both as their unit and as one of their series. What is
    // refused next is GIB as an e-archive series in itself.
    edoc::Run("update tblefatprm set birimkod = 'DMF'");
    edoc::Run("delete from tblefatseri where seri = 'GIB'");
    CHECK(Refused(user, form).contains("GIB serisi"));
    form.Click(*form.GIBEArsiv);
    CHECK(!form.dbchbEnteg->Enabled() && !form.dbedtBirimKod->Enabled());
    // A second branch of the same business that has the integration switched on stands in the way,
    // and once its parameters are deleted the same post goes through.
    edoc::Run("insert into tblsubeler (sube_kodu, isletme_kodu) values (7, 1)");
    edoc::Run("insert into tblearsivprm (sube_kodu, earsiventeg) values (7, 'E')");
    CHECK(Refused(user, form).contains("başka bir şubesinde"));
    edoc::Run("delete from tblearsivprm where sube_kodu = 7");
    CHECK_SAME(Refused(user, form), "");
    CHECK_SAME(Cells("select earsiventeg, gibearsiv, sertifikaserino from earsivprm"), "H E H");
    Shut(form);
}

static void CollectionRules(TMenuUser& user)
{
    // Without rules the condition is false for every row: no invoice gets a link, rather than all
    // of them.
    CHECK_SAME(CollectionLinkCondition("M"), "(1=0)");
    user.inDialog = [&](TForm& shown) {
        auto& form = dynamic_cast<TFrmTahsilatLinkKural&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        CHECK_SAME(form.edtKuralNo->Text(), "1");
        // A rule without a filter would not say which invoices it means, so it is refused.
        CHECK(Saved(user, form).contains("hangi faturalara"));
        form.vKisit->AddFilter("CARI_KODU", otEquals, "120001");
        form.FocusControl(form.edtAciklama);
        form.Type("Bir müşteri\t");  // after the last field it is saved
        CHECK(form.Tanim->State() == dsBrowse);
        form.FocusControl(form.edtKuralNo);
        form.edtKuralNo->SetText("2");
        form.Type("\t");
        // The first filter was added by its field name, this one by its caption; both end up as
        // column names in the stored rule.
        form.vKisit->AddFilter("Cari İsmi", otLike, "");
        form.vKisit->ncGrid->SetFocus();
        form.vKisit->ncGrid->MoveTo(TKisit::kcValue1, 1);
        // The quote must be doubled in the SQL, and the value must be taken from the cell's open
        // editor, which nothing but the click on the save button leaves.
        form.Type("O'Brien%");
        form.Click(*form.btnKaydet);  // with the value still in its field
        form.edtKuralNo->SetFocus();
        form.edtKuralNo->SetText("1");
        form.Type("\t");
        // Going back to rule 1 has to bring its filter into the grid again, in place of that of
        // rule 2.
        CHECK(form.vKisit->UserSQLTxt().contains("120001"));
        form.Close();
    };
    ShowModalForm<TFrmTahsilatLinkKural>(nullptr);
    CHECK_SAME(Cells("select kuralno, aciklama, linkkural from tahsilatlinkkural order by 1"),
        "1 Bir müşteri FATUIRS.CARI_KODU = '120001'|2 - FATUIRS.CARI_ISIM ILIKE 'O''Brien%'");
    // One invoice for the customer of rule 1 and one for somebody else. The rules are stored with
    // the prefix FATUIRS, and the condition must work for a query that calls the table m.
    edoc::Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu) values (0, '1', 'L1', '120001'),"
              " (0, '1', 'L2', '120100')");
    CHECK_SAME(
        Cells("select fatirs_no from tblfatuirs m where fatirs_no like 'L_' and " + CollectionLinkCondition("M")),
        "L1");
    // The stored text becomes part of a query, so anything beyond a condition has to raise an
    // error before it gets there.
    edoc::Run("update tbltahsilatlinkkural set linkkural = '1=1); delete from tblfatuirs; --'");
    CHECK(RefusalOf([] { CollectionLinkCondition("M"); }) != "none");
}

static void InvoiceFile(TMenuUser& user)
{
    const auto* form = TFrmInvoiceImport::FormOlustur(nullptr);
    // The form comes back const, but typing and clicking change it.
    TForm& shown = const_cast<TFrmInvoiceImport&>(*form);
    shown.Show();
    CHECK_SAME(FormFaults(shown).join('\n'), "");
    // The mixed spelling is refused and the focus stays on the file name, while a.ZIP below is
    // accepted.
    shown.Type("Z1\ta.Zip\t");
    user.Heard("zip olmalıdır");
    CHECK(shown.ActiveControl() == form->neDosya);
    form->neDosya->SetText("a.ZIP");
    shown.Click(*form->btnTamam);
    CHECK(shown.ModalResult == mrOk);
    shown.Free();
}

int main()
{
    const TTwoCompanies companies;
    TMenuUser user;
    // The order matters: InvoiceParameters leaves GIB as the unit that ArchiveParameters runs
    // into.
    SpecialCodes(user);
    Series(user);
    InvoiceParameters(user);
    ArchiveParameters(user);
    const ProgramScope program(1, 84);
    CollectionRules(user);
    InvoiceFile(user);
    // Freed while the companies and the user still exist; they go only when main returns.
    TFaturaMainForm::Of(NeededSession()).Free();
    return failures;
}
