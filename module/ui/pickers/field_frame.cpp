/*
 * Drives the search field of one column: the text, the way it is compared and the direction of
 * sorting. Clicks and keys lead to SetSearchType or SetSortType, which bring the buttons up to
 * date, and DataChange then reports that the search has changed. ShowKolon fits the field to its
 * column and can run again when the column has become another one. Keys that mean nothing here are
 * passed on to OnListKey.
 */
#include "module/ui/pickers/field_frame.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/dialect.h"

static bool IsNumberType(TFieldType type) { return IsNumericFieldType(type) || type == 7 || type == 8 || type == 44; }

bool SearchesWhileTyping()
{
    // Without a session the search runs while typing, as it does for LookUpType 0.
    const TBasisClass* session = CurrentSession();
    return !session || session->State().LookUpType == 0;
}

TfrmField::TfrmField(TComponent* owner, const char* name, TKolonType& Kolon, const TRehberType& Rehber, bool forRow)
    : TFrame(owner, name), kolon(Kolon), rehber(Rehber), returnsRow(forRow)
{
    pnlBaslik->SetHeight(22);
    neSaha->SetHeight(24);
    cbBaslik->SetLayout(tlCenter);
    cbBaslik->FocusControl = neSaha.get();
    // Takes the message number without its sign: hint(1225, ...) reads message -1225.
    const auto hint = [](int text, const QString& keys) { return GetModuleMessageText(-text) + '(' + keys + ')'; };
    const QString right = "Alt+" + GetModuleMessageText(-80);
    for (const auto& [button, face, tip] :
        {std::tuple{tbSort.get(), "", hint(1225, "Alt+" + GetModuleMessageText(-1494))},
            {tbExact.get(), "=", hint(1230, right)}, {tbBeginWith.get(), "a…", hint(4280, right)},
            {tbGreater.get(), "≥", hint(4281, right)}, {tbLike.get(), "…a…", GetModuleMessageText(-4282) + " (F8)"}}) {
        button->SetCaption(QString::fromUtf8(face));
        button->SetFlat(true);
        button->SetHint(tip);
        button->SetShowHint(true);
        // The four ways to compare share a group, so pressing one releases the others. The sort
        // button stays outside it.
        if (button != tbSort)
            button->GroupIndex = 1;
    }

    neSaha->OnSearchKey = Method(this, &TfrmField::neSahaKey);
    ShowKolon();
}

void TfrmField::ShowKolon()
{
    // A label takes a single & as the mark of a shortcut, so "R&D" has to be given as "R&&D".
    cbBaslik->SetCaption(QString(kolon.Baslik).replace('&', "&&"));
    const bool number = IsNumberType(kolon.SahaTipi),
               fractions = kolon.SahaTipi == ftFloat || kolon.SahaTipi == ftFMTBcd;
    neSaha->TypeOfField = fractions ? taDouble : number ? taInteger : taString;
    neSaha->Comma = fractions;
    // The number of decimals comes from the number settings when the picker names a module for
    // them; otherwise it is 0.
    neSaha->Decimal =
        fractions && rehber.NDSModulNo >= 0 ? GetNDSVal({rehber.NDSModulNo, rehber.NDSProgNo})[kolon.NDSTipi] : 0;
    neSaha->SetAlignment(number ? taRightJustify : taLeftJustify);
    // Another column starts unsorted, whatever the one before it had.
    SetSortType(fsrtNone);
    // of a pattern that was stored with the list only its text is known
    SetSearchType(IsDateFieldType(kolon.SahaTipi) || kolon.Filter.contains('%') ? fsearchLike : fsearchGreater);
    // The text equals kolon.Filter, by which neSahaChange knows that nobody typed it. A field that
    // returns a row does not show the stored filter.
    if (!returnsRow)
        neSaha->SetText(kolon.Filter);
}

bool TfrmField::Offers(TFieldSearchType type) const
{
    // Dates are compared by pattern alone, numbers by = and ≥, texts in all four ways.
    if (IsDateFieldType(kolon.SahaTipi))
        return type == fsearchLike;
    return !IsNumberType(kolon.SahaTipi) || type == fsearchExact || type == fsearchGreater;
}

bool TfrmField::CheckDefaultOrder() const
{
    // The whole order is compared with the name, so an order by two columns does not match either
    // of them.
    return rehber.Kolonlar.IlkSiralama.trimmed().compare(kolon.FieldName(), Qt::CaseInsensitive) == 0;
}

