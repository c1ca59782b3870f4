// The program "Basım Dizaynları": a design is chosen, copied and changed as text, beside the newest document as it
// would be printed.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/programs.h"
#include "platform/base/timer.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/page_view.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/loss_question.h"
#include "suite/designs/design.h"
#include "suite/designs/design_store.h"

namespace {
constexpr int kValuesAlone = 21;  // of its kind, designs that give values are made for other documents than the sample

// Choosing a kind reads its sample and its designs, and ShowDesign puts one of them into the
// fields. Edits stay in the fields until KaydetClick. Two records stand behind them: read is what
// unsaved changes are measured against, shown supplies what the fields do not hold, such as the
// number.
class TDizaynFrm : public TKorForm {
public:
    explicit TDizaynFrm(TComponent* owner)
        : TKorForm(owner, "DizaynFrm", {.tag = 26070, .width = 1300, .height = 680, .catalogue = 1}),
          kinds(DesignKinds())
    {
        Position = poMainFormCenter;
        Kopyala->SetKorButtonType(kbtnCopy);
        Sil->SetKorButtonType(kbtnDelete);
        Kaydet->SetKorButtonType(kbtnOk);
        Durum->SetSimplePanel(true);
        Metin->SetFont({.Name = "DejaVu Sans Mono", .Style = {}});
        Metin->SetWordWrap(false);
        Metin->SetScrollBars(ssBoth);
        Metin->AutoSelect = false;
        // The same limit that SaveDesign checks, so that typing stops before a save would be
        // refused.
        Metin->MaxLength = kLongestDesign;
        Onizleme->Rare().OnResize = Method(this, &TDizaynFrm::OnizlemeResize);
        // Web and Onizleme share the client area; ShowPreview makes one of them visible at a time.
        Web->Hide();
        Sube->SetStyle(csDropDownList);
        // Item 0 belongs to branches[0], which is -1 from the start. The loop below adds to both
        // lists in step, so that an item index is also an index into branches.
        Sube->Items.Add(Msg(26075, "All branches"));
        const CachedRows rows(Database().run("Select SUBE_KODU, UNVAN From TBLSUBELER Order By SUBE_KODU"));
        for (int i = 0; i < rows.RowCount(); i++) {
            branches.push_back(rows.Integer("SUBE_KODU", i));
            Sube->Items.Add(rows.Text("SUBE_KODU", i) + "  " + rows.Text("UNVAN", i));
        }
        for (TComboBox* list : {Tur.get(), Dizayn.get()})
            list->SetStyle(csDropDownList);
        // The items follow the order of kinds, as the item index is used directly as the index of
        // the kind.
        for (const TDesignKind& kind : kinds)
            Tur->Items.Add(InvoiceText(kind.caption).remove('&'));
        // MetinChange starts this wait again, so the preview is made 400 ms after the last change
        // of the text, not at each letter.
        Bekle->SetInterval(400);
        Bekle->SetEnabled(false);
        Bekle->OnTimer = Method(this, &TDizaynFrm::BekleTimer);
        // Comes last: it fills the fields and needs the kinds and branches listed above.
        ChooseKind(0);
    }
    bool CloseQuery() override { return MayDropChanges() && TKorForm::CloseQuery(); }
    bool NeedsFormNavigator() const override { return false; }
    void KeyDown(uint16_t& key, unsigned shift) override
    {
        // F5 saves, F7 deletes and Ctrl+F2 adds a field. They go through Click, so a key and its
        // button run the same handler with the same checks.
        TControl* const button = key == VK_F5 && !shift ? Kaydet.get()
            : key == VK_F7 && !shift                    ? Sil.get()
            : key == VK_F2 && shift == ssCtrl
            ? Alan.get()
            : static_cast<TControl*>(nullptr);
        if (!button)
            return TKorForm::KeyDown(key, shift);
        // Marks the key as used, so that nothing else acts on it as well.
        key = 0;
        button->Click();
    }

