// Folders and files of the program.
#pragma once
#include <QString>

QString GetProgramDir();  // of the running program, with a trailing separator
bool IsReplaced();        // a newer program was installed over this one, which is still open
QString SuiteFolder();    // message texts, schema and demo company: "suite" beside the program or above it
QString DataFolder();     // database and machine settings: $KORVAN_DATA, else the user's data folder

enum class SpecialFolder { Desktop = 0, Documents = 5, LocalData = 28 };
QString GetSpecialFolder(SpecialFolder folder);  // of the user, with a trailing separator
QString GetTempFolder();  // of this run of the program alone; it goes with its files when the program ends
QString NewTempFile(const QString& name);  // a path in it that nobody uses; "/" and the like in the name become "_"
QString AddTrailingBackslash(const QString& folder);  // a trailing "/"; an empty text stays empty
