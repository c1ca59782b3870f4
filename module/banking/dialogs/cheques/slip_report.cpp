/*
 * Asks how a slip is to be printed, then hands the work to a report thread. The base window keeps
 * the slip number and the cached parameters of its papers; one derived window prints the whole
 * slip, the other its parts. Both set their defaults in FormCreate and fill their texts in DoShow.
 * The print button builds a result form with NewResult, starts the thread on it and closes the
 * window. The window for the whole slip also reads its explanations from TBLBORDROMAS and can
 * write them back.
 */
#include "module/banking/dialogs/cheques/slip_report.h"
#include "module/banking/dialogs/cheques/slip_report_run.h"
#include "module/banking/dialogs/cheques/split_print.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/ui/services/after_commit.h"
#include <QScopeGuard>

// ---- What both share

static std::shared_ptr<const CachedRows> ParametersOfPapers(int module)
{
    // A module not named here, mdMusteriCek among them, gets the parameters of PRM_MCEK.
    switch (module) {
    case mdMusteriSenet: return GetCachedParamQuery(PRM_MSEN);
    case mdBorcCek: return GetCachedParamQuery(PRM_BCEK);
    case mdBorcSenet: return GetCachedParamQueryBySQL("BSENPAR");
    default: return GetCachedParamQuery(PRM_MCEK);
    }
}

// The base is constructed before the members, so KorMdlNo can already be used to choose the
// parameters.
TBordroOnSorgu::TBordroOnSorgu(
    TComponent* owner, const char* name, int caption, const QString& reportUnqId, const QString& slip)
    : TOnSorguForm(owner, name, caption, reportUnqId), bordro_no(slip), parameters(ParametersOfPapers(KorMdlNo))
{}

void TBordroOnSorgu::FormCreate(TComponent* sender)
{
    TOnSorguForm::FormCreate(sender);
    constexpr int printer = 1;
    SetCaption(GetModuleMessageText(782, KorMdlNo));
    KisitTabSheet->SetTabVisible(false);
    SiralamaTabSheet->SetTabVisible(false);
    btnRefresh->Hide();  // no program opens this window
    OnSorguPCont->SetActivePage(PrintTabSheet);
    EkranYazici->SetItemIndex(printer);
    // Zero or a negative number leaves Perfore with the text it already has.
    if (const int lines = parameters->Integer("BORD_SAYUZ"); lines > 0)
        Perfore->SetText(QString::number(lines));
}

void TBordroOnSorgu::DoShow()
{
    TOnSorguForm::DoShow();
    // Comes after the base's DoShow, so that this setting has the last word.
    mniZamanlanmisGorevEkle->Visible = false;
}

TRaporForm& TBordroOnSorgu::NewResult()
{
    // The result form has no owner to free it. The guard does so if MoveRaporYapi throws; after
    // the dismissal the form is left to the caller, which passes it to the thread.
    auto* result = TForm::New<TRaporForm>(nullptr);
    auto discard = qScopeGuard([&] { result->Free(); });
    MoveRaporYapi(*result);
    discard.dismiss();
    result->RaporBook->PrintTitles.clear();  // the titles stand below the facts of the slip, not in the first row
    return *result;
}

// ---- The slip

static QString SlipReportId(int module)
{
    // The default takes in mdBorcSenet, so each of the four kinds of paper has a report id of its
    // own.
    switch (module) {
    case mdMusteriCek: return "821DD6E7-C7B6-4815-94F4-E48F76ACD95A";
    case mdMusteriSenet: return "92C125AB-F19F-4AFA-A4DF-19E93C4934F1";
    case mdBorcCek: return "5F288F13-15CB-4239-85F4-B9E66C29F421";
    default: return "92B30609-F2FB-4198-A1EA-8D5A72F509F6";
    }
}

// The base wants the report id as an argument, before it is constructed itself, so the module is
// asked of the session here and not of the form.
Tbordro_form::Tbordro_form(TComponent* owner, const QString& BordroNo, bool Aciklamali)
    : TBordroOnSorgu(owner, "bordro_form", 35306, SlipReportId(NeededSession().Module()), BordroNo),
      explained(Aciklamali)
{
    genel_kisit->SetPageIndex(0);
}

void Tbordro_form::FormCreate(TComponent* sender)
{
    TBordroOnSorgu::FormCreate(sender);
    constexpr int withLegalFacts = 2;
    SirketAdi->SetItemIndex(withLegalFacts);
    cbVerenAdiBas->SetChecked(true);
    // Without explained the three lines are greyed with their labels, and the print button does
    // not store them. Each label is found by the field's name plus "_L", so the two have to be
    // renamed together.
    for (TKorEdit* line : {aciklama1.get(), aciklama2.get(), aciklama3.get()}) {
        line->SetEnabled(explained);
        line->SetColor(explained ? clWindow : clBtnFace);
        static_cast<TControl*>(FindComponent(line->Name() + "_L"))->SetEnabled(explained);
    }
    if (explained)
        OnSorguPCont->SetActivePage(genel_kisit);
}

// A draft of the user must not bring the explanations of another slip.
void Tbordro_form::DoShow()
{
    // Asked before the base's DoShow, which may change the answer. The texts are loaded at the
    // first showing only, so a later one keeps what the user has typed.
    const bool opening = !KorFormIsReady();
    TBordroOnSorgu::DoShow();
    if (opening)
        ShowExplanations();
}

