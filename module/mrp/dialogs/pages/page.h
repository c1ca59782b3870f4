// What the pages of planning have in common: suite/res/planning.js draws their charts with what stands in them as data.
#pragma once
#include "platform/system/json.h"

// The function of the script gets the data once the page has come. The body is HTML: codes and names in it are escaped.
QString PlanningPage(const char* function, const TJson& data, const QString& body);
