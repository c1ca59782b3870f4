/*
 * Checks the small windows through a prepared user who types into them, then the remarks in a
 * status line, the recolouring of menu pictures and a wait dialog without a display. Answer is the
 * way in for most input boxes: it types the keys and hands back what ShowInputBox returned.
 */
#include "module/ui/framework/small_windows.h"
#include "module/core/settings/special_params.h"
#include "module/core/format/dates.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/menu_images.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/questions.h"

static QVariant Answer(const char* keys, const TInputRequest& request)
{
    TPreparedAnswers answers({.Form = [&](TForm& form) {
        form.Type(keys);
        // Enter in the keys closes the box if the answer is accepted. Otherwise Escape does, so a
        // refused answer cannot keep the test waiting.
        if (!form.ModalResult)
            form.Key(VK_ESCAPE);
        return true;
    }});
    return ShowInputBox(request);
}

int main()
{
    TBasisClass session({}, std::make_shared<TG_VClass>(), {});
    SessionScope inForce(&session);
    CHECK(Answer("Ali\n", {.caption = "Ad"}) == "Ali");
    // The integer field drops the letter, so 12x3 arrives as 123.
    CHECK(Answer("12x3\n", {.caption = "Adet", .type = iInteger}) == 123);
    CHECK(Answer("1234,5\n", {.caption = "Tutar", .type = iFloat}) == 1234.5);
    // The tab goes from the first field of the range to the second.
    CHECK(Answer("5\t9\n", {.caption = "Aralık", .type = iInteger, .range = true}) == QVariant(QVariantList{5, 9}));
    CHECK(Answer("\n", {.caption = "Tip", .type = iCombo, .choices = {"A", "B"}}) == QVariant(QVariantList{0, "A"}));
    // Place and text of both ends in one flat list make four entries.
    CHECK(Answer("\n", {.caption = "Tip", .type = iCombo, .choices = {"A"}, .range = true}).toList().size() == 4);
    // "1.5" is not whole, so the field starts empty, and an empty field answers 0.
    CHECK(Answer("\n", {.caption = "Adet", .type = iInteger, .initial = "1.5"}) == 0);
    CHECK(Answer("\n", {.caption = "Tarih", .type = iDate, .initial = "05.02.2026"}) == QDate(2026, 2, 5).startOfDay());
    CHECK(Answer("\n", {.caption = "Saat", .type = iTime, .initial = "09:30"}) == QTime(9, 30));
    // 7 is refused and the window stays until Escape, which leaves no answer.
    CHECK(!Answer("7\n",
        {.caption = "Adet", .type = iInteger, .validate = [](const QVariant& v) {
             return v.toInt() > 10;
         }}).isValid());
    // Without Enter the initial text must not come back as an answer.
    CHECK(!Answer("", {.caption = "Ad", .initial = "Veli"}).isValid());
    {  // new records bear the working date; today's goes on with the calendar
        const TPreparedAnswers answers({.Form = [](TForm& form) {
            static_cast<TDateTimePicker*>(form.FirstField())->SetDateTime(DateOf(2026, 3, 5));
            form.Key(VK_RETURN);
            return true;
        }});
        ShowIntegrationDate();
        CHECK(session.WorkDate() == DateOf(2026, 3, 5));
    }
    {  // a remark on the last number and what was saved with it can both be read
        struct TCard : TForm {
            TCard() : TForm(nullptr, "Card") {}
            Ctl<TStatusBar> Bar{this, "Bar"};
        };
        auto* card = TForm::New<TCard>();
        TellInStatusLine(*card, "1.250 olarak okundu");
        // Told after the remark, yet it must stand before it, and in its own panel too.
        TellDeed(*card->Bar, 0, "K1 kaydedildi.");
        CHECK(card->Bar->SimplePanel() && card->Bar->SimpleText() == "✓ K1 kaydedildi.   1.250 olarak okundu");
        CHECK(card->Bar->Panel(0) == "✓ K1 kaydedildi.");
        card->Free();
    }
    {  // blue goes over into red; what is no blue stays
        std::vector<uint32_t> picture(16, 0x800000ff);
        picture[5] = 0xff00ff00;
        // Pixel 10 is halfway between the colours and pixel 15 three quarters: red 0xbf of 0xff,
        // with 0x40 of blue left. The leading 0x80 is kept.
        TKorvanMenuImageManager::ConvertColorSmoothly(picture, 4, 0x0000ff, 0xff0000);
        CHECK(picture[0] == 0x800000ff && picture[5] == 0xff00ff00 && picture[10] == 0x80800080
            && picture[15] == 0x80bf0040);
    }
    TWaitDialog wait("Kaydediliyor");  // without a display it only passes
    // Finds the dialog above through the chain, though it has no window to write to.
    TWaitDialog::UpdateWaitMessage("Yazdırılıyor");
    return failures;
}