    // clang-format off
    Ctl<TPanel> Ust{this, "Ust", {.at = {0, 0, 0, 98}, .align = alTop}};
    Ctl<TComboBox> Tur{Ust, "Tur", {.label = 26071, .chars = 30, .change = ON(TurChange)}};
    Ctl<TComboBox> Dizayn{Ust, "Dizayn", {.label = 26072, .chars = 40, .change = ON(DizaynChange)}};
    Ctl<TEdit> Ad{Ust, "Ad", {.label = 26073, .chars = 12, .max = 8}};
    Ctl<TEdit> Aciklama{Ust, "Aciklama", {.label = -201, .chars = 40, .max = 50}};
    Ctl<TComboBox> Sube{Ust, "Sube", {.label = 26074, .chars = 30}};
    Ctl<TCheckBox> Basim{Ust, "Basim", {.msg = 26092}};
    Ctl<TCheckBox> EPosta{Ust, "EPosta", {.msg = 26093}};
    Ctl<TMemo> Metin{this, "Metin", {.at = {0, 0, 660, 0}, .align = alLeft, .change = ON(MetinChange)}};
    Ctl<TPageView> Onizleme{this, "Onizleme", {.align = alClient}};
    Ctl<TKorWebBrowser> Web{this, "Web", {.align = alClient}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> Alan{DugmePnl, "Alan", {.msg = 26091, .click = ON(AlanClick)}};
    Ctl<TKorBitButton> Kopyala{DugmePnl, "Kopyala", {.msg = 26090, .click = ON(KopyalaClick)}};
    Ctl<TKorBitButton> Sil{DugmePnl, "Sil", {.msg = -9542, .click = ON(SilClick)}};
    Ctl<TKorBitButton> Kaydet{DugmePnl, "Kaydet", {.msg = 26048, .click = ON(KaydetClick)}};
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
    Own<TTimer> Bekle{this, "Bekle"};
    // clang-format on
protected:
    void DoClose(TCloseAction& action) override
    {
        // Only a form that is not modal frees itself; a modal one is still in the hands of the
        // code that showed it.
        if (!Modal())
            action = caFree;
        TKorForm::DoClose(action);
    }
private:
    const TDesignKind& Kind() const { return kinds.at(size_t(kind)); }

    // Also called with the present kind, after a deletion, to read everything anew. The sample is
    // fetched once here and kept for all later previews of the kind; it may be missing.
    void ChooseKind(int index)
    {
        kind = index;
        Tur->SetItemIndex(index);
        sample = Kind().newest(Kind().module);
        ReadDesigns();
        // With no designs, an empty record that knows its module is shown, so that what is typed
        // into it is saved as a new design of this kind.
        ShowDesign(designs.empty() ? TDesignRecord{.Module = Kind().module} : designs.front());
    }

    void ReadDesigns()
    {
        designs = DesignsOf(Kind().module);
        Dizayn->Items.Clear();
        for (const TDesignRecord& design : designs)
            Dizayn->Items.Add(design.Name + "  –  " + design.Description);
    }

    // Sets every field from the record, and both read and shown with it, so that nothing counts as
    // changed afterwards. KopyalaClick then empties read again for its copy.
    void ShowDesign(const TDesignRecord& design)
    {
        read = shown = design;
        // A copy that is not yet saved has number 0 and is not in the list, which then shows no
        // choice.
        const auto listed = std::ranges::find(designs, design.Number, &TDesignRecord::Number);
        Dizayn->SetItemIndex(listed == designs.end() ? -1 : int(listed - designs.begin()));
        Ad->SetText(design.Name);
        Aciklama->SetText(design.Description);
        Sube->SetItemIndex(int(std::ranges::find(branches, design.Branch) - branches.begin()));
        Basim->SetChecked(design.ForPrint);
        EPosta->SetChecked(design.ForMail);
        Metin->SetText(design.Text);
        Metin->SetSelStart(0);
        // Otherwise undo could bring the text of the design shown before into this one.
        Metin->ClearUndo();
        // A design of the program locks its name, description, text and branch. The two check
        // boxes stay open, since SaveDesign stores just these for such a design.
        for (TTextControl* field : std::initializer_list<TTextControl*>{Ad, Aciklama, Metin})
            field->SetReadOnly(design.OfProgram);
        Sube->SetEnabled(!design.OfProgram);
        Sil->SetEnabled(!design.OfProgram && design.Number);
        Alan->SetEnabled(!design.OfProgram);
        // Setting the text may have started the wait; the preview is made at once below, and a
        // second one would be wasted.
        Bekle->SetEnabled(false);
        ShowPreview();
    }

    TDesignRecord Entered() const
    {
        // Starts from shown to keep the number, the module and the mark of the program, for which
        // there are no fields.
        TDesignRecord design = shown;
        design.Name = Ad->Text().trimmed();
        design.Description = Aciklama->Text().trimmed();
        design.Text = Metin->Text();
        design.Branch = branches[size_t(Sube->ItemIndex())];
        design.ForPrint = Basim->Checked();
        design.ForMail = EPosta->Checked();
        return design;
    }

    // True at once if the fields still equal the stored record, otherwise the user decides.
    // Whatever replaces the fields has to ask here first.
    bool MayDropChanges()
    {
        return Entered() == read
            || ShowMessageDialog(Msg(26097, "The changes are not saved. Give them up?"), mkYesNoLoss) == mrYes;
    }

    // If html is filled it is shown in the browser, otherwise the pages are; with both empty the
    // page view is blank.
    struct TPreview {
        TPages pages;
        QString html;  // of a mail, or the values for an e-document
    };

    // The sample as the text would print it. Raises for a fault.
    TPreview Printed() const
    {
        const QString text = Metin->Text(), name = Ad->Text();
        // A text that begins with '<' is a mail in HTML and is not read as statements. Without a
        // sample it is shown as it was typed.
        if (text.startsWith('<'))
            return {{}, sample ? FillHtmlDesign(name, text, *sample) : text};
        // Read before the sample is looked at, so that a fault in the text is found even when
        // there is no document to print.
        const TDesign design = ReadDesign(name, text);
        if (!sample || (Kind().module == kValuesAlone && !design.Values.empty()))
            return {};
        TPages pages = LayOut(design, *sample, {{"Plaka", QString()}});
        // Worked out for every design that comes this far, also when only its pages are shown, so
        // that a fault raised here is not missed.
        const QString values = EDocumentValues(design, *sample);
        // Values without a head or line band make a design for e-documents, and a table of the
        // values says more than its pages.
        if (design.Values.empty() || !design.Head.empty() || !design.Line.empty())
            return {std::move(pages), {}};
        QString rows;
        // The name ends at the first '#', the value begins after the first '$' and may hold more
        // of them: "Not#1$5 $ net" gives Not and "5 $ net".
        for (const QString& value : values.split('\n', Qt::SkipEmptyParts))
            rows += "<tr><td><b>" + value.section('#', 0, 0) + "</b><td>" + value.section('$', 1).toHtmlEscaped();
        return {{}, "<body style='font: 13px Inter, sans-serif'><table cellpadding=4>" + rows + "</table>"};
    }

    void OnizlemeResize(TComponent*)  // a page is as wide as the room for it
    {
        // The page width is in millimetres, and 96 dots make 25.4 of them; 40 dots stay free
        // beside the page. A view of 840 dots and a page of 210 give 800 * 2540 / (96 * 210), cut
        // to 100 percent. The limits are 25 and 200.
        if (!Onizleme->Pages().empty())
            Onizleme->SetZoom(
                std::clamp(int((Onizleme->Width() - 40) * 2540 / (96 * Onizleme->Pages()[0].Width)), 25, 200));
    }

    void ShowPreview()
    {
        try {
            // Made before any control is touched: if it raises, the last good preview stays in
            // view and only the status line tells the fault.
            TPreview preview = Printed();
            Web->SetVisible(!preview.html.isEmpty());
            Onizleme->SetVisible(preview.html.isEmpty());
            if (Web->Visible())
                Web->LoadFromString(StillPage(preview.html));
            // Kept and put back after the new pages and zoom are set, so that the view does not
            // jump while somebody types.
            const int x = Onizleme->ScrollX(), y = Onizleme->ScrollY();
            Onizleme->SetPages(std::move(preview.pages));
            OnizlemeResize(nullptr);
            Onizleme->ScrollTo(x, y);
            Durum->SetSimpleText(shown.OfProgram ? Msg(26094, "A design of the program: copy it to change it.")
                    : sample                     ? Msg(26095, "Sample: %1").arg(sample->Title)
                                                 : Msg(26096, "There is no document for a sample."));
        } catch (const EKorvanWarning& fault) {  // the preview stays as it was
            Durum->SetSimpleText(fault.what());
        }
    }

    // Raises when the right is missing, so callers need no answer: what follows the call runs only
    // with the right.
    void CheckRight(TProgramOperation operation) const
    {
        const TProgramNo program{KorMdlNo, KorPrgNo};
        if (const Verdict right = CheckDateLockForDate(program, operation); !right)
            throw ERightRefused(program, right);
    }

    void GoToLine(int line)
    {
        qsizetype start = 0;
        const QStringList lines = Metin->Text().split('\n');
        for (const QString& before : lines.mid(0, line - 1))
            start += before.size() + 1;
        Metin->SetFocus();
        Metin->Select(int(start), int(start + lines.value(line - 1).size()));
    }

    QString FreeName() const
    {
        for (int number = 2;; number++) {
            const QString ending = QString::number(number);
            // The name is cut to make room for the number, as it may have 8 letters at most.
            // INVOICES gives INVOICE2, and from the tenth on INVOIC10. Names of the kind in every
            // branch count as taken.
            const QString name = shown.Name.left(8 - ending.size()) + ending;
            if (std::ranges::none_of(designs, [&](const TDesignRecord& design) { return design.Name == name; }))
                return name;
        }
    }

    void TurChange(TComponent*)
    {
        const int wanted = Tur->ItemIndex();
        // The list goes back to the kind still shown before the question is asked, so a refusal
        // needs nothing more; ChooseKind sets the new one.
        Tur->SetItemIndex(kind);
        if (wanted >= 0 && wanted != kind && MayDropChanges())
            ChooseKind(wanted);
    }

    void DizaynChange(TComponent*)
    {
        const int wanted = Dizayn->ItemIndex();
        if (wanted >= 0 && MayDropChanges())
            ShowDesign(TDesignRecord(designs.at(size_t(wanted))));
        else
            Dizayn->SetItemIndex(
                int(std::ranges::find(designs, shown.Number, &TDesignRecord::Number) - designs.begin()));
    }

    void MetinChange(TComponent*)
    {
        Bekle->SetEnabled(false);  // begins again with each key
        Bekle->SetEnabled(true);
    }

    void BekleTimer(TComponent*)
    {
        // Stopped first, so that one pause in typing gives one preview.
        Bekle->SetEnabled(false);
        ShowPreview();
    }

    void KopyalaClick(TComponent*)
    {
        CheckRight(poRecord);
        if (!shown.OfProgram && !MayDropChanges())
            return;
        // Copies the record as it was shown, not the fields: unsaved changes do not go into the
        // copy, which is why they are asked about above.
        TDesignRecord copy = shown;
        // Number 0 makes SaveDesign insert a new row instead of changing the original.
        copy.Number = 0;
        copy.OfProgram = false;
        copy.Name = FreeName();
        ShowDesign(copy);
        read = {};  // it is lost unless it is saved
        Ad->SetFocus();
    }

    void KaydetClick(TComponent*)
    {
        const TDesignRecord entered = Entered();
        // Nothing has changed in a stored design. A new one, with number 0, always goes on.
        if (entered.Number && entered == read)
            return;
        CheckRight(entered.Number ? poChange : poRecord);
        if (entered.Name.isEmpty()) {
            Ad->SetFocus();
            RaiseWarning(Msg(26099, "Give the design a name."));
        }
        try {
            // A trial print on the sample, whose result is dropped: a design with a fault is not
            // stored. The faulty line is selected and the fault then goes on to be reported.
            Printed();
        } catch (const EDesignFault& fault) {
            GoToLine(fault.Line);
            throw;
        }
        // The record as it was read goes along, so that SaveDesign can notice a change by somebody
        // else. The caret is taken now because ShowDesign moves it to the start.
        const int number = SaveDesign(entered, read), caret = Metin->Caret();
        ReadDesigns();
        ShowDesign(TDesignRecord(*std::ranges::find(designs, number, &TDesignRecord::Number)));
        Metin->SetSelStart(caret);
        // After ShowDesign, whose preview writes its own text into the status line.
        Durum->SetSimpleText(Msg(26098, "Saved."));
    }

    void SilClick(TComponent*)
    {
        // Asked here too, since F7 leads here as well as the button.
        if (!shown.Number || shown.OfProgram)
            return;
        CheckRight(poDelete);
        if (ShowMessageDialog(Msg(26100, "Delete the design %1?").arg(shown.Name), mkYesNoLoss) != mrYes)
            return;
        DeleteDesign(shown);
        // Reads the kind anew without the deleted design and shows the first one left.
        ChooseKind(kind);
    }

    void AlanClick(TComponent*)
    {
        if (!sample || shown.OfProgram)
            return;
        TPickerRequest request{.columns = {{"ALAN", "#26101"}, {"DEGER", "#26102"}, {"LISTE", "#-201"}},
            .caption = Msg(26091, "&Add a field").remove('&')};
        // Each field becomes a row with a sample value, cut to 60 letters, that helps to recognise
        // it.
        const auto add = [&](const TDesignRow& fields, const QString& list) {
            for (const auto& [name, value] : fields)
                request.rows.push_back(
                    {QString::fromStdString(name), FormatField(value, {}).simplified().left(60), list});
        };
        add(sample->Values, {});
        // The first row stands for the whole list; an empty list has no row to take names from and
        // is left out.
        for (const auto& [name, rows] : sample->Lists)
            if (!rows.empty())
                add(rows.front(), Msg(26103, "A field of the list %1").arg(QString::fromStdString(name)));
        if (const auto picked = ShowTablePicker(request)) {
            Metin->SetFocus();
            // A mail marks a field with double braces, other designs with single ones.
            Metin->InsertText(QString(Metin->Text().startsWith('<') ? "{{%1}}" : "{%1}").arg(picked->Key()));
        }
    }

    const std::vector<TDesignKind> kinds;
    std::vector<int> branches{-1};  // of the list; -1: all
    int kind = 0;
    // The newest document of the kind; none if there is no such document.
    std::optional<TDesignData> sample;
    std::vector<TDesignRecord> designs;  // of the kind, as the list shows them
    TDesignRecord read, shown;           // as it is stored; what the fields began with
};

const TPrograms designProgram(
    500, {{1, 963, "Tanimlar_Mi", "BasimDizaynlari__1__963", 26070, OpenProgram<TDizaynFrm>}});
}
