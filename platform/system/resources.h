// Scripts and style sheets that pages load as "res:NAME": our own from suite/res, and those that ./run and ./test
// install into "res" beside the program.
#pragma once
#include <QString>

QString ResourceFile(const QString& name);  // its path; empty when there is none. A name leads into no other folder
