// The ten descriptions of a line. Their box shows the first of them, and opens while the cursor is in it.
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/lines/line_editor.h"
#include "platform/ui/layout/layout.h"

// Builds the ten description fields of a line, keeps them in step with the editor's record and
// stores them in TBLSSATIRAC. MakeNoteFields fills notes, which stays empty where the document has
// no descriptions; the other methods then have nothing to do. Typing reaches the record through
// AcikChange, a source line's texts through ShowNotes and TakeNotes, and SaveLineNotes writes one
// row per line. The steps are 26 high, so the box is 260 high when open and 24 when closed.
constexpr int NoteCount = 10, NoteHeight = 24, NoteStep = NoteHeight + 2, NoteWidth = 230;

void TLineExtras::MakeNoteFields()
{
    if (!form.SatAcik->Visible())
        return;
    TXQuery& q = *form.Query;
    // The titles stand in a row of the same table under the key BASLIK, one for each branch and
    // kind of document.
    const bool titled = q.RecSQL(Sql("Select * From SSATIRAC Where SUBE_KODU = %1 And FATNO = 'BASLIK'"
                                     " And CKOD = 'BASLIK' And SIRANO = 0 And BGTIP = %2",
        NeededSession().Branch(), QString(QChar(AltFatKod[AltFat]))));
    QStringList titles;
    int titleWidth = 0;
    for (int n = 1; n <= NoteCount; n++) {
        const QString title = titled ? q.FieldByName(QString("ACIKLAMA%1").arg(n)).AsString() : QString();
        // A missing title is replaced by its number; the widest one sets the column, so that the
        // fields line up.
        titles += title.isEmpty() ? QString::number(n) : title;
        titleWidth = std::max(titleWidth, TextWidth(titles.last()) + 8);
    }
    for (int i = 0; i < NoteCount; i++) {
        auto* label = new TLabel(&form, qPrintable(QString("Lb_%1").arg(i + 1)));
        auto* field = new TKorEdit(&form, qPrintable(QString("Acik%1").arg(i + 1)));
        label->SetParent(form.SatAcik);
        label->SetCaption(titles[i]);
        label->SetBounds(0, i * NoteStep + 3, titleWidth, NoteHeight - 6);
        label->FocusControl = field;
        field->SetParent(form.SatAcik);
        field->SetBounds(titleWidth, i * NoteStep, NoteWidth, NoteHeight);
        field->MaxLength = 35;
        field->TabStop = true;
        field->SetVisible(i == 0);
        label->SetVisible(i == 0);
        field->OnChange = Method(this, &TLineExtras::AcikChange);
        notes.push_back(field);
    }
    auto* caption = new TLabel(&form, "SatAcik_L");
    caption->SetParent(form._KalemGrp);
    caption->SetCaption(Msg(22423, "Descriptions of the line"));
    caption->FocusControl = form.SatAcik.get();
    form.SatAcik->SetBounds(0, 0, titleWidth + NoteWidth, NoteHeight);
    form.SatAcik->OnEnter = Method(this, &TLineExtras::SatAcikEnter);
    form.SatAcik->OnExit = Method(this, &TLineExtras::SatAcikExit);
}

void TLineExtras::OpenNotes(bool open)
{
    // Closed, the box keeps what begins above 26: the first field at 0 and its label at 3. The
    // second pair, at 26 and 29, is hidden.
    for (TControl* part : form.SatAcik->Controls())
        part->SetVisible(open || part->Top() < NoteStep);
    form.SatAcik->SetHeight(open ? NoteCount * NoteStep : NoteHeight);
    // Moving through the fields may have scrolled the box; without this the first one could stay
    // out of view.
    form.SatAcik->ScrollTo(0, 0);
    // The box has another height now, so the controls around it are placed again.
    form.ArrangeLineGroup();
}

// Tab goes to the next description, Enter after the last.
bool TLineExtras::LeaveNotes()
{
    if (std::ranges::find(notes, form.ActiveControl()) == notes.end())
        return false;
    FocusAndSelect(form.FindNext(notes.back(), true), true);
    return true;
}

void TLineExtras::AcikChange(TComponent* sender)
{
    // sender has to be one of notes, as the result of the search is used unchecked. The texts
    // count from 1: the field at position 0 writes text 1.
    const auto field = std::ranges::find(notes, sender);
    form.FGnlKalem.KalemSatirAc.Aciklamalar[int(field - notes.begin()) + 1] = (*field)->Text();
}

void TLineExtras::ShowNotes(TGnlKalemSatirAck shown)
{
    // shown is a copy, so changes that SetText sets off in the editor's record do not reach it.
    for (int n = 1; TKorEdit * field : notes)
        field->SetText(shown.Aciklamalar[n++]);
}

void TLineExtras::TakeNotes()
{
    for (TKorEdit* field : notes)
        AcikChange(field);
}

// The branch is not part of this key; SaveLineNotes adds it.
static QString NotesKey(QChar kind, const QString& number, const QString& customer, int place)
{
    return Sql("BGTIP = %1 And FATNO = %2 And CKOD = %3 And SIRANO = %4", QString(kind), number, customer, place);
}

void TLineExtras::TakeNotesOf(const TGnlKalem& source)
{
    if (notes.empty() || GnlFat->SiparisMerkez())
        return;
    // the request behind an offer may have gone to another supplier
    const QString customer = AltFat == afAlTeklif ? QString(source.STra_ACIK) : QString(GnlFat->Ust.Cari.Kod);
    TXQuery& q = *form.Query;
    // Without a stored row this stays blank, and the fields are emptied as well.
    TGnlKalemSatirAck found;
    if (q.RecSQL("Select * From SSATIRAC Where "
            + NotesKey(source.STra_FTIRSIP, source.STra_FATIRSNO, customer, source.Sira)))
        GnlFat->FGnlKalemler.AciklamaDoldur(q, found, true);
    ShowNotes(found);
    // Fills the record even if setting the text did not report a change.
    TakeNotes();
}

void TLineExtras::SaveLineNotes(const TGnlKalem& line) const
{
    if (notes.empty() || GnlFat->SiparisMerkez())
        return;
    const TUstBilgiler& header = GnlFat->Ust;
    // The row is written from a copy that has the number and customer of the header, the same
    // values that the search below uses. Otherwise the next save might not find the row.
    TGnlKalem keyed = line;
    keyed.STra_FATIRSNO = header.FatIrs_No;
    keyed.STra_ACIK = header.Cari.Kod;
    // An order of another branch keeps the branch of its line; the others get that of the session.
    if (!form.IsDifferentBranchOrder())
        keyed.Stra_SubeKodu = int16_t(NeededSession().Branch());
    TXQuery q;
    q.TableName = "TBLSSATIRAC";
    q.DefDBValExceptions = "SUBE_KODU";
    q.MasterFields.SetText("SUBE_KODU\nBGTIP\nFATNO\nCKOD\nSIRANO");
    q.RightChecking = false;  // the document is asked for as a whole
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    // An existing row is changed rather than joined by a second one when the line is saved again.
    if (q.RecSQL("Select * From TBLSSATIRAC Where "
            + NotesKey(line.STra_FTIRSIP, header.FatIrs_No, header.Cari.Kod, line.Sira)
            + Sql(" And SUBE_KODU = %1", keyed.Stra_SubeKodu)))
        q.Edit();
    else
        q.Insert();
    GnlFat->FGnlKalemler.AciklamaYaz(q, keyed);
    q.Post();
}