TColor TfrmField::GetSortColor() const
{
    return sort == fsrtAsc ? TColor(0xF5FCFF) : sort == fsrtDesc ? TColor(0xEAF6EA) : TColor(clDefault);
}

void TfrmField::SetSortType(TFieldSortType type)
{
    sort = type;
    tbSort->SetGlyph(sort == fsrtNone ? "view-sort" : sort == fsrtAsc ? "view-sort-ascending" : "view-sort-descending");
    neSaha->SetColor(GetSortColor());
    ShowButtons(neSaha->Focused());
    SortTypeChange(this);
}

void TfrmField::SetSearchType(TFieldSearchType type)
{
    // Leaves the present choice as it is: asking a date column for ≥ changes nothing.
    if (!Offers(type))
        return;
    search = type;
    // The type is the index, so the buttons must stand in the order of the values of
    // TFieldSearchType. The same holds in ShowButtons.
    TKorSpeedButton* const buttons[] = {tbExact, tbBeginWith, tbGreater, tbLike};
    buttons[type]->SetDown(true);
    ShowButtons(neSaha->Focused());
}

void TfrmField::ShowButtons(bool focused)
{
    TKorSpeedButton* const buttons[] = {tbExact, tbBeginWith, tbGreater, tbLike};
    for (int type = 0; type < 4; type++)
        buttons[type]->SetVisible(focused && Offers(TFieldSearchType(type)));
    // The sort button stays visible without focus while the column is sorted. The panel is 135
    // wide for all five buttons, since the last begins at 99 and takes 36, and 24 for the sort
    // button alone.
    tbSort->SetVisible(focused || sort != fsrtNone);
    tbArac->SetWidth(focused ? 135 : sort != fsrtNone ? 24 : 0);
}

void TfrmField::tbSortClick(TComponent*)
{
    SetSortType(TFieldSortType((sort + 1) % 3));
    DataChange(this);
}

void TfrmField::tbSearchClick(TComponent* sender)
{
    SetSearchType(sender == tbExact ? fsearchExact
            : sender == tbBeginWith ? fsearchBeginWith
            : sender == tbGreater   ? fsearchGreater
                                    : fsearchLike);
    DataChange(this);
}

void TfrmField::neSahaChange(TComponent*)
{
    // Stores the new text in the definition and compares it with the old one in a single step.
    if (!returnsRow && neSaha->Text() == std::exchange(kolon.Filter, neSaha->Text()))
        return;  // ShowKolon shows it, nobody typed
    if (SearchesWhileTyping())
        DataChange(this);
}

void TfrmField::neSahaKey(TComponent*, uint16_t& key, unsigned shift)
{
    const auto nextSearch = [&](int step) {
        int type = search;
        // Adding 4 keeps a step to the left from going below 0: from 0 it leads to 3. The loop
        // ends because every column offers at least one way. For a number, a step to the right
        // from = (0) passes over 1 and stops at ≥ (2).
        do
            type = (type + step + 4) % 4;
        while (!Offers(TFieldSearchType(type)));
        SetSearchType(TFieldSearchType(type));
    };
    if (key == uint16_t(VK_F8) && !shift) {
        // Missing percent signs are added: "abc" and "abc%" both become "%abc%". Numbers and dates
        // keep their text.
        if (QString text = neSaha->Text(); !text.isEmpty() && Offers(fsearchLike) && !IsDateFieldType(kolon.SahaTipi)) {
            text = (text.startsWith('%') ? "" : "%") + text + (text.endsWith('%') ? "" : "%");
            neSaha->SetText(text);
            neSaha->SetSelStart(int(text.size()));
        }
        SetSearchType(fsearchLike);
    } else if (key == VK_F2 && shift == ssCtrl)
        SetSortType(fsrtAsc);
    else if (shift == ssAlt && (key == VK_DOWN || key == VK_UP))
        SetSortType(TFieldSortType((sort + (key == VK_DOWN ? 1 : 2)) % 3));
    else if (shift == ssAlt && (key == VK_LEFT || key == VK_RIGHT))
        nextSearch(key == VK_RIGHT ? 1 : -1);
    else
        return OnListKey(this, key, shift);
    // Reached by the keys handled above; the others have already left through OnListKey.
    key = 0;
    DataChange(this);
}
