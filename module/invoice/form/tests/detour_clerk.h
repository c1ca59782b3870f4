// A clerk who types documents step by step, in whatever order, each field left by another key. He looks where he is,
// and finds the way to the next field from there. What a document says in the end stands in its steps alone.
#pragma once
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

enum class TKey {
    Enter,
    Tab,
    Back,
    F5,
    NextPage,
    Click,
    Letter,
    Table,  // a field of a line that is there: typed into the table of all lines
    Grid,   // or in the other view of the lines
    List,   // goods: ticked in their list
    Feed,   // goods: they come with all that the line gets, as from a workbook
    Fetch   // or as the line of another document
};
enum class TDeed {
    Type,      // into a field
    Delete,    // a line
    Look,      // at the page of that part
    Save,      // and open it again; it is saved once more in any case
    SetAside,  // close the window and open the document again
    Renumber,  // a saved one
    Copy,      // it under another number, perhaps for the customer in "field", and delete the first
    Restore,   // delete it and take it back from the archive
    Discard,   // delete it; what follows types it anew
    Make,      // it of the whole document before
    Menu,      // a command that changes many lines (detour_commands.h)
};
inline constexpr int kHeader = 0, kTotals = -1;  // the parts beside the lines, which count from 1

inline constexpr TDeed kDeeds[] = {TDeed::Delete, TDeed::Look, TDeed::Save, TDeed::SetAside, TDeed::Renumber,
    TDeed::Copy, TDeed::Restore, TDeed::Discard, TDeed::Make, TDeed::Menu};
inline constexpr const char* kKeys[] = {
    "Enter", "Tab", "Shift+Tab", "F5", "Ctrl+Tab", "click", "Alt+T", "table", "grid", "list", "feed", "fetch"};

struct TStep {
    TDeed deed = TDeed::Type;
    int part = kHeader;
    QString field, text;
    TKey key = TKey::Enter;  // that ends it
    int detour = 0;          // which it belongs to; 0: it is part of the straight way
    QString wrong = {};      // typed in the place of the text while its detour is taken
    int paper = 0;           // of those that he types
    int early = 0;           // the detour by which it is typed before the field that it follows
    QString Told() const;
};

class TDetourClerk {
public:
    QString Type(const std::vector<TAltFat>& kinds, const std::vector<TStep>& steps);  // and save; why not, or nothing
    TAnswers Answers();
    void Close();        // all windows
    QStringList told;    // by boxes
    bool aloud = false;  // says after each step where he stands

private:
    struct TStopped {
        QString why;
    };
    static void Settle()
    {
        while (ProcessMessages()) {
        }
    }
    void Do(const std::function<void(TGnlFatFrm&)>& work);
    void Press(uint16_t key, unsigned shift = 0);
    void Keys(const QString& text);
    TWinControl* Field(const QString& name) const;
    bool At(const QString& field) const
    {
        return form && form->ActiveControl() && form->ActiveControl()->Name() == field.section('.', -1);
    }
    QString Place() const;
    // The places of the lines that he typed: what a parcel holds, and gifts, stand between them.
    std::vector<int> Places() const
    {
        std::vector<int> places;
        for (int i = 0; form && i < form->KalemSayisi(); i++)
            if (const TGnlKalem& line = *form->GnlFat->FGnlKalemler.GetKalem(i); !line.IsInParcel() && Goods(line) != 0)
                places.push_back(i);
        return places;
    }
    int Count() const { return int(Places().size()); }
    int PlaceOf(int line) const  // -1: it is not there yet
    {
        const auto order = std::ranges::find(lines, line) - lines.begin();
        const std::vector<int> places = Places();
        return order < long(places.size()) ? places[size_t(order)] : -1;
    }
    bool Unsaved() const { return left || (form && (begun || !lines.empty())); }

    void Turn(int paper);  // to another document; this one is saved first
    void Open();
    void Back();  // to the document, if the window has gone on to the next one
    void Show(int part);
    void ShowPage(TTabSheet* page);
    void ShowLine(int line);
    void BeginLine(int line);
    void EndLine();
    void Fill(const TStep& step);
    void Leave(TKey key);
    void Delete(int line);
    void Save();
    void SetAside();
    void Reopen();  // as it is saved, at its header
    void ChangeKey(uint16_t command, const QString& field, const QString& text);
    void Copy(const QString& number, const QString& customer);
    void Make(const QString& number);
    void Discard();
    void Restore();
    void Follow();

