// The user's guide: the pages of docs/kilavuz. README.md tells how they are written.
#pragma once
#include <QString>

QString GuidePageOf(int module, int program);  // name of the page about a program; empty: none
bool HasGuidePage(const QString& name);
QString GuideHtml(const QString& name);  // what stands in the body, pictures and all; raises when it cannot be read
QString GuideContents();                 // links to all pages, in the order of the table
