// Changes to the header and to many lines that happen together or not at all.
//
//     form.Edit->Change([&] {
//         for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
//             line->STra_testar = day;
//         return true;
//     });
#pragma once
#include "module/invoice/form/form_part.h"

class TDocumentEdit : public TFormPart {
public:
    explicit TDocumentEdit(TGnlFatFrm& entry) : TFormPart(entry) {}

    // "work" changes the document in memory; it may ask the user, and add or delete lines through the editor. No row is
    // written meanwhile. After true a document that is being typed is written in one block, and a saved one is marked
    // as corrected: its tables change when its totals are confirmed. The list shows the new values; the totals are the
    // caller's to calculate again. A new price goes into Yed_Bf too: the row is written from that. What parcels hold
    // follows their price by itself.
    // After false, an exception or a failed write, document and editor are as before. A change within a change belongs
    // to the outer one.
    bool Change(const std::function<bool()>& work);
    bool IsOpen() const { return open; }

    void LoadLines();  // those of a stored document come when they are first needed
    void LinesCame();
private:
    struct TBefore;
    void Keep(const TBefore& before);
    void TakeBack(TBefore& before);
    void ShowLines();
    void ShowEditor(int index);

    bool open = false;
};