    bool Choose(const char* command, const std::function<void(TForm&)>& window = {});  // detour_commands.h
    bool ChangeLines(const char* member, TBulkMethod method, const QString& value, int line = 0);
    bool FillInTable(const TStep& step);
    void ChangeView();
    bool FillInGrid(const TStep& step);
    bool FillInList(const TStep& step);
    size_t Feed(std::span<const TStep> steps);
    bool Fetch(const struct TFedLine& line);
    void Command(const QString& name);
    void CopyFirstLine();
    void MoveLastLine();
    void DoubleQuantities();
    void RenewRates();
    void RenewPrices(int list);
    void ChangeDates();
    void GoAbroad();
    void TieToOrders();
    void TieToPaper();
    void RunGroupConditions();

    struct TPaper {
        TAltFat kind = afSFat;
        QMap<QString, QString> typed{};  // into number and customer: they name the document
        std::vector<int> lines{};        // in its order
    };
    std::vector<TPaper> papers;
    int at = 0;  // the one that he works at; the members below are about it
    TAltFat kind = afSFat;
    std::optional<ProgramScope> program;
    TRef<TGnlFatFrm> form;
    QMap<QString, QString> typed;
    std::vector<int> lines;
    std::pair<QString, QString> key;     // field and text for the window that gives the document another key
    QString copyFor;                     // another customer, in that window
    std::function<void(TForm&)> window;  // what he does in the window of a command
    int begun = 0;                       // a line that stands in the editor alone
    int went = 0;                        // the line that he went to himself
    std::vector<TStep> ofBegun;          // what he has typed into it
    bool aside = false;                  // he closes the window, and keeps the document for later
    bool left = false;                   // it waits to be opened again
};

inline QString TStep::Told() const
{
    const QString where = part == kHeader ? "header" : part == kTotals ? "totals" : QString("line %1").arg(part);
    const QString of = paper ? QString("%1: ").arg(paper + 1) : QString();
    switch (deed) {
    case TDeed::Delete: return of + "delete " + where;
    case TDeed::Look: return of + "look at " + where;
    case TDeed::Save: return of + "save";
    case TDeed::SetAside: return of + "set aside";
    case TDeed::Renumber: return of + "renumber to " + text;
    case TDeed::Copy:
        return of + "copy to " + text + (field.isEmpty() ? "" : " for " + field) + " and delete the first";
    case TDeed::Restore: return of + "delete and restore";
    case TDeed::Discard: return of + "delete the document";
    case TDeed::Make: return of + "made as " + text + " of the one before";
    case TDeed::Menu: return of + "by menu: " + text + (detour ? "" : " at last");
    default: return of + QString("%1 %2 '%3' %4").arg(where, field, text, kKeys[int(key)]);
    }
}

// ---- Keys

inline void TDetourClerk::Do(const std::function<void(TGnlFatFrm&)>& work)
{
    if (!form)
        throw TStopped{"the window is gone"};
    TGnlFatFrm& window = *form;
    window.Guard([&] { work(window); });
    Settle();
    Follow();
}
inline void TDetourClerk::Press(uint16_t key, unsigned shift)
{
    Do([&](TGnlFatFrm& window) { window.Key(key, shift); });
}
inline void TDetourClerk::Keys(const QString& text)
{
    Do([&](TGnlFatFrm& window) { window.Type(text.toUtf8()); });
}
inline TWinControl* TDetourClerk::Field(const QString& name) const
{
    return form ? dynamic_cast<TWinControl*>(form->FindComponent(name)) : nullptr;
}
inline QString TDetourClerk::Place() const
{
    if (!form)
        return "nowhere";
    const TTabSheet* page = form->SayfaKontrol->ActivePage();
    const auto* edit = dynamic_cast<const TCustomEdit*>(form->ActiveControl());
    return (form->ActiveControl() ? form->ActiveControl()->Name() : "no field")
        + (edit ? " '" + edit->Text() + '\'' : QString()) + " on " + (page ? page->Name() : "no page");
}

