// Folders and files of the program.
#pragma once
#include <QString>

QString GetProgramDir();                                // of the running program, with a trailing separator
QString SuiteFolder();                                  // message texts, schema and demo company: "suite" beside the program or above it
QString DataFolder();                                   // database and machine settings: $KORVAN_DATA, else the user's data folder
