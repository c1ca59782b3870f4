/*
 * Runs a script typed by the user against the controls of the page. Pressing the button creates a
 * script host, gives it each component of the sheet under its own name, and executes the text of
 * the memo. The sample fills the edit, the combo box and the tree, then draws on the paint box.
 */
#include "module/ui/controls/picker.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tree_view.h"
#include "platform/ui/drawing/canvas.h"

namespace {
// The names Isim, Secenek, Agac and Kagit are those of the controls below, so renaming a control
// breaks the script. The three bars share the bottom 180 and rise by 40: they span 30 to 70, 80 to
// 120 and 130 to 170, with tops at 130, 90 and 50. ItemIndex counts from 0, so 1 selects "Şubat".
constexpr const char* SampleScript = R"(Set g = KorvanCore.KorLibGraph
Isim.Text = "Satışlar"
Secenek.Items.CommaText = "Ocak,Şubat,Mart" : Secenek.ItemIndex = 1
Agac.Items.Clear : yil = Agac.Items.AddChild(0, "Yıl")
For i = 0 To 2 : Agac.Items.AddChild yil, Secenek.Items.Strings(i) : Next
With Kagit.Canvas
    g.GradientFillCanvas Kagit.Canvas, vbWhite, g.WebColorNameToColor("LightSteelBlue"), .ClipRect, 1
    .Brush.Color = g.WebColorNameToColor("SteelBlue")
    For i = 0 To 2 : .RoundRect 30 + 50 * i, 130 - 40 * i, 70 + 50 * i, 180, 8, 8 : Next
    .Brush.Color = g.WebColorNameToColor("Gold") : .Pie 220, 50, 350, 180, 350, 115, 220, 180
    .Brush.Style = 7 : .Chord 220, 50, 350, 180, 220, 180, 350, 115
    .Pen.Style = 1 : .MoveTo 20, 190 : .LineTo 360, 190 : .Pen.Style = 0
    .Brush.Style = 1 : .Font.Size = 12 : .Font.Bold = True : .TextOut 20, 12, Isim.Text
End With)";

class TScriptTS : public TGallerySheet {  // a script that knows the controls beside it by their names
public:
    TScriptTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Kod->SetText(SampleScript);
        Yan->SetWidth(380);
        Kagit->SetHeight(200);
    }
    Ctl<TPanel> ScriptPnl{this, "ScriptPnl", {.align = alTop}};
    Ctl<TKorBitButton> Calistir{ScriptPnl, "Calistir", {.msg = 38020, .click = ON(CalistirClick)}};
    Ctl<TEdit> Isim{ScriptPnl, "Isim"};
    Ctl<TComboBox> Secenek{ScriptPnl, "Secenek"};
    Ctl<TMemo> Kod{this, "Kod", {.align = alClient}};
    Ctl<TPanel> Yan{this, "Yan", {.align = alRight}};
    Ctl<TPaintBox> Kagit{Yan, "Kagit", {.align = alTop}};
    Ctl<TTreeView> Agac{Yan, "Agac", {.align = alClient}};
private:
    void CalistirClick(TComponent*)
    {
        // The host lives for one click, so variables of one run are gone in the next. The objects
        // are added before the text is executed, since the script looks them up by name.
        KorvanCoreScript host;
        for (int i = 0; i < ComponentCount(); i++)
            host.AddObject(Components(i)->Name(), GetKorvanCOMLayer(Components(i)));
        host.ExecuteStatement(Kod->Text());
    }
};
const TGalleryPage scripts(70, "ScriptTS", 38019, NewSheet<TScriptTS>);
}
