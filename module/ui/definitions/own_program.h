// One class serves all cards. What a user keeps for one of them, a script or a column of a list, belongs to its
// program.
#pragma once
#include "module/ui/definitions/definition_form.h"

// Null for a form that has a class of its own.
inline const TBasisKorForm* SharesItsClass(const TForm* form)
{
    const auto* definition = dynamic_cast<const TTanimFrm*>(form);
    return definition && definition->ClassName() != 'T' + definition->Name().section('_', 0, 0) ? definition : nullptr;
}