// A line that was begun may be in the document by now, and the window may have gone on.
inline void TDetourClerk::Follow()
{
    if (!form)
        return;
    if (begun && Count() > int(lines.size())) {
        lines.push_back(begun);
        begun = 0;
    }
    if (went && (form->Offered || form->FAktifKalemNo < 0 || form->FAktifKalemNo != PlaceOf(went)))
        went = 0;
}

// ---- The window

inline void TDetourClerk::Open()
{
    form = TGnlFatFrm::FormOlustur(nullptr, kind);
    Settle();
    if (form && form->SayfaKontrol->ActivePage() == form->SipTS)
        Do([](TGnlFatFrm& window) { window.Click(*window.Siparisler->SipAktarBtn); });
}

inline void TDetourClerk::Close()
{
    std::vector<TRef<TGnlFatFrm>> windows;
    for (TForm* each : Screen().Forms())
        if (auto* window = dynamic_cast<TGnlFatFrm*>(each))
            windows.emplace_back(window);
    for (const auto& window : windows)
        if (window)
            window->CloseForm();
    Settle();
}

inline void TDetourClerk::Turn(int paper)
{
    if (paper == at)
        return;
    if (Unsaved())
        Save();
    Close();
    papers[size_t(at)] = {kind, typed, lines};
    at = paper;
    const TPaper& next = papers[size_t(at)];
    kind = next.kind, typed = next.typed, lines = next.lines;
    begun = went = 0;
    left = false;
    program.reset();
    program.emplace(KindProgram(kind));
}

inline void TDetourClerk::Back()
{
    if (form)
        return;
    Close();
    Open();
    if (typed.isEmpty())
        return;
    const int waiting = std::exchange(begun, 0);
    went = 0;
    left = false;
    for (const char* name : {"Numara", "CariKod"})
        if (auto* edit = dynamic_cast<TCustomEdit*>(Field(name)); edit && At(name)) {
            edit->SelectAll();
            Keys(typed[name] + '\n');
        }
    ShowPage(form->KalemTS);
    if (waiting && Count() > int(lines.size()))
        lines.push_back(waiting);
    if (!form || Count() != int(lines.size()))
        throw TStopped{QString("%1 lines are there after it was opened again").arg(form ? Count() : -1)};
}

// ---- The way to a field

inline void TDetourClerk::ShowPage(TTabSheet* page)
{
    // the totals may be reached from the lines alone, and these from the conditions
    for (int i = 0; i < 5 && form && form->SayfaKontrol->ActivePage() != page; i++)
        if (page->TabVisible())
            Do([&](TGnlFatFrm& window) { window.SayfaKontrol->SelectPage(page); });
        else
            page == form->UstTS ? Press(VK_TAB, ssCtrl | ssShift) : Press(VK_F5);
    if (!form || form->SayfaKontrol->ActivePage() != page)
        throw TStopped{"no way to the page " + page->Name() + " from " + Place()};
}

inline void TDetourClerk::Show(int part)
{
    Back();
    TTabSheet* const page = part == kHeader ? form->UstTS : part == kTotals ? form->KayitTS : form->KalemTS;
    if (form->SayfaKontrol->ActivePage() != page)
        ShowPage(page);
    if (part > 0)
        ShowLine(part);
}

inline void TDetourClerk::ShowLine(int line)
{
    if (line == begun || (line == went && form->FAktifKalemNo >= 0))
        return;
    const int place = PlaceOf(line);
    if (place < 0)
        return BeginLine(line);
    Do([&](TGnlFatFrm& window) {  // the line that was begun may join the others here
        window.KalemListesi->MoveTo(1, window.KalemListesi->FixedRows() + place);
        window.KalemListesiDblClick(window.KalemListesi);
    });
    if (!form || form->FAktifKalemNo != place)
        throw TStopped{QString("no way to line %1 from %2").arg(line).arg(Place())};
    went = line;
}

inline void TDetourClerk::EndLine()
{
    for (int i = 0; begun && form && i < 60; i++)
        Press(VK_RETURN);
    if (!form || begun)
        throw TStopped{QString("line %1 does not end").arg(begun)};
}

