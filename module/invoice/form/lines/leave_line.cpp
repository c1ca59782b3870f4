// Leaving a line for another one, or the page: what was typed goes into the document first.
#include "module/core/format/numbers.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/line_editor.h"
using namespace line_editor;

// As its field holds it, in the decimals that it shows.
static double HeldBy(const TBoundNumberEdit& edit)
{
    const TField* field = edit.Field();
    const double times = field ? ShownTimes(*field) : 1;
    return times == 1 ? edit.AsFloat()
                      : RoundToDecimals(edit.Modified ? HeldOf(edit.AsFloat(), times) : field->AsFloat(), edit.Decimal);
}

// What the user has put into the fields. Numbers as numbers: the focused field shows them otherwise than the others.
QString TGnlFatFrm::TypedLine() const
{
    QString typed;
    for (const TControl* part : _KalemGrp->Controls()) {
        if (part == Tutar || part == dovtutar || part == FarkliBirim)  // computed, or shown as the cursor goes
            continue;
        if (const auto* box = dynamic_cast<const TCheckBox*>(part))
            typed += box->Checked() ? "1|" : "0|";
        else if (const auto* number = dynamic_cast<const TBoundNumberEdit*>(part);
                 number && number->NDSType != ndstNone)
            typed += QString::number(HeldBy(*number), 'g', 14) + '|';
        else if (const auto* amount = dynamic_cast<const TKorEdit*>(part); amount && amount->NDSType != ndstNone)
            typed += QString::number(amount->AsFloat(), 'g', 14) + '|';
        else if (const auto* text = dynamic_cast<const TTextControl*>(part))
            typed += text->Text() + '|';
    }
    for (const QString& note : FGnlKalem.KalemSatirAc.Aciklamalar.items)
        typed += note + '|';
    for (const TTextControl* inner : std::initializer_list<const TTextControl*>{
             dbyapkod ? dbyapkod->dbeYapKod.get() : nullptr, IsemriNo ? IsemriNo->InBelgeNo.get() : nullptr})
        typed += inner ? inner->Text() + '|' : QString();  // also before it is left
    for (const char* column : {"YAPKOD", "OLCUBR", "FIYATESASI"})
        typed += TextIn(*KalemQ, column) + '|';
    const TGnlKalemDetay& detail = FGnlKalem.KalemDetay;  // what a source agreed has no fields
    const Numbered<double, 3>& off = FGnlKalem.KalemGenIskOran;
    for (const double agreed : {off[1], off[2], off[3], detail.Withheld.part, detail.Withheld.whole})
        typed += QString::number(agreed, 'g', 14) + '|';
    return typed + Sahalar->TypedLine();
}

bool TGnlFatFrm::LineWaits()
{
    if (KalemQ->State() < dsEdit || FGnlKalem.STra_KOD.isEmpty() || Kod->ReadOnly() || Kod->Text().trimmed().isEmpty())
        return false;
    return KalemQ->State() == dsInsert
        ? !Grid || LineHasQuantity()  // there a row without one waits
        : TypedLine() != FOkunanKalem || FGnlKalem.Seriler != FEskiKalem.Seriler;
}

bool TGnlFatFrm::LineHasQuantity() const
{
    const auto filled = [](const TDBNumber* field) { return field && field->AsFloat() != 0; };
    return filled(Miktar) || filled(Miktar2) || filled(Malfazlasi) || filled(KoliMalFazlasi);
}

// That line goes into the document first. False: it was refused, and has the cursor.
bool TGnlFatFrm::LeaveLine()
{
    if (!LineWaits())
        return true;
    KalemEkleDuzeltEdit->SetFocus();  // leaves the field, and stores the line
    return !LineWaits();
}
