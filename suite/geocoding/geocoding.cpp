/*
 * Answers the geocoding library's calls without any service behind them: the user types the
 * coordinates into a small modal form, along with the address lines where the caller wants those.
 * The form works directly on the caller's address and writes to it only after both coordinates
 * have passed their checks, so a cancelled form changes nothing. Lookup by free text and the image
 * files end in a notice instead. The functions are registered while static objects are
 * initialised.
 */
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/address/address_types.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/modal.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/button.h"

namespace {
// Without "items" only the coordinates are asked for.
class TLocationForm : public TKorForm {
public:
    TLocationForm(TKorvanAdres& address, QString* items);
    // clang-format off
    Ctl<TKorEdit> Enlem{this, "Enlem", {.label = 23690, .chars = 14, .max = 14}};
    Ctl<TKorEdit> Boylam{this, "Boylam", {.label = 23691, .chars = 14, .max = 14}};
    Ctl<TKorEdit> Adres{this, "Adres", {.label = 30108, .chars = 40, .max = 100}};
    Ctl<TKorEdit> Ilce{this, "Ilce", {.label = 30109, .chars = 20, .max = 30}};
    Ctl<TKorEdit> Il{this, "Il", {.label = 30110, .chars = 20, .max = 30}};
    Ctl<TButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
private:
    std::optional<double> Degrees(TKorEdit& field, int most);
    void TamamClick(TComponent*);
    TKorvanAdres& address;
    // Null when the caller wants coordinates only; TamamClick must test it before writing.
    QString* const items;
};

TLocationForm::TLocationForm(TKorvanAdres& shown, QString* addressItems)
    : TKorForm(nullptr, "KonumFrm", {.tag = 23670, .width = 480, .height = 230, .catalogue = 1}), address(shown),
      items(addressItems)
{
    const TKorvanDataExtent extent = address.DataExtent;
    // Two maxima of zero count as an extent that was not filled in, and the fields stay empty.
    // Otherwise the middle is offered: latitudes 40 and 42 show as 41.
    if (extent.maxLatitude || extent.maxLongitude) {
        Enlem->SetText(FormatAmount((extent.minLatitude + extent.maxLatitude) / 2));
        Boylam->SetText(FormatAmount((extent.minLongitude + extent.maxLongitude) / 2));
    }
    // The pointer serves as the flag here: without a place to put the texts, the three fields are
    // disabled.
    for (TKorEdit* field : {Adres.get(), Ilce.get(), Il.get()})
        field->SetEnabled(items);
    Iptal->Cancel = true;
    Iptal->ModalResult = mrCancel;
}

// Maps write coordinates with a point, our users with a comma.
std::optional<double> TLocationForm::Degrees(TKorEdit& field, int most)
{
    bool number = false;
    // "41,5" and "41.5" both give 41.5, while "1.234,5" turns into "1.234.5" and is refused, as is
    // an empty field. The limits themselves, 90 and 180, are accepted.
    const double degrees = field.Text().replace(',', '.').toDouble(&number);
    if (number && std::abs(degrees) <= most)
        return degrees;
    ShowMessageDialog(Msg(23692, "Enter degrees between -%1 and %1.").arg(most), mkNotice);
    FocusLater(&field);
    return {};
}

void TLocationForm::TamamClick(TComponent*)
{
    // Longitude is checked only once latitude is good, so two wrong fields give one message at a
    // time. An empty longitude therefore stands for either failure.
    const std::optional<double> latitude = Degrees(*Enlem, 90),
                                longitude = latitude ? Degrees(*Boylam, 180) : std::nullopt;
    if (!longitude)
        return;
    // A point is kept as an extent without size, both corners alike, so the constructor's average
    // gives the same point back next time.
    address.DataExtent = {*latitude, *longitude, *latitude, *longitude, {}};
    // Fields left empty still take their line: address, district and province keep their
    // positions.
    if (items)
        *items = QStringList{Adres->Text(), Ilce->Text(), Il->Text()}.join('\n');
    // Set only here, so a refused entry leaves the form open for correction.
    ModalResult = mrOk;
}

void TellNoService() { ShowMessageDialog(Msg(23693, "No address service is connected."), mkNotice); }

const bool geocodingKnown = [] {
    // Opening and closing hold no state: the handle is 0 and nothing looks at it later.
    RegisterExport<TOpenAddressWebService>(GeoCodeLibrary, "OpenAddressWebService", [](TBasisClass&) { return 0; });
    RegisterExport<TCloseAddressWebService>(GeoCodeLibrary, "CloseAddressWebService", [](int) {});
    RegisterExport<TGetKorvanAddressFromFreeText>(
        GeoCodeLibrary, "GetKorvanAddressFromFreeText", [](int, const QString&, TKorvanAdres&, QString&) {
            TellNoService();
            // False tells the caller that nothing was found; address and text stay as they were
            // passed in.
            return false;
        });
    RegisterExport<TGetKorvanAdresWithDesc>(
        GeoCodeLibrary, "GetKorvanAdresWithDesc", [](TBasisClass&, TKorvanAdres& address, QString& items) {
            return ShowModalForm<TLocationForm>(address, &items) == mrOk;
        });
    RegisterExport<TShowAndGetKorvanMap>(
        GeoCodeLibrary, "ShowAndGetKorvanMap", [](TBasisClass&, bool, TKorvanAdres& address) {
            return ShowModalForm<TLocationForm>(address, nullptr) == mrOk;
        });
    RegisterExport<TShowLocalImageFiles>(GeoCodeLibrary, "ShowLocalImageFiles",
        [](TBasisClass&, TKorvanAdrActions, const QString&, const QString&, const QString&, TKorvanAdres&, bool&) {
            TellNoService();
        });
    return true;
}();
}