// After the others. Goods that are typed over the code of a line which the program went on to are a new one, too.
inline void TDetourClerk::BeginLine(int line)
{
    EndLine();
    if (went)
        Press(VK_F8);
    begun = line;
    ofBegun.clear();
}

inline const char* OfParcels(const QString& field)
{
    return field == "Miktar" ? "Miktar2" : field == "Malfazlasi" ? "KoliMalFazlasi" : nullptr;
}

// Over what stands there. A field that the kind of document, the settings or the goods don't have is passed by; parcels
// have a quantity of their own.
inline void TDetourClerk::Fill(const TStep& step)
{
    Show(step.part);
    TWinControl* const field = Field(step.field);
    if (field && form->KosulTS->Contains(field)) {
        if (!form->KosulTS->TabVisible())
            return;
        ShowPage(form->KosulTS);
    }
    if (!field || !field->Visible() || (step.key == TKey::Table && FillInTable(step))
        || (step.key == TKey::List && FillInList(step)))
        return;
    if (step.key == TKey::Grid) {
        if (!FillInGrid(step)) {
            TStep here = step;
            here.key = TKey::Enter;
            Fill(here);
        }
        return;
    }
    if (step.field == "CariKod" && typed.contains(step.field) && form->GnlFat->Onaylandimi())
        return ChangeKey('O', step.field, step.text);
    if (begun && begun == step.part && step.field != "Kod" && form->Kod->Text().trimmed().isEmpty())  // it was not kept
        for (TStep each : std::exchange(ofBegun, {})) {
            each.key = TKey::Enter;
            Fill(each);
        }
    if (form && !field->CanFocus() && step.part > 0 && At("Kod"))  // until the stock is known
        Press(VK_TAB);
    if (form && !field->CanFocus()) {
        if (step.field.startsWith("dbyapkod"))
            return;
        if (const char* const other = OfParcels(step.field)) {
            TStep parcels = step;
            parcels.field = other;
            return Fill(parcels);
        }
    }
    if (!form || !field->CanFocus())
        throw TStopped{step.Told() + ": closed, at " + Place()};
    for (int i = 0; begun && begun == step.part && step.field == "Kod" && form && i < 60 && !At(step.field); i++)
        Press(VK_TAB, ssShift);                             // a click there would begin the next line
    if (At(step.field) && dynamic_cast<TComboBox*>(field))  // he types faster than the list forgets what it looked for
        Press(VK_TAB, ssShift);
    const auto click = [&] {
        const qsizetype heard = told.size();
        if (!At(step.field))
            Do([&](TGnlFatFrm& window) { window.Press(*field); });
        return told.size() > heard;
    };
    if (click())  // he knows what was wrong, and goes on
        click();
    // closed with the goods that were typed last: what he types next is for the field in use
    if (!At(step.field) && step.field.startsWith("dbyapkod"))
        return Do([](TGnlFatFrm& window) {
            if (TWinControl* field = window.ActiveControl())
                window.Press(*field);
        });
    if (const char* const other = OfParcels(step.field);
        other && !At(step.field) && (At(other) || !field->CanFocus())) {
        TStep parcels = step;
        parcels.field = other;
        return Fill(parcels);
    }
    if (!At(step.field))
        throw TStopped{step.Told() + ": the focus went to " + Place()};
    if (const auto* box = dynamic_cast<TCheckBox*>(field)) {
        if (box->Checked() == step.text.isEmpty())
            Keys(" ");
    } else {
        if (auto* edit = dynamic_cast<TCustomEdit*>(field))
            edit->SelectAll();
        if (step.text.isEmpty())
            Press(VK_DELETE);
        Keys(step.text);
    }
    if (step.part == kHeader)
        typed[step.field] = step.text;
    if (begun && begun == step.part)
        ofBegun.push_back(step);
    Leave(step.key);
}

inline void TDetourClerk::Leave(TKey key)
{
    switch (key) {
    case TKey::Enter:
    case TKey::Table:
    case TKey::Grid:
    case TKey::List:
    case TKey::Feed:
    case TKey::Fetch: return Press(VK_RETURN);
    case TKey::Tab: return Press(VK_TAB);
    case TKey::Back: return Press(VK_TAB, ssShift);
    case TKey::F5: return Press(VK_F5);
    case TKey::NextPage: return Press(VK_TAB, ssCtrl);
    case TKey::Letter: return Press('T', ssAlt);  // Tamam
    case TKey::Click:                             // the next step clicks into its field
        break;
    }
}

