// The label of a field as a way to the program where its codes are defined.
#pragma once
#include "module/core/session/session_state.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/programs.h"

// "control" is the key field of that program; it takes the field's text. A program that is not there makes no link.
inline void LinkLabelOf(TWinControl& field, TProgramNo program, const char* control)
{
    auto& label = dynamic_cast<TKorLabel&>(*field.Owner()->FindComponent(LabelNameOf(field.Name())));
    label.KorFormLink().ModulNo = program.module;
    label.KorFormLink().ProgramNo = program.program;
    label.KorFormLink().Controls = {{.CtrlName = control, .CtrlValue = {}, .RefCtrlName = &field}};
    label.SetKorFormLinkEnabled(HasProgram(program.module, program.program));
}
