#include "module/ui/pickers/picker_definition.h"
#include "platform/base/errors.h"

UNTIL_BUILT std::optional<TRehberAnswer> ShowKorvanRehber(const TKorvanRehberType&) { NotBuilt(); }
