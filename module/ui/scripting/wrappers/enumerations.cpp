// Controls take the values of their enumerations on trust, and look up tables with them.
#include "module/ui/controls/document_images.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/picture.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/form.h"

void CheckEnumeration(const TComponent& component, const QByteArray& property, int value)
{
    static constexpr struct {
        const char *className, *property;
        int last;
        int first = 0;
    } ranges[] = {{"TControl", "Align", alClient}, {"TControl", "Alignment", taCenter},
        {"TControl", "Cursor", crDefault, crHandPoint}, {"TControl", "NDSType", ndstDovFiyat},
        {"TControl", "KorButtonType", kbtnExportDoc}, {"TLabel", "Layout", tlBottom}, {"TCheckBox", "State", cbGrayed},
        {"TCustomPanel", "BevelOuter", bvRaised}, {"TProgressBar", "Style", pbstMarquee},
        {"TDateTimePicker", "Kind", dtkTime}, {"TTextControl", "CharCase", ecLowerCase},
        {"TMemo", "ScrollBars", ssBoth}, {"TComboBox", "Style", csOwnerDrawVariable}, {"TShape", "Shape", stCircle},
        {"TBevel", "Shape", bsSpacer}, {"TToolButton", "Style", tbsDivider}, {"TForm", "WindowState", wsMaximized},
        {"TKorEdit", "TypeOfField", taString}, {"TKorImage", "TableType", ttDekont}};
    const bool known = std::ranges::any_of(ranges, [&](const auto& range) {
        return qstricmp(property, range.property) == 0 && component.InheritsFrom(range.className)
            && value >= range.first && value <= range.last;
    });
    if (!known)
        script::Raise(script::InvalidCall, property);
}
