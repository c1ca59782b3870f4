// The work order of a line, or where the host allows it a line of a customer order. Where work orders hang below
// others, the number is that of the upper one, and the box beside it holds the place below it. Short entries are
// completed, and one that does not exist keeps the focus.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/container.h"

enum class TDocType : uint8_t { dtUnDefined, dtWorkOrder, dtCustomerOrder };

class TKalemEdit : public TPanel, public TFieldDataLink {
public:
    explicit TKalemEdit(TComponent* owner, const char* name = "");
    bool OwnsParts() const override { return true; }
    bool IsField() const override { return true; }
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;  // source and field are those of the number
    void SetEnabled(bool on) override;

    // Numbers have 15 characters, also where a short one is given. The bound row takes it while it is being changed.
    QString Text() const override { return number; }
    void SetText(const QString& text) override;
    bool Modified = false;  // the user gave another number, which the host has not taken yet
    TDocType Tip() const { return type; }
    void SetTip(TDocType newType);

    QString SipKontDataField;                     // of the same row, for the line of a customer order
    bool UyariGoster = true;                      // tells what was not found
    bool SiparisKontrolEdilsin = false;           // customer orders are taken, too
    bool KapaliIsEmirleriKontrolEdilsin = false;  // closed work orders are refused
    bool KalemNoBosGecilebilsin = true;           // below an upper work order the field may stay empty

    Ctl<TKorEdit> InBelgeNo{
        this, "InBelgeNo", {.max = 15, .exit = ON(BelgeNoExit), .click = ON(BoxClick), .dblclick = ON(BoxDblClick)}};
    Ctl<TKorEdit> InKalemNo{
        this, "InKalemNo", {.max = 7, .exit = ON(HandOnFocus), .click = ON(BoxClick), .dblclick = ON(BoxDblClick)}};
    Ctl<TRehberBtn> InRehber{this, "InRehber"};  // opens what the host gives its OnClick

    void DoEnter() override;
    void DoExit() override;

protected:
    void ShowValue() override;
    void StoreValue() override {}
    void Resized() override { PlaceParts(); }

private:
    void HandOnFocus(TComponent*);
    void BoxClick(TComponent*) { Click(); }  // the host hears the whole control
    void BoxDblClick(TComponent*) { DblClick(); }
    void BelgeNoExit(TComponent*);
    void CompleteNumber();
    bool Take(const QString& typed, const QString& line);
    bool TakeWorkOrder(const QString& typed, bool tell);
    void Accept(TDocType newType, const QString& found);
    void Show(const QString& text);
    void WriteBack();
    void PlaceParts();
    TField* LineField() const;

    QString number;
    std::optional<std::pair<QString, QString>> known;  // in both boxes when the number was last shown or accepted
    TDocType type = TDocType::dtWorkOrder;
    bool writing = false;
};
