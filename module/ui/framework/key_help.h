// The keys that work in every form, as a list to look things up in.
#pragma once

void ShowKeyHelp();
