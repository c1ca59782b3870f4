/*
 * Carries the header page to and from the header record, and tells whether the two differ. Each
 * public function at the end hands one small functor to HeaderControls, which calls it for every
 * listed pair of control and header field. The functor passes over a control that the layout
 * lacks, and the types of the pair pick the Show or Take overload that converts the value.
 */
#include "module/invoice/form/header/header_controls.h"
#include "module/core/format/dates.h"
#include "module/core/text/text.h"
#include "module/invoice/form/header_access.h"

namespace {
QString CodeText(QChar code) { return code > ' ' ? QString(code) : QString(); }

// ---- How a control shows a value, and what it says

void Show(TKorMaskEdit& field, const QDateTime& value) { field.SetDate(value); }
void Show(TKorEdit& field, double value) { value != 0 ? field.SetFloat(value) : field.SetText(QString()); }
void Show(TWinControl& field, const QString& value) { field.SetText(value); }
void Show(TWinControl& field, QChar value) { field.SetText(CodeText(value)); }
void Show(TWinControl& field, int16_t value) { field.SetText(value ? QString::number(value) : QString()); }
void Show(TComboBox& list, QChar value)
{
    // The choice is cleared first, because a blank code chooses nothing and would otherwise leave
    // the entry shown before.
    list.SetItemIndex(-1);
    if (value > ' ')
        ChooseByLetter(&list, value);
}
// The number of the value is the row, so the items must stand in the order of the values.
template <class T> void Show(TComboBox& list, T value) { list.SetItemIndex(int(value)); }
void Show(TCheckBox& box, QChar value) { box.SetChecked(value == 'E'); }
void Show(TCheckBox& box, const QString& value) { box.SetChecked(value == "E"); }
template <class T> void Show(TCheckBox& box, T value) { box.SetChecked(value == T(1)); }

void Take(const TKorMaskEdit& field, QDateTime& value) { value = field.Date(); }
void Take(const TKorEdit& field, double& value) { value = field.AsFloat(); }
template <int n> void Take(const TWinControl& field, TText<n>& value) { value = TextOf(&field); }
void Take(const TWinControl& field, TOfficialNumber& value) { value = TextOf(&field); }
void Take(const TWinControl& field, QChar& value) { value = FirstCharOrDefault(TextOf(&field), QChar()); }
void Take(const TWinControl& field, int16_t& value) { value = int16_t(StrToIntNoSeparators(TextOf(&field))); }
// With nothing chosen the index is -1, which is taken as 0, the first value.
template <class T> void Take(const TComboBox& list, T& value) { value = T(std::max(0, list.ItemIndex())); }
void Take(const TComboBox& list, QChar& value) { value = FirstCharOrDefault(TextOf(&list), QChar()); }
void Take(const TCheckBox& box, QChar& value) { value = box.Checked() ? 'E' : 'H'; }
void Take(const TCheckBox& box, QString& value) { value = QString(box.Checked() ? "E" : "H"); }
template <class T> void Take(const TCheckBox& box, T& value) { value = T(box.Checked()); }
}

namespace {
struct TShowing {
    const QDateTime& day;  // for dates that the header does not have
    bool all;
    template <class C, class T> void operator()(const Ctl<C>& control, const T& value, bool asked = false) const
    {
        if (!control || !(all || asked))
            return;
        // A zero date shows the header's own date, and TTaking then stores what is shown: an empty
        // FiiliTarih becomes Tarih.
        if constexpr (std::is_same_v<T, QDateTime>)
            Show(*control, IsZeroDate(value) ? day : value);
        else
            Show(*control, value);
    }
};
struct TTaking {
    template <class C, class T> void operator()(const Ctl<C>& control, T& value, bool = false) const
    {
        // Kod1 is listed for two controls; where the page has both, ozelkod1_tablodan comes later
        // and its value stays.
        if (control)
            Take(*control, value);
    }
};
struct TComparing {
    bool& differ;
    template <class C, class T> void operator()(const Ctl<C>& control, const T& value, bool asked = false) const
    {
        if (!control || !asked)
            return;
        // The control is read by the same Take that fills the header, so what is compared is what
        // would be stored.
        T typed;
        Take(*control, typed);
        if constexpr (std::is_same_v<T, QDateTime>)
            differ |= typed.date() != value.date();
        else if constexpr (std::is_same_v<C, TCheckBox> && std::is_same_v<T, QChar>)
            differ |= (typed == 'E') != (value == 'E');
        else if constexpr (std::is_same_v<T, QChar>)
            differ |= CodeText(typed) != CodeText(value);
        else
            differ |= typed != value;
    }
};
}

void ShowHeaderControls(const TGnlFatFrm& form, const TUstBilgiler& header)
{
    HeaderControls(TShowing{header.Tarih, true}, form, header);
}
void ShowAskedControls(const TGnlFatFrm& form, const TUstBilgiler& header)
{
    HeaderControls(TShowing{header.Tarih, false}, form, header);
}
void TakeHeaderControls(const TGnlFatFrm& form, TUstBilgiler& header) { HeaderControls(TTaking{}, form, header); }
bool AskedControlsDiffer(const TGnlFatFrm& form, const TUstBilgiler& header)
{
    bool differ = false;
    HeaderControls(TComparing{differ}, form, header);
    return differ;
}
