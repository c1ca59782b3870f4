#include "platform/ui/notice.h"

static thread_local int depth = 0;  // not in the header: a program and its libraries would have one each

TWorkGoesOn::TWorkGoesOn() { depth++; }
TWorkGoesOn::~TWorkGoesOn() { depth--; }
bool TWorkGoesOn::Now() { return depth; }