// ---- Whole lines, and the whole document

inline void TDetourClerk::Delete(int line)
{
    Show(line);
    Press(begun == line ? VK_F6 : VK_F7);
    if (begun == line)
        begun = 0;
    else if (Count() == int(lines.size()) - 1)
        std::erase(lines, line);
    else
        throw TStopped{QString("line %1 is not deleted").arg(line)};
    went = 0;
}

inline void TDetourClerk::Save()
{
    if (Show(kTotals); form->GnlPrm->GRPKOSMALFBAG == 'E') {  // none is saved without its group conditions
        Command("groups");
        Show(kTotals);
    }
    Do([](TGnlFatFrm& window) { window.Click(*window.Toplamlar->ToplamOKBtn); });
    if (form && form->SayfaKontrol->ActivePage() == form->VadelereBolTS)
        Do([](TGnlFatFrm& window) { window.Click(*window.Vadeler->VadeTamamBtn); });
    if (form)
        throw TStopped{"not saved, at " + Place()};
    left = false;
}

inline void TDetourClerk::SetAside()
{
    if (!form || !form->KalemSayisi())
        return;
    aside = true;
    Do([](TGnlFatFrm& window) { window.Close(); });
    aside = false;
    left = !form;
}

inline void TDetourClerk::Reopen()
{
    if (Unsaved())
        Save();
    Show(kHeader);
}

inline void TDetourClerk::ChangeKey(uint16_t command, const QString& field, const QString& text)
{
    Reopen();
    key = {field, text};
    Press(command, ssCtrl);
    if (!key.first.isEmpty())
        throw TStopped{QString("%1 does not change to %2").arg(field, text)};
    typed[field] = text;
}

inline void TDetourClerk::Copy(const QString& number, const QString& customer)
{
    Reopen();
    const QMap<QString, QString> first = typed;
    copyFor = customer;
    ChangeKey('Y', "Numara", number);
    if (!customer.isEmpty())
        typed["CariKod"] = customer;
    Save();
    const TPaper copy{kind, typed, lines};
    typed = first;
    Discard();
    typed = copy.typed;
    lines = copy.lines;
}

// Offers become orders by a command of theirs, all else on the order page.
inline void TDetourClerk::Make(const QString& number)
{
    const int made = at;
    const TPaper source = papers[size_t(made - 1)];
    key = {"UstNo", number};
    if (IsRequestOrOffer(source.kind)) {
        Turn(made - 1);
        Show(kHeader);
        Do([](TGnlFatFrm& window) { window.Menus->Run("SiparisOlustur1"); });
        Turn(made);
    } else {
        Close();
        form = TGnlFatFrm::FormOlustur(nullptr, kind);
        Settle();
        Do([&](TGnlFatFrm& window) {
            TSiparisTab& page = *window.Siparisler;
            page.BelgeTipi->SetItemIndex(IsWaybill(source.kind) ? 1 : 0);
            page.BelgeTipiChange(nullptr);
            page.SiparisNumarasi->SetText(source.typed["Numara"]);
            page.CariKodu->SetText(source.typed["CariKod"]);
            window.Click(*page.SipAktarBtn);
        });
    }
    if (!key.first.isEmpty())
        throw TStopped{number + " is not made"};
    typed = {{"Numara", number}, {"CariKod", source.typed["CariKod"]}};
    lines = source.lines;
}

inline void TDetourClerk::Discard()
{
    Show(kHeader);
    Press(VK_F7);
    Close();
    typed.clear();
    lines.clear();
    begun = went = 0;
    left = false;
}

