#include "suite/shell/demonstration.h"
int main() { return ShowInTerminal(*InvoiceModule()); }