void Tbordro_form::ShowExplanations()
{
    TXQuery header;
    header.RecSQL(Sql("Select ACIKLAMA1, ACIKLAMA2, ACIKLAMA3 From TBLBORDROMAS Where SUBE_KODU = %1 And MODULNO = %2"
                      " And BORDROTIP = 2 And BORDRONO = %3",
        NeededSession().Branch(), KorMdlNo, bordro_no));
    // A slip without a header row gives empty texts instead of reading fields of an empty result.
    const auto stored = [&](int line) { return header.IsEmpty() ? QString() : header.Fields(line).AsString(); };
    // Only the first line has a fallback: if it is empty or just spaces, message 719 of the module
    // is proposed. The other two are shown as stored.
    aciklama1->SetText(stored(0).trimmed().isEmpty() ? GetModuleMessageText(719, KorMdlNo) : stored(0));
    aciklama2->SetText(stored(1));
    aciklama3->SetText(stored(2));
}

// The header takes a project with the explanations: it keeps its own.
void Tbordro_form::KeepExplanations()
{
    db::Transaction transaction(Database());
    // The lock comes before the read, so that the project read below is still the current one when
    // it is written back.
    BordroKilitle(KorMdlNo, bordro_no);
    TXQuery header;
    const bool known = header.RecSQL(Sql("Select PROJE_KODU From TBLBORDROMAS Where SUBE_KODU = %1 And MODULNO = %2"
                                         " And BORDROTIP = 2 And BORDRONO = %3",
        NeededSession().Branch(), KorMdlNo, bordro_no));
    TBordroMasKayit record;
    record.BordroNo = bordro_no;
    record.ModulNo = KorMdlNo;
    // With no header yet, the project is left empty.
    record.ProjeKodu = known ? header.Fields(0).AsString() : QString();
    record.Aciklama1 = aciklama1->Text();
    record.Aciklama2 = aciklama2->Text();
    record.Aciklama3 = aciklama3->Text();
    record.AciklamalariYaz = true;
    BordroMasKaydet(record);
    // The commit is the last step, so an error in any step before it leaves the header unchanged.
    transaction.commit();
}

void Tbordro_form::RaporBtn1Click(TComponent*)
{
    if (explained)
        AfterSaved([this] { KeepExplanations(); });  // a failure costs the user no print
    const bool landscape = LandScape->ItemIndex() == 1, draft = TaslakCB->Checked();
    // A blank parameter counts as not set: "E " gives 'E', while "  " gives the default passed in,
    // such as 'H' for SADECE_TL.
    const auto parameter = [this](const char* column, QChar byDefault) {
        return FirstCharOrDefault(parameters->Text(column).trimmed(), byDefault);
    };
    // Small type is for customers' cheques in portrait only, not as a draft and not with the first
    // choice of EkranYazici. In landscape the same module gets KesideciBas instead.
    const bool small = KorMdlNo == mdMusteriCek && !draft && !landscape && EkranYazici->ItemIndex() != 0;
    TRaporForm& result = NewResult();
    TRaporThread::Start(std::make_unique<bordrodk::TBordroThread>(result,
        bordrodk::TDokum{.Modul = KorMdlNo,
            .BordroNo = bordro_no,
            .SadeTl = parameter("SADECE_TL", 'H'),
            .OrtalamaBas = parameter("SC_ALBOR_GCIK", ' ') == 'E',
            .AciklamaBas = parameter("BORD_SAT", 'H') == 'E',
            .Siralama = parameter("YEDEK1", 'V'),
            .Aciklamalar = {aciklama1->Text(), aciklama2->Text(), aciklama3->Text()},
            .KesideciBas = landscape && KorMdlNo == mdMusteriCek,
            .KurFarkiDahil = cbKurFDahil->Checked(),
            .VerenAdiBas = cbVerenAdiBas->Checked(),
            .KucukYazi = small}));
    // The window can close at once, because the texts and choices have been read out into TDokum
    // and the result form does not belong to it.
    Close();
}

// ---- Its parts

Tparcabas_form::Tparcabas_form(TComponent* owner, const QString& BordroNo, TParcalamaList Parcalar)
    : TBordroOnSorgu(owner, "parcabas_form", 35307, {}, BordroNo), parts(std::move(Parcalar))
{}

void Tparcabas_form::FormCreate(TComponent* sender)
{
    TBordroOnSorgu::FormCreate(sender);
    constexpr int nameAlone = 1;
    SetCaption(Msg(35307, "Print the parts of a slip"));
    TaslakCB->SetChecked(true);
    SirketAdi->SetItemIndex(nameAlone);
}

void Tparcabas_form::DoShow()
{
    // Same order as in Tbordro_form: ask first, let the base show itself, then set the title, so
    // that a draft does not replace it.
    const bool opening = !KorFormIsReady();
    TBordroOnSorgu::DoShow();
    if (opening)
        Baslik->SetText(GetModuleMessageText(782, KorMdlNo));
}

void Tparcabas_form::RaporBtn1Click(TComponent*)
{
    TRaporForm& result = NewResult();
    // With two or more parts the sheet is not scaled to fit the page; a single part keeps what
    // NewResult set up.
    if (parts.size() > 1)
        result.RaporBook->PrintScaleFitToPage = false;
    TRaporThread::Start(
        std::make_unique<parcabas::TBordroThread>(result, KorMdlNo, bordro_no, parts, parameters->IsOn("BORD_SAT")));
    Close();
}

void ParcalamaBas(int mdl, const QString& BordroNo, const TParcalamaList& Parcalar)
{
    constexpr int entryOfSlips = 3;
    // The form takes the list by value and keeps its own, so the caller's list may go while the
    // window is still open.
    TKorForm::DilCreate<Tparcabas_form>({.module = mdl, .program = entryOfSlips}, nullptr, BordroNo, Parcalar)->Show();
}