inline void TDetourClerk::Restore()
{
    Reopen();
    const QString number = form->GnlFat->Ust.FatIrs_No;
    const TPaper whole{kind, typed, lines};
    Discard();
    for (const auto& group : OpenArchive(1))
        for (const auto& row : group.SilinenKayitList)
            if (row->BelgeNo == number) {
                const auto document = SilinenFaturaGetir(*row);
                const auto dialog = NewDialog<TGnlFatGeriAl>(document->Fat());
                key = {"edtYeniBelgeNo", number};
                if (dialog->ShowModal() != mrOk)
                    throw TStopped{number + " is not restored"};
                document->Renumber(number, dialog->ResmiBelgeNo->Text().trimmed());
                RestoreDocument(*row, *document);
                typed = whole.typed;
                lines = whole.lines;
                left = true;
                return;
            }
    throw TStopped{number + " is not in the archive"};
}

inline QString TDetourClerk::Type(const std::vector<TAltFat>& kinds, const std::vector<TStep>& steps)
{
    papers.clear();
    for (const TAltFat each : kinds)
        papers.push_back({each});
    at = 0;
    kind = kinds[0];
    typed.clear();
    lines.clear();
    begun = went = 0;
    left = false;
    told.clear();
    Close();
    const ProgramScope first(KindProgram(kind));
    const std::unique_ptr<void, std::function<void(void*)>> ended(this, [this](void*) { program.reset(); });
    try {
        for (size_t i = 0; i < steps.size(); i++) {
            const TStep& step = steps[i];
            Turn(step.paper);
            switch (step.deed) {
            case TDeed::Type:
                if (const size_t fed = step.key >= TKey::Feed ? Feed(std::span(steps).subspan(i)) : 0)
                    i += fed - 1;
                else
                    Fill(step);
                break;
            case TDeed::Delete: Delete(step.part); break;
            case TDeed::Look: Show(step.part); break;
            case TDeed::Save:
                if (Unsaved())
                    Save();
                left = step.detour;  // and once more, though nothing may have changed
                break;
            case TDeed::SetAside: SetAside(); break;
            case TDeed::Renumber: ChangeKey('N', "Numara", step.text); break;
            case TDeed::Copy: Copy(step.text, step.field); break;
            case TDeed::Restore: Restore(); break;
            case TDeed::Discard: Discard(); break;
            case TDeed::Make: Make(step.text); break;
            case TDeed::Menu: Command(step.text); break;
            }
            if (aloud)
                std::printf("    %s -> %s\n", qPrintable(step.Told()), qPrintable(Place()));
        }
        if (Unsaved())
            Save();
    } catch (const TStopped& stopped) {
        Close();
        return stopped.why;
    }
    return {};
}

inline TAnswers TDetourClerk::Answers()
{
    return {.Form =
                [this](TForm& box) {
                    if (window)
                        return std::exchange(window, {})(box), true;
                    if (auto* field = dynamic_cast<TCustomEdit*>(box.FindComponent(key.first))) {
                        field->SetFocus();
                        field->SelectAll();
                        box.Type(std::exchange(key, {}).second.toUtf8() + '\t');
                        if (auto* customer = dynamic_cast<TCustomEdit*>(box.FindComponent("CariKod"));
                            customer && !copyFor.isEmpty()) {
                            customer->SetFocus();
                            customer->SelectAll();
                            box.Type(std::exchange(copyFor, {}).toUtf8() + '\t');
                        }
                        if (auto* official = dynamic_cast<TCustomEdit*>(box.FindComponent("GibNo"));
                            official && kind == afAFat)  // as it stands on the supplier's paper
                            official->SetText("ABC2026000000001");
                        box.Key(VK_F5);
                        if (!box.ModalResult)
                            box.ModalResult = mrCancel;
                        return true;
                    }
                    for (TWinControl* field : box.TabOrderList())
                        if (field->Name() == "memAciklama")
                            told += field->Text();
                    if (!box.ModalResult)
                        box.ModalResult = mrOk;
                    return true;
                },
        .Question =
            [this](const QString& text, int kind) {
                told += text;
                const bool kept = text.startsWith("Faturaya bağlı irsaliyeler")
                    || text.contains("listelerdekinden farklı") || text.contains("kartlardaki oranları alsın")
                    || (text.contains("Tarih") && text.endsWith("de değişsin mi?") && typed.contains("fiilitarihi"))
                    || (aside && (text.contains("silinsin") || text.contains("vazgeçilsin")));
                return kept ? int(mrNo) : IsQuestion(kind) ? int(mrYes) : int(mrOk);
            }};
}
